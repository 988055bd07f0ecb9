import { inject, Injectable } from '@angular/core';
import { type ContactRow, distinctContacts } from '@core/databases/contact-rows';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Contact } from '@model/contact/contact';
import { namesake } from '@model/contact/namesakes';
import { isNameField, shownDetail, type TypedDetails, withTyped } from '@model/contact/typed-details';
import { fillAll, filled, type Source } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';
import { SavedTransactions } from '../saved-transaction/actions/saved-transactions';

/** With what gives the customer of the sale, unless a save fails, which the user is then told. */
type Choice = [
  name: string,
  give: (() => Contact | Promise<Contact | undefined>) | false | undefined,
  isLikely?: boolean,
];

/** A check-in from before the kiosk noted what was typed holds the customer alone. */
function typedDetails(queued: Contact): TypedDetails {
  const shown = ['DisplayName', 'Phone', 'Email'].map((field) => [field, shownDetail(queued, field)] as const);
  return queued.typed ?? Object.fromEntries(shown);
}

/** All that an update would change, where it gives the customer another name. */
function renaming(stored: Contact, updated: Contact, typed: TypedDetails): string {
  if (stored.DisplayName === updated.DisplayName) return '';
  const fields = ['DisplayName', ...Object.keys(typed).filter((field) => !isNameField(field))];
  const changes = fields.flatMap((field) => {
    const [before, after] = [stored, updated].map((contact) => escapeHtml(shownDetail(contact, field)));
    return before === after ? [] : `<li>${before} → ${after}</li>`;
  });
  return `<ul>${changes.join('')}</ul>`;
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

  /** Nothing when it was cancelled, or when the save failed. */
  async choose(queued: Contact): Promise<Contact | undefined> {
    const { canCreateContact, canEditContact } = this.#state.currentStoreUser?.Role ?? {};
    const typed = typedDetails(queued);
    const typedName = Object.keys(typed).some(isNameField) ? queued.DisplayName : undefined;
    const household = await this.#busy.during(this.#householdOf(queued, typedName));

    const newcomer = this.#newContactLike(queued);
    const later = () => newcomer;
    const create = canCreateContact && (() => this.#save(newcomer));
    const [first] = household;
    if (!first) {
      const text = 'This customer is not in your records. Would you like to create a new customer?';
      return this.#ask('Create new customer', text, [
        ["No, I'll create later", later],
        ['Yes, create new customer', create],
      ]);
    }

    const known = typedName ? namesake(typedName, household) : first;
    const stored = known ?? first;
    // The rest of the queued copy is as old as the check-in, and would undo every change made since.
    const updated = withTyped(this.#contactOf(stored), typed);
    const changes = renaming(stored, updated, typed);
    const keep = () => stored;
    const update = canEditContact && (() => this.#save(updated));
    if (!changes) {
      const text = 'This customer already exists in your records. Would you like to update the customer?';
      return this.#ask('Update customer', text, [
        ['No, do not update', keep],
        ['Yes, update the customer', update],
      ]);
    }
    const [name, newName] = [stored, newcomer].map(({ DisplayName }) => escapeHtml(DisplayName ?? ''));
    const text = `${newName} has checked in with a phone number or e-mail address of ${name}.`;
    // Whoever presses where the usual answer is changes no record: Paul and Paula are spelt alike, too.
    return this.#ask(`Is this ${stored.DisplayName}?`, update ? `${text} An update would change:${changes}` : text, [
      ['Yes, update', update, !!known],
      ['New customer', create || later, false],
      ['Yes, unchanged', keep, false],
    ]);
  }

  /** Offers what the role may do. One that may not save the customer is not asked, and serves them all the same. */
  async #ask(title: string, text: string, choices: Choice[]): Promise<Contact | undefined> {
    const answers = choices.flatMap(([Name, Value, isLikely]) => (Value ? { Name, Value, isLikely } : []));
    if (answers.length === 1) return answers[0].Value();
    const choice = await firstValueFrom(this.#dialogs.showChoice(title, text, answers, 'Cancel'));
    return choice?.();
  }

  /** Whoever has typed a name at the kiosk may be another who shares the number, or one who has a new name and a new number. */
  async #householdOf(queued: Contact, typedName?: string): Promise<Contact[]> {
    const household = await this.#stored(queued.ContactId);
    if (!household.length || typedName)
      household.push(...(await this.#database.findHousehold(queued.getPhoneNumber(), shownDetail(queued, 'Email'))));
    if (typedName) household.push(...(await this.#stored(queued.shownContactId)));
    return fillAll(this.#factory.createContact, distinctContacts(household));
  }

  async #stored(contactId = ''): Promise<ContactRow[]> {
    const row = await this.#database.findContactById(contactId);
    return row && !row.IsDeleted ? [row] : [];
  }

  async #save(contact: Contact): Promise<Contact | undefined> {
    const reply = await this.#saved.written(contact.saveContact());
    return reply ? this.#contactOf(reply) : undefined;
  }

  /** One who was deleted since the check-in starts afresh. */
  #newContactLike(queued: Contact): Contact {
    const { DisplayName, FirstName, MiddleName, LastName, Email, Phones } = queued;
    const details = { DisplayName, FirstName, MiddleName, LastName, Email, Phones };
    return this.#contactOf(queued.Id ? details : { ...queued, typed: undefined, shownContactId: undefined });
  }

  #contactOf(source: Source): Contact {
    return filled(this.#factory.createContact(), source);
  }
}
