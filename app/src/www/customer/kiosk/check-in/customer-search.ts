/*
 * Identifies a customer by phone or email and passes a list of candidates on to the details step.
 * The IdentityForm holds the boxes, the rules and the messages; this class runs the checks in
 * order: valid input, lookup, mismatch, verification. A failed check ends in form.refuse and
 * leaves the kiosk on this screen. The list is stored on KioskService before the next screen
 * opens, because that screen reads it while it is being created.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import type { Contact } from '@model/contact/contact';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { KioskForm } from '../entry/kiosk-form';
import { VirtualInput } from '../entry/virtual-input';
import { IdentityForm } from '../identity/identity-form';
import { mismatchOf, pickCustomers, type Typed } from '../identity/matching';
import { KioskService } from '../kiosk-service';

/** The first step of a check-in: finds the customer, or starts a new one. */
@Component({
  selector: 'customer-search',
  imports: [KioskForm, VirtualInput],
  template: `
    <kiosk-form
      action="Continue"
      bullet=" - "
      [header]="kioskService.settings.checkinSearchHeader"
      [isBusy]="isBusy()"
      [messages]="form.errorMessages()"
      (submitted)="searchCustomer()"
    >
      @for (box of form.shown; track box) {
        @if (!$first) {
          <span class="muted">{{ form.rules.andor }}</span>
        }
        <virtual-input [entryField]="box" />
      }
    </kiosk-form>
  `,
  styles: '.muted { padding-block: var(--space-4); }',
})
export class CustomerSearch {
  protected readonly kioskService = inject(KioskService);
  readonly #database = inject(IndexedDbProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #factory = inject(ModelFactory);

  protected readonly form = new IdentityForm(this.kioskService.settings.checkInSettings);
  protected readonly isBusy = signal(false);

  protected async searchCustomer(): Promise<void> {
    const { form } = this;
    const { rules, shown, typed } = form;
    const problems = shown.map((box) => box.validate()).filter(Boolean);
    // With 'or' one valid box will do: of two boxes, one problem passes (1 < 2) and two do not.
    // With any other rule each problem counts.
    const isOneEnough = rules.andor === 'or' && problems.length < shown.length;
    if (problems.length && !isOneEnough) return form.refuse(shown[0], ...problems);
    form.errorMessages.set([]);

    const known = await this.#lookUp(typed);
    if (this.#destroyRef.destroyed) return;
    // Only the best match, the first, is compared. Nobody found gives 0, which is no mismatch.
    const mismatch = known.length && mismatchOf(rules, typed, known[0]);
    if (mismatch) return form.refuse(form.boxes[mismatch.box], mismatch.message);

    // The new customer goes last: the list is then never empty, and the details step falls back on
    // its last entry when a typed name fits nobody.
    const customers = [...known, this.#newCustomer(typed)];
    const result = await form.verify(customers[0]);
    // An empty result ends the search without a message. The screen may also have gone while the
    // verification was open.
    if (!result || this.#destroyRef.destroyed) return;
    // Success is the string 'true'. Any other result names the box that failed, and so picks the
    // box and completes the message.
    if (result !== 'true') return form.refuse(form.boxes[result], `Sorry, we are unable to verify your ${result}`);
    this.kioskService.customers = customers;
    this.kioskService.goTo('customerinfo');
  }

  async #lookUp(typed: Typed): Promise<Contact[]> {
    this.isBusy.set(true);
    const found = await this.#database.findHousehold(typed.phone, typed.email);
    this.isBusy.set(false);
    // The rows from the database become contacts first, and the rules then pick and order those
    // that fit what was typed.
    return pickCustomers(this.form.rules, typed, fillAll(this.#factory.createContact, found));
  }

  /**
   * Carries over what was typed, so that the customer need not enter it again.
   */
  #newCustomer({ phone, email }: Typed): Contact {
    const customer = this.#factory.createContact();
    customer.Email = email;
    customer.setFirstPhone(phone);
    return customer;
  }
}
