/*
 * Looks customers up through the database provider and turns the rows into Contact models. Every
 * search passes through #asContacts, so callers get an empty list instead of an error. Finder asks
 * here for its short suggestions, for an exact id on Enter and for the full list in a dialog.
 * mayBeChance stands apart from the searches: it judges whether a single match is too doubtful to
 * be chosen without asking.
 */
import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { waysToBegin } from '@core/utilities/international-number';
import { NameValue } from '@core/utilities/name-value';
import { keptInPlace } from '@core/utilities/texts';
import { digitsOf, latinDigits } from '@core/utilities/typed-numbers';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { catchError, defaultIfEmpty, EMPTY, firstValueFrom, map, type Observable } from 'rxjs';
import { SingleSelector } from '../selection/single-selector';

const FULL_LIST_LIMIT = 200;

/** The finder's look-ups of customers. One that fails is logged and finds nobody. */
@Injectable({ providedIn: 'root' })
export class CustomerLookup {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #db = inject(IndexedDbProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  get isSearching(): boolean {
    return this.#db.isSearchingForCustomer;
  }

  /** There is no connection, and only the back-end knows the customers. */
  get isCutOff(): boolean {
    // A company that is not loaded yet counts as one that keeps no contacts on the device.
    return !this.#connection.IsOnline && !this.#state.Company?.CacheContacts;
  }

  find(text: string, limit: number, storeId: string): Observable<Contact[]> {
    return this.#asContacts(this.#db.findContacts(text, limit, storeId));
  }

  withSearchableId(id: string): Observable<Contact | undefined> {
    // A missing row becomes an empty list, so that no blank Contact is built from it and the
    // caller gets undefined.
    const rows = this.#db.findContactsBySearchableId(id.toLowerCase()).pipe(map((row) => (row ? [row] : [])));
    return this.#asContacts(rows).pipe(map((contacts) => contacts.at(0)));
  }

  async pickFromFullList(text: string, storeId: string): Promise<Contact | undefined> {
    const dialog = this.#dialogs.openFullScreenNarrow<SingleSelector, NameValue>(SingleSelector);
    const list = dialog.componentInstance;
    // Listening begins before the search, so that closing the dialog while the search still runs
    // is not missed.
    const closed = firstValueFrom(dialog.afterClosed(), { defaultValue: undefined });
    list.title.set('Select a customer from the list');
    list.subtitle.set(`Showing search result for "${text}":`);

    const contacts = (await this.#busy.during(this.find(text, FULL_LIST_LIMIT, storeId))) ?? [];
    list.choices.set(contacts.map(asChoice));
    const choice = await closed;
    // A dialog closed without a choice has no Key, which matches no contact that has an id.
    return contacts.find(({ ContactId }) => ContactId === choice?.Key);
  }

  #asContacts(search: Observable<object[]>): Observable<Contact[]> {
    return search.pipe(
      map((rows) => rows.map((row) => filled(this.#factory.createContact(), row))),
      catchError((error: unknown) => {
        // This stands after the mapping, so a row that can't be made into a Contact is caught too.
        // EMPTY ends the stream without a value and defaultIfEmpty then supplies the empty list;
        // without that, Finder would wait for an answer that never comes.
        this.#log.handleError(error);
        return EMPTY;
      }),
      defaultIfEmpty([]),
    );
  }
}

/** "12-345" is rather a code than the beginning of 1234 5678, which only has the same digits. */
export function mayBeChance({ PhonesList }: Contact, text: string, countryCode?: string): boolean {
  const typed = latinDigits(text).trim();
  // Text with a letter in it can't have matched by its digits alone.
  if (/\p{L}/u.test(typed)) return false;
  const beginnings = waysToBegin(typed, countryCode);
  // Take the Number "0491570006". Typing "04-9157-000" gives digits that begin it, but the Number
  // doesn't start with the text as typed, so the match is doubtful. "049157000" begins the Number
  // literally, and "04-9157-0006" has all its digits, so neither is doubtful.
  return PhonesList.some(({ Number }) => {
    const all = digitsOf(Number);
    return (
      !beginnings.includes(all) && beginnings.some((digits) => all.startsWith(digits)) && !Number.startsWith(typed)
    );
  });
}

/**
 * Empty parts are dropped, so a contact without an email gets no dangling separator.
 */
const joined = (separator: string, ...parts: (string | undefined)[]) => parts.filter(Boolean).join(separator);

/**
 * The Key must stay the ContactId: pickFromFullList finds the chosen contact by it.
 */
function asChoice(contact: Contact): NameValue {
  return new NameValue({
    Key: contact.ContactId,
    Name: joined(
      ' | ',
      keptInPlace(contact.DisplayName ?? ''),
      contact.PhonesList.find((phone) => phone.Number)?.Number,
    ),
    Value: joined(' | ', joined(' ', contact.FirstName, contact.LastName), contact.Email),
    StringValue: contact.address.getText(),
  });
}
