/*
 * Collects the customer's details and the consent to the terms, then queues a check-in request and
 * leads the kiosk on. The customers come from KioskService, where the search step put them, and
 * the first of them fills the boxes. checkIn validates, describes the customer, sends the request
 * and, once a queue number is back, sets a ticket on the service before the store's button action
 * runs. Every exit after the request depends on whether this screen still exists.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import type { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { focusOnly, problemOf } from '../entry/entry-boxes';
import { KioskForm } from '../entry/kiosk-form';
import { VirtualInput } from '../entry/virtual-input';
import { KioskService } from '../kiosk-service';
import { ContentViewer, type ViewedContent } from './content-viewer';
import { describedCustomer, detailBoxes } from './customer-details';

const CHECKED_IN = 'You are checked in. Please take a seat: we will call you.';
const ACCEPT_THE_TERMS = 'To proceed, please accept the terms.';
const NOT_SAVED = 'Sorry, we could not check you in. Please try again, or see our staff.';

/** The second step of a check-in. It saves only the queued request: the staff decide about the contact. */
@Component({
  selector: 'add-customer-info',
  imports: [KioskForm, KIT, VirtualInput],
  templateUrl: './add-customer-info.html',
  styles: `
    [consent] {
      --mat-checkbox-label-text-size: var(--mat-sys-body-large-size);

      gap: var(--space-1);
      font: var(--mat-sys-body-large);
    }

    .text-link {
      min-block-size: var(--touch-target);
    }
  `,
})
export class AddCustomerInfo {
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #kiosk = inject(KioskService);
  readonly #toasts = inject(ToastProvider);
  /** One for the screen, so that pressing again after a lost reply does not queue the customer twice. */
  readonly #requestId = newGuid();
  /**
   * Kept so that the dialog can be closed together with this screen, for instance when the kiosk
   * moves on by itself.
   */
  #terms?: MatDialogRef<ContentViewer>;

  protected readonly settings = this.#kiosk.settings;
  readonly #customers = this.#kiosk.customers;
  /**
   * Undefined when the list is empty, so the fields below and the constructor have to cope with no
   * customer.
   */
  protected readonly customer = this.#customers.at(0);
  protected readonly fields = this.customer ? detailBoxes(this.#factory, this.settings, this.customer) : [];
  protected readonly errorMessages = signal<string[]>([]);
  protected readonly termsAccepted = signal(false);
  protected readonly isBusy = signal(false);

  constructor() {
    // goTo does not end the constructor: the lines below still run, with an empty list of fields.
    if (!this.customer) this.#kiosk.goTo('menu');
    focusOnly(this.fields.at(0), this.fields);
    this.#destroyRef.onDestroy(() => this.#terms?.close());
  }

  protected showTerms(): void {
    const data: ViewedContent = { title: 'Terms & Conditions', content: this.settings.terms, button: 'Close' };
    this.#terms = this.#dialogs.openMediumSizeVariableHeight(ContentViewer, { data });
  }

  protected async checkIn(): Promise<void> {
    if (this.isBusy()) return;
    // Gathers the problems of the boxes and the missing consent in one go, so the customer sees
    // them together. Empty strings mean no problem and are filtered out.
    const problems = [...this.fields.map(problemOf), this.termsAccepted() ? '' : ACCEPT_THE_TERMS].filter(Boolean);
    this.errorMessages.set(problems);
    if (problems.length) return;

    const described = describedCustomer(this.#factory, this.#customers, this.fields);
    this.isBusy.set(true);
    // Busy is cleared on failure too, so the button can be pressed again. A rejected call still
    // ends checkIn here.
    const queueNumber = await this.#joinQueue(described).finally(() => this.isBusy.set(false));
    // The actions would take the next customer's screen away.
    if (this.#destroyRef.destroyed) return;
    // Covers a request that was not answered as well as an answer without an Id. The screen stays,
    // with what was typed, for another try.
    if (!queueNumber) return this.errorMessages.set([NOT_SAVED]);

    const ticket = this.#factory.createTransaction();
    ticket.refreshCalculations();
    // Object.assign adds the number to the described customer itself. This comes after the request
    // was stringified, so the saved ContactJson does not hold it.
    ticket.Customer = Object.assign(described, { queueNumber });
    // Set before the action runs, so that whatever the action opens finds this ticket rather than
    // an earlier one.
    this.#kiosk.transaction.set(ticket);
    const { checkInButton } = this.settings.checkInSettings;
    this.#kiosk.processAction(checkInButton);
    // Only a page of the store's own tells the customer that it has worked. Whoever is next begins at the menu.
    if (checkInButton.actions?.some(({ type, payload }) => type === 'goto' && payload !== 'menu')) return;
    this.#toasts.toast(CHECKED_IN);
    this.#kiosk.goTo('menu');
  }

  /**
   * Resolves to the Id of the reply, which serves as the queue number, or to undefined for any
   * outcome other than 'answered'.
   */
  async #joinQueue(customer: Contact): Promise<number | undefined> {
    const request = this.#factory.createQueuedServiceRequest();
    request.QueuedServiceRequestId = this.#requestId;
    request.ContactJson = Utilities.stringify(customer);
    const outcome = await request.saveWithOutcome({ cloudOnly: true });
    return outcome.kind === 'answered' ? outcome.reply?.Id : undefined;
  }
}
