import { Component, DestroyRef, inject, signal } from '@angular/core';
import type { ContactRow } from '@core/databases/contact-rows';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom, type Observable } from 'rxjs';
import { KioskForm } from '../entry/kiosk-form';
import { VirtualInput } from '../entry/virtual-input';
import { IdentityForm } from '../identity/identity-form';
import { isSamePhone, isSameAddress, mismatchOf, pickCustomer, type Typed } from '../identity/matching';
import { KioskService } from '../kiosk-service';

const LOOKUP_LIMIT = 200;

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
    const isOneEnough = rules.andor === 'or' && problems.length < shown.length;
    if (problems.length && !isOneEnough) return form.refuse(shown[0], ...problems);
    form.errorMessages.set([]);

    const known = await this.#lookUp(typed);
    if (this.#destroyRef.destroyed) return;
    const mismatch =
      known &&
      mismatchOf(rules, {
        phone: isSamePhone(known.PhoneNums, typed),
        email: isSameAddress(known.Email, typed.email),
      });
    if (mismatch) return form.refuse(form.boxes[mismatch.box], mismatch.message);

    const customer = known ?? this.#newCustomer(typed);
    const result = await form.verify(customer);
    if (!result || this.#destroyRef.destroyed) return;
    if (result !== 'true') return form.refuse(form.boxes[result], `Sorry, we are unable to verify your ${result}`);
    this.kioskService.customer = customer;
    this.kioskService.goTo('customerinfo');
  }

  /** A lookup that fails has found nobody. */
  async #lookUp(typed: Typed): Promise<Contact | undefined> {
    const rowsOf = (lookup: Observable<ContactRow[] | null>) => firstValueFrom(lookup).catch(() => null);
    this.isBusy.set(true);
    const found = await Promise.all([
      rowsOf(this.#database.findContactsByPhone(typed.phone, LOOKUP_LIMIT)),
      rowsOf(this.#database.findContactsByEmail(typed.email, LOOKUP_LIMIT)),
    ]);
    this.#database.isSearchingForCustomer = false;
    this.isBusy.set(false);
    const contacts = found.flatMap((rows) => rows ?? []).map((row) => filled(this.#factory.createContact(), row));
    return pickCustomer(this.form.rules, typed, contacts);
  }

  #newCustomer({ phone, email }: Typed): Contact {
    const customer = this.#factory.createContact();
    customer.Email = email;
    customer.setFirstPhone(phone);
    return customer;
  }
}
