/*
 * Writes the editor's working copy to the back-end and carries the result to the places that show
 * or use the contact. Each write first passes the searchable id check and the ledger reason check,
 * under one busy state. A stored contact is then shown in the draft, its balance adjustments are
 * sent, and the shared state is refreshed; after that the current sale may take it as customer. A
 * new contact entered offline skips the write and goes straight onto the sale. Null tells the
 * caller that the editor should stay open.
 */
import { DestroyRef, inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { type CallOutcome, CHECK_CONNECTION, NOT_REACHED } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { TriggerAction } from '@model/templates/trigger-action';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { firstValueFrom } from 'rxjs';
import { followMove, setCustomer } from '../moved-address';
import { CustomerSchedules } from '../subscribers/customer-schedules';
import { ContactBalances } from './contact-balances';
import { ContactDraft } from './contact-draft';

const NEW_CONTACT_ACTIONS_DELAY_MS = 2000;

/** Stores the editor's working copy. Each way gives the saved contact, or null when nothing was saved. */
@Injectable()
export class ContactSaver {
  readonly #actions = inject(ActionsProvider);
  readonly #balances = inject(ContactBalances);
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #draft = inject(ContactDraft);
  readonly #globals = inject(GlobalsProvider);
  readonly #log = inject(LogProvider);
  readonly #schedules = inject(CustomerSchedules);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  save(): Promise<Contact | null> {
    return this.#ifValid(async () => {
      // Taken before the write, so the later steps go by the mode in which the save began.
      const isNew = this.#draft.addContactMode();
      if (!this.#connection.IsOnline) {
        if (isNew) return this.#leaveOnSale();
        // An existing contact still goes through the normal write below; only a new one is left on
        // the sale.
        this.#toasts.toast('Offline - this contact will be saved when the connection is back.');
      }
      const contact = await this.#saveContact();
      if (!contact) return null;
      const move = this.#draft.moveTo(contact.address);
      // Not awaited, so the save completes without waiting for the offer about schedules.
      if (move) void this.#schedules.offerMove(contact, move);
      // The timer is not tied to the editor, so the actions run even if the dialog has closed by
      // then.
      if (isNew) setTimeout(() => this.#runNewContactActions(contact), NEW_CONTACT_ACTIONS_DELAY_MS);
      // Whoever has left the editor meanwhile may be serving somebody else.
      const sale = this.#state.currentTransaction;
      // A new contact becomes the sale's customer while the editor is still alive, except where
      // the sale has a customer and isOnlyPaid holds. A sale without a customer takes it whatever
      // isOnlyPaid says.
      const isChosen = isNew && !this.#destroyRef.destroyed && !(sale?.Customer && sale.isOnlyPaid);
      // An edited contact, or a new one whose editor is gone, reaches the sale only if the sale
      // already names it.
      if (isChosen || sale?.CustomerId === contact.ContactId) await this.#putOnSale(contact);
      return contact;
    });
  }

  /** Deletes or restores. The working copy takes the flag only once it is stored. */
  setDeleted(IsDeleted: boolean): Promise<Contact | null> {
    return this.#ifValid(async () => {
      const contact = await this.#saveContact({ IsDeleted });
      const sale = this.#state.currentTransaction;
      // The customer is taken off the sale only when it is this contact. A sale without a
      // CustomerId is matched by the id of the customer object it carries.
      if (contact && (sale?.CustomerId ?? sale?.Customer?.ContactId) === contact.ContactId) await this.#putOnSale(null);
      return contact;
    });
  }

  #ifValid(write: () => Promise<Contact | null>): Promise<Contact | null> {
    const checkAndWrite = async () => {
      // The id check comes first because it also copies a free id into the contact, which the
      // write then reads. Running the write earlier would store the former id.
      if (await this.#draft.searchId.isFree()) return this.#balances.validateLedgerReasons() ? write() : null;
      this.#toasts.toastError('Searchable Id exists.');
      return null;
    };
    return this.#busy.during(checkAndWrite());
  }

  /** A customer added offline is not written: it travels on the sale. */
  async #leaveOnSale(): Promise<Contact | null> {
    // Without a sale there is nothing to carry the contact, so nothing is kept.
    if (!this.#state.currentTransaction) return null;
    // The entered balances are laid over the record, so the sale shows what the user typed.
    const contact = Object.assign(this.#draft.toRecord(), this.#balances.entered);
    this.#draft.show(contact);
    await this.#putOnSale(contact);
    this.#balances.saveLedgerAdjustments();
    return contact;
  }

  async #saveContact(changes: Partial<Contact> = {}): Promise<Contact | null> {
    // Taken before the request, so the reply can be overlaid with the balances as entered when the
    // save began.
    const { entered } = this.#balances;
    const outcome = await this.#write(changes);
    // On a conflict the draft catches up with the stored contact and the save ends with null,
    // which leaves the user in the editor. A conflict without a current contact falls through to
    // the error message below.
    if (outcome.kind === 'conflict' && outcome.current) {
      this.#draft.catchUp(outcome.current);
      return null;
    }
    if (outcome.kind !== 'answered' || !outcome.reply) {
      // Only notReached blames the connection. An answer with an empty reply counts as refused,
      // like the remaining outcomes.
      const isRefused = outcome.kind !== 'notReached';
      this.#toasts.toastError(isRefused ? 'Error saving contact. Please check for data errors.' : CHECK_CONNECTION);
      return null;
    }

    // The entered balances are shown as expected until the adjustments answer.
    const contact = Object.assign(this.#draft.contactFrom(outcome.reply), entered);
    this.#draft.show(contact);
    const isAdjusted = this.#balances.inStoreCreditsChanged || this.#balances.totalPointsChanged;
    // The local write is finished before the adjustments start, so it cannot land on top of
    // anything they store. It is skipped when neither balance changed or the contact has no local
    // Id.
    if (isAdjusted && contact.Id) await firstValueFrom(contact.updateLocalDb());
    this.#balances.saveLedgerAdjustments();
    this.#share(contact);
    return contact;
  }

  async #write(changes: Partial<Contact>): Promise<CallOutcome<object>> {
    // Later arguments win: the changes override the draft's record, and the baseline overrides
    // both.
    const record = Object.assign(this.#draft.toRecord(), changes, this.#draft.baseline());
    record.LastEditedByUserId = this.#state.currentStoreUser?.UserId;
    // Fills the inserting user only when it is empty, so editing a contact keeps the one who added
    // it.
    record.InsertedByUserId ||= record.LastEditedByUserId;
    try {
      // The await matters: without it a rejected save would pass by the catch below and reach the
      // caller.
      return await record.saveWithOutcome();
    } catch (error) {
      this.#log.handleError(error);
      // A thrown error is logged and then treated as a back-end that was not reached, so the
      // caller needs to handle outcomes only.
      return NOT_REACHED;
    }
  }

  #share(contact: Contact): void {
    const state = this.#state;
    this.#globals.updateContactGroups(contact);
    if (!contact.Id || state.currentContact?.ContactId !== contact.ContactId) return;
    // The current contact is updated in place, so holders of that object see the new values;
    // refreshContact follows because it must announce the values already copied.
    state.currentContact.updateFrom(contact);
    state.refreshContact();
  }

  async #putOnSale(contact: Contact | null): Promise<void> {
    const sale = this.#state.currentTransaction;
    if (!sale) return;
    // Null clears the customer, which is how a deleted contact leaves the sale.
    setCustomer(sale, contact);
    // The customer is set before the move is applied, and both are persisted together below.
    const move = contact && this.#draft.moveTo(contact.address);
    if (move) followMove(sale, move);
    await firstValueFrom(sale.persistChanges());
  }

  #runNewContactActions(contact: Contact): void {
    const actionIds = this.#state.currentRegister?.RegisterActions ?? [];
    this.#actions.processContactActions(actionIds, contact, TriggerAction.ADD_NEW_CONTACT);
  }
}
