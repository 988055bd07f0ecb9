import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { shownDetail, withTyped } from '@model/contact/typed-details';
import { filled, type Source } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';
import { SavedTransactions } from '../saved-transaction/actions/saved-transactions';

const UPDATE = {
  title: 'Update customer',
  text: 'This customer already exists in your records. Would you like to update the customer?',
  yes: 'Yes, update the customer',
  no: 'No, do not update',
  right: 'canEditContact',
} as const;
const CREATE = {
  title: 'Create new customer',
  text: 'This customer is not in your records. Would you like to create a new customer?',
  yes: 'Yes, create new customer',
  no: "No, I'll create later",
  right: 'canCreateContact',
} as const;

/** A check-in from before the kiosk noted what was typed holds the customer alone. */
function typedDetails(queued: Contact): NonNullable<Contact['typed']> {
  const shown = ['DisplayName', 'Phone', 'Email'].map((field) => [field, shownDetail(queued, field)] as const);
  return queued.typed ?? Object.fromEntries(shown);
}

/** Settles with the staff which contact a customer from the queue is served as. */
@Injectable({ providedIn: 'root' })
export class QueuedCustomer {
  readonly #busy = inject(Busy);
  readonly #database = inject(IndexedDbProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #saved = inject(SavedTransactions);
  readonly #state = inject(StateProvider);

  /** Nothing when it was cancelled, or when the save failed, which the user has then been told. */
  async choose(queued: Contact): Promise<Contact | undefined> {
    const row = await this.#busy.during(this.#database.findContactById(queued.ContactId));
    const stored = row?.IsDeleted ? undefined : row;
    const wantsToSave = await this.#askToSave(stored ? UPDATE : CREATE);
    if (wantsToSave === undefined) return undefined;
    if (stored && !wantsToSave) return this.#contactOf(stored);

    // The rest of the queued copy is as old as the check-in, and would undo every change made since.
    const contact = stored ? withTyped(this.#contactOf(stored), typedDetails(queued)) : this.#newContactLike(queued);
    if (!wantsToSave) return contact;
    const reply = await this.#saved.written(contact.saveContact());
    return reply ? this.#contactOf(reply) : undefined;
  }

  /** A role that may not save the customer is not asked, and serves them all the same. */
  async #askToSave({ right, title, text, yes, no }: typeof UPDATE | typeof CREATE): Promise<boolean | undefined> {
    if (!this.#state.currentStoreUser?.Role[right]) return false;
    return firstValueFrom(this.#dialogs.showYesNo(title, text, yes, no, 'Cancel'));
  }

  /** One who was deleted since the check-in starts afresh. */
  #newContactLike(queued: Contact): Contact {
    const { DisplayName, FirstName, MiddleName, LastName, Email, Phones } = queued;
    return this.#contactOf(queued.Id ? { DisplayName, FirstName, MiddleName, LastName, Email, Phones } : queued);
  }

  #contactOf(source: Source): Contact {
    return filled(this.#factory.createContact(), source);
  }
}
