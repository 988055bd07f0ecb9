import { inject, Injectable, signal } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { SearchableIdCheck } from './searchable-id-check';
import { searchableStoreId } from '../searchable-store';

export type Balance = 'InStoreCredits' | 'TotalPoints';

/** The contact editor's working copy. Nobody else sees it until it has been saved. */
@Injectable()
export class ContactDraft {
  readonly #db = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /** It changes in place; see `republishSelectedContact`. */
  readonly selectedContact = signal(this.#factory.createContact(), { equal: () => false });
  readonly addContactMode = signal(false);
  readonly isLoading = signal(true);
  readonly isMissing = signal(false);
  readonly searchId = new SearchableIdCheck(this.selectedContact);
  /** The balances as the back-end is known to hold them. */
  readonly baseline = signal<Record<Balance, number>>({ InStoreCredits: 0, TotalPoints: 0 });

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

  /** Starts over from a stored record. */
  takeOver(row: object): void {
    const contact = this.contactFrom(row);
    this.selectedContact.set(contact);
    this.#captureLedgerBaseline(contact);
    this.searchId.reset();
  }

  contactFrom(row: object): Contact {
    return filled(this.#factory.createContact(), row);
  }

  republishSelectedContact(): void {
    this.selectedContact.set(this.selectedContact());
  }

  /** A copy for storing: the edited lists are written into their JSON texts. */
  toRecord(): Contact {
    const contact = this.selectedContact();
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

  async refreshContactGroups(): Promise<void> {
    const groups = await this.#db.getAllContactGroups(searchableStoreId(this.#state));
    this.#state.contactGroups = groups.filter(({ IsDeleted }) => !IsDeleted).map((row) => this.contactFrom(row));
  }

  #captureLedgerBaseline(contact: Contact): void {
    contact.InStoreCredits ??= 0;
    contact.TotalPoints ??= 0;
    this.baseline.set({ InStoreCredits: contact.InStoreCredits, TotalPoints: contact.TotalPoints });
  }
}
