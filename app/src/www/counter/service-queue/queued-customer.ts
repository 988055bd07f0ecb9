import { inject, Injectable } from '@angular/core';
import { distinctContacts } from '@core/databases/contact-rows';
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
type Choice = [name: string, give: (() => Contact | Promise<Contact | undefined>) | false | undefined];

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
    // Paul and Paula are spelt alike, too.
    const choices: Choice[] = [
      ['New customer', create || later],
      ['Yes, unchanged', keep],
      ['Yes, update', update],
    ];
    return this.#ask(
      `Is this ${stored.DisplayName}?`,
      update ? `${text} An update would change:${changes}` : text,
      known ? choices : choices.toReversed(),
    );
  }

  /** Offers what the role may do. One that may not save the customer is not asked, and serves them all the same. */
  async #ask(title: string, text: string, choices: Choice[]): Promise<Contact | undefined> {
    const answers = choices.flatMap(([Name, Value]) => (Value ? { Name, Value } : []));
    if (answers.length === 1) return answers[0].Value();
    const choice = await firstValueFrom(this.#dialogs.showChoice(title, text, answers, 'Cancel'));
    return choice?.();
  }

  /** Who was shown at the kiosk comes first. Whoever has typed a name there may be another who shares the number. */
  async #householdOf(queued: Contact, typedName?: string): Promise<Contact[]> {
    const own = await this.#database.findContactById(queued.ContactId);
    const shown = own && !own.IsDeleted ? [own] : [];
    if (shown.length && !typedName) return fillAll(this.#factory.createContact, shown);
    const others = await this.#database.findHousehold(queued.getPhoneNumber(), shownDetail(queued, 'Email'));
    return fillAll(this.#factory.createContact, distinctContacts([...shown, ...others]));
  }

  async #save(contact: Contact): Promise<Contact | undefined> {
    const reply = await this.#saved.written(contact.saveContact());
    return reply ? this.#contactOf(reply) : undefined;
  }

  /** One who was deleted since the check-in starts afresh. */
  #newContactLike(queued: Contact): Contact {
    const { DisplayName, FirstName, MiddleName, LastName, Email, Phones } = queued;
    const details = { DisplayName, FirstName, MiddleName, LastName, Email, Phones };
    return this.#contactOf(queued.Id ? details : { ...queued, typed: undefined });
  }

  #contactOf(source: Source): Contact {
    return filled(this.#factory.createContact(), source);
  }
}
