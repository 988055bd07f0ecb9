import { inject, Injectable, signal } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { merge } from '@core/utilities/merge';
import { Utilities } from '@core/utilities/utilities';
import type { Address } from '@model/contact/address';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { roundToCents } from '@model/transaction/line-amounts';
import { type Fields, fieldsOf } from '@shared/records/record-fields';
import { balancesOf, SpendableBalances } from '@www/payments/gate/spendable-balances';
import type { Move } from '../moved-address';
import { SearchableIdCheck } from './searchable-id-check';

export type Balance = 'InStoreCredits' | 'TotalPoints';

const NOTHING: Record<Balance, number> = { InStoreCredits: 0, TotalPoints: 0 };

/** The contact editor's working copy. Nobody else sees it until it has been saved. */
@Injectable()
export class ContactDraft {
  readonly #db = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #spendable = inject(SpendableBalances);
  readonly #state = inject(StateProvider);

  /** It changes in place; see `republishSelectedContact`. */
  readonly selectedContact = signal(this.#factory.createContact(), { equal: () => false });
  readonly addContactMode = signal(false);
  readonly isLoading = signal(true);
  readonly isMissing = signal(false);
  readonly searchId = new SearchableIdCheck(this.selectedContact);
  /** The balances as the back-end is known to hold them. */
  readonly baseline = signal(NOTHING);
  /** What its ledgers have yet to add to those. The fields show the sum: what the customer has now. */
  readonly pending = signal(NOTHING);
  /** While that is asked for, the fields are closed. */
  readonly isCounting = signal(false);
  /** The contact as it was opened. */
  #opened: Fields = {};

  /** Nothing for a customer who lives where they did when the editor was opened. */
  moveTo(to: Address): Move | undefined {
    const from = this.contactFrom(this.#opened).address.getText();
    return from && to.getText() && to.getText() !== from ? { from, to } : undefined;
  }

  startNew(searchStr: string): void {
    const contact = this.selectedContact();
    const [phone] = contact.PhonesList;
    if (phone && /^[+\d]/.test(searchStr)) phone.Number = searchStr;
    else contact.DisplayName = Utilities.capitalize(searchStr);
    contact.createNameFieldsFromDisplayName();
    this.addContactMode.set(true);
    this.isLoading.set(false);
  }

  async load(contactId: string): Promise<void> {
    const stored = await this.#db
      .getByKey<object>('Contacts', contactId)
      .catch((error: unknown) => this.#log.handleError(error));
    const onSale = this.#state.currentTransaction?.Customer;
    this.#log.log(stored ? 'Contact found:' : 'No contacts found.');
    if (stored) {
      this.#log.log(stored);
      this.takeOver(stored);
    } else if (onSale?.ContactId === contactId) {
      // A customer added offline exists only on the sale.
      this.takeOver(onSale);
      this.addContactMode.set(true);
    } else {
      this.isMissing.set(true);
    }
    this.isLoading.set(false);
  }

  /** Another device was first. What has been typed here stands on its version, and can be saved then. */
  catchUp(current: object): void {
    this.takeOver(current, fieldsOf({ ...this.toRecord(), ...this.baseline() }));
  }

  /** Starts over from a stored record, with what was typed if that is given. */
  takeOver(row: object, edited?: Fields): void {
    const record = this.toRecord(this.contactFrom(row));
    const stored = fieldsOf(record);
    const typed = edited && merge({ opened: this.#opened, edited, stored }, record);
    this.#opened = stored;
    const contact = this.contactFrom({ ...row, ...typed });
    this.#captureLedgerBaseline(contact);
    this.show(contact);
    this.searchId.reset();
    void this.#addPending(contact);
  }

  /** @param contact with its balances as they are stored, or will be */
  show(contact: Contact): void {
    this.pending.set(NOTHING);
    this.isCounting.set(false);
    this.selectedContact.set(contact);
  }

  contactFrom(row: object): Contact {
    return filled(this.#factory.createContact(), row);
  }

  republishSelectedContact(): void {
    this.selectedContact.set(this.selectedContact());
  }

  /** A copy for storing: the edited lists are written into their JSON texts. */
  toRecord(contact = this.selectedContact()): Contact {
    contact.createNameFieldsFromDisplayName();
    contact.writePhones();
    contact.Preferences = Utilities.stringify(contact.getPreferences());
    contact.writeExtraData();
    return this.contactFrom(contact);
  }

  /** Only the required fields that this register shows are asked for. */
  validateExtraData(): boolean {
    const { Company, currentRegister } = this.#state;
    const entries = this.selectedContact().ExtraDataArray;
    return (Company?.ExtraFields ?? [])
      .filter(({ Target, IsRequired }) => Target === ExtraFieldTarget.Customer && IsRequired)
      .filter(({ ExtraFieldId }) => currentRegister?.RegisterExtraFields.includes(ExtraFieldId))
      .every((field) => entries.some(({ Name, Value }) => Name === field.Name && Value));
  }

  async #addPending(contact: Contact): Promise<void> {
    if (!contact.Id) return;
    this.isCounting.set(true);
    const now = await this.#spendable.now(contact.ContactId);
    if (this.selectedContact() !== contact) return;
    const { InStoreCredits, TotalPoints } = this.baseline();
    if (now) {
      this.pending.set({
        InStoreCredits: roundToCents(now.InStoreCredits - InStoreCredits),
        TotalPoints: now.TotalPoints - TotalPoints,
      });
      Object.assign(contact, balancesOf(now));
    }
    this.isCounting.set(false);
    this.republishSelectedContact();
  }

  #captureLedgerBaseline(contact: Contact): void {
    contact.InStoreCredits ??= 0;
    contact.TotalPoints ??= 0;
    this.baseline.set({ InStoreCredits: contact.InStoreCredits, TotalPoints: contact.TotalPoints });
  }
}
