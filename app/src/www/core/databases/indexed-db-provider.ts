/*
 * Answers contact searches from one of two sources, chosen by the company's CacheContacts setting:
 * the local Contacts table or the back-end. The finders that take a typed term go through one
 * private search method, which skips empty terms, converts digits and counts running searches;
 * lookups by id and of groups choose their source directly. The choice is made when a search is
 * subscribed, not when its stream is created.
 */
import { inject, Injectable, signal } from '@angular/core';
import type { Table } from 'dexie';
import { defer, EMPTY, finalize, firstValueFrom, type Observable, type ObservableInput } from 'rxjs';
import { StateProvider } from '../state/state-provider';
import type { StoredRow } from '../storage/row';
import { isQueued } from '../storage/sync-status';
import { latinDigits } from '../utilities/typed-numbers';
import {
  contactGroups,
  type ContactRow,
  contactsStartingWith,
  contactsWithAddress,
  contactsWithPhone,
  distinctContacts,
  groupMembers,
} from './contact-rows';
import { ContactsApiProvider, DEFAULT_SEARCH_LIMIT } from './contacts-api-provider';
import { isContacts, LocalTables } from './local-tables';
import { INITIAL_REVISION } from './schemas';

type Term = string | null | undefined;

/**
 * Passed to both household searches in place of the default limit, so that a large family or
 * company is not cut short.
 */
const LARGEST_HOUSEHOLD = 200;

/** The local databases, and the contact finders: they read the local copy when the company caches its contacts. */
@Injectable({ providedIn: 'root' })
export class IndexedDbProvider extends LocalTables {
  readonly #state = inject(StateProvider);
  readonly #backend = inject(ContactsApiProvider);
  /**
   * A count instead of a flag, since searches overlap: with two running, the end of one leaves 1
   * and the state stays true.
   */
  readonly #searches = signal(0);

  /** While one of the finders runs. */
  get isSearchingForCustomer(): boolean {
    return this.#searches() > 0;
  }

  async getByKey<T = StoredRow>(tableName: string, key: string): Promise<T | undefined> {
    // Contacts may exist only on the back-end, so they take the finder that can ask there; other
    // tables are read locally.
    return isContacts(tableName)
      ? ((await this.findContactById(key)) as T | undefined)
      : this.table<T>(tableName).get(key);
  }

  async findContactById(contactId: string): Promise<ContactRow | undefined> {
    if (!contactId) return undefined;
    if (this.#isCached) return this.#contacts.get(contactId);
    // An edit that waits in the queue is newer than what the back-end has.
    const local = await this.findTable<ContactRow>('Contacts')?.get(contactId);
    // A local row that is not queued is passed over here, as it may be out of date without
    // caching. A null from the back-end becomes undefined, so callers have one value for not
    // found.
    return isQueued(local) ? local : ((await this.#backend.findContactsById(contactId)) ?? undefined);
  }

  async findContactByIdArray(ids: readonly string[]): Promise<ContactRow[]> {
    return this.#isCached
      ? this.#contacts.where('ContactId').anyOf(ids).toArray()
      : this.#backend.findContactByIdArray(ids);
  }

  findContactsByPhone(phone: Term, limit = DEFAULT_SEARCH_LIMIT): Observable<ContactRow[]> {
    return this.#search(phone, (term) =>
      this.#isCached
        ? contactsWithPhone(this.#contacts, term, limit, this.#state.Store?.CountryCode)
        : this.#backend.findContactsByPhone(term, limit),
    );
  }

  findContactsByEmail(email: Term, limit = DEFAULT_SEARCH_LIMIT): Observable<ContactRow[]> {
    return this.#search(email, (term) =>
      this.#isCached
        ? contactsWithAddress(this.#contacts, term, limit)
        : this.#backend.findContactsByEmail(term, limit),
    );
  }

  /** All who share the number or the address. A search that fails finds nobody. */
  async findHousehold(phone: Term, email: Term): Promise<ContactRow[]> {
    const searches = [
      this.findContactsByPhone(phone, LARGEST_HOUSEHOLD),
      this.findContactsByEmail(email, LARGEST_HOUSEHOLD),
    ];
    // An empty phone or email completes without a value, which the default turns into an empty
    // list. The catch sits on each search, so when one fails the matches of the other still count.
    const found = await Promise.all(
      searches.map((search) => firstValueFrom(search, { defaultValue: [] }).catch(() => [])),
    );
    // Someone who matches by both phone and email is in both lists, so the doubles are taken out.
    return distinctContacts(found.flat());
  }

  findContacts(searchTerm: Term, limit = DEFAULT_SEARCH_LIMIT, storeId = ''): Observable<ContactRow[]> {
    return this.#search(searchTerm, (term) =>
      this.#isCached
        ? contactsStartingWith(this.#contacts, term, limit, storeId, this.#state.Store?.CountryCode)
        : this.#backend.findContacts(term, limit, storeId),
    );
  }

  findContactsBySearchableId(searchableId: Term): Observable<ContactRow | null | undefined> {
    return this.#search<ContactRow | null | undefined>(searchableId, (id) =>
      this.#isCached
        ? this.#contacts
            .where('SearchableId')
            .equalsIgnoreCase(id)
            .filter(({ IsDeleted }) => !IsDeleted)
            .first()
        : this.#backend.findContactsBySearchableId(id),
    );
  }

  /** Null when the back-end has to be asked, and does not answer. */
  async getAllContactGroups(storeId?: string): Promise<ContactRow[] | null> {
    // A cache that has not been loaded yet would look like a company without groups. Without a
    // stored revision INITIAL_REVISION counts, and below zero the back-end is asked instead.
    const isLoaded = this.#isCached && ((await this.getRevision('Contacts'))?.Revision ?? INITIAL_REVISION) >= 0;
    return isLoaded ? contactGroups(this.#contacts, storeId) : this.#backend.getAllContactGroups();
  }

  async getContactGroupContacts(groupId: string, storeId?: string): Promise<ContactRow[]> {
    return this.#isCached
      ? groupMembers(this.#contacts, groupId, storeId)
      : this.#backend.getContactGroupContacts(groupId);
  }

  get #isCached(): boolean {
    return Boolean(this.#state.Company?.CacheContacts);
  }

  /**
   * Looked up on each use rather than kept in a field, so it belongs to the database that is open
   * at that moment.
   */
  get #contacts(): Table<ContactRow, string> {
    return this.table('Contacts');
  }

  /** An empty term completes without a value, so `firstValueFrom` needs a default. */
  #search<T>(term: Term, find: (term: string) => ObservableInput<T>): Observable<T> {
    this.logProvider.log(['Searching for search ID: ', term]);
    if (!term) return EMPTY;
    // Deferred so that the count rises on subscription, once for each subscriber. The finalize
    // lowers it again on completion, error or unsubscribing, so an abandoned search does not leave
    // the state stuck at true.
    return defer(() => {
      this.#searches.update((count) => count + 1);
      // Phone numbers are kept in Latin digits; a name or address may have others.
      return find(/\p{L}/u.test(term) ? term : latinDigits(term));
    }).pipe(finalize(() => this.#searches.update((count) => count - 1)));
  }
}
