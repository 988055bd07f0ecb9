import { inject, Injectable } from '@angular/core';
import { defer, firstValueFrom, forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { type BackendCall, toQuery } from '../http/backend-call';
import { type CallOutcome, NOT_REACHED } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { StateProvider } from '../state/state-provider';
import { waysToWrite } from '../utilities/international-number';
import { type ContactRow, distinctContacts, plainTerms } from './contact-rows';

export const DEFAULT_SEARCH_LIMIT = 5;

/** The back-end's contact finders, for companies that do not cache their contacts. A failed list is an empty list. */
@Injectable({ providedIn: 'root' })
export class ContactsApiProvider {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  findContacts(searchTerm: string, limit = DEFAULT_SEARCH_LIMIT, storeId = ''): Observable<ContactRow[]> {
    const ways = plainTerms(searchTerm, this.#state.Store?.CountryCode);
    return this.#findAny([searchTerm, ...ways], limit, (term) =>
      this.#list('FindContacts', toQuery({ searchTerm: term, limit, storeId })),
    );
  }

  findContactsBySearchableId(searchableId: string, storeId = ''): Observable<ContactRow | null> {
    return this.#find('FindContactsBySearchableId', toQuery({ searchableId, storeId }));
  }

  /** Null when there is no answer, which must not pass for an empty list: whole hotels are priced by it. */
  async getAllContactGroups(): Promise<ContactRow[] | null> {
    const rows = this.#find<ContactRow[]>('GetAllContactGroups', toQuery({ storeId: this.#visibleStoreId() }));
    return firstValueFrom(rows.pipe(map((reply) => (Array.isArray(reply) ? reply : null))));
  }

  getContactGroupContacts(contactId: string): Promise<ContactRow[]> {
    return firstValueFrom(
      this.#list('GetContactGroupContacts', toQuery({ storeId: this.#visibleStoreId(), contactId })),
    );
  }

  findContactsByEmail(email: string, limit = DEFAULT_SEARCH_LIMIT): Observable<ContactRow[]> {
    return this.#list('FindContactsByEmail', toQuery({ email, limit }));
  }

  findContactsByPhone(phone: string, limit = DEFAULT_SEARCH_LIMIT): Observable<ContactRow[]> {
    const ways = waysToWrite(phone, this.#state.Store?.CountryCode);
    return this.#findAny([phone, ...ways], limit, (term) =>
      this.#list('FindContactsByPhone', toQuery({ phone: term, limit })),
    );
  }

  findContactsById(contactId: string): Promise<ContactRow | null> {
    const path = `Contacts/FindContactsById?${toQuery({ contactId })}`;
    return firstValueFrom(this.#sendOnce<ContactRow>({ method: 'GET', path }));
  }

  /** What the ledgers have yet to apply to the contact's balances, which takes them up to a minute. */
  async pendingBalances(contactId: string): Promise<{ credit: number; points: number } | null> {
    const query = toQuery({ contactId, pageSize: 1, skip: 0 });
    const ask = (ledger: string) =>
      firstValueFrom(
        this.#sendOnce<{ PendingAmount?: number; PendingPoints?: number }>({
          method: 'GET',
          path: `Contacts/${ledger}?${query}`,
        }),
      );
    const [credits, points] = await Promise.all([ask('GetInStoreCredits'), ask('GetLoyaltyPoints')]);
    return credits && points && { credit: credits.PendingAmount ?? 0, points: points.PendingPoints ?? 0 };
  }

  async findContactByIdArray(ids: readonly string[]): Promise<ContactRow[]> {
    return (await firstValueFrom(this.#http.postObject<ContactRow[]>('Contacts/FindContactByIdArray', ids))) ?? [];
  }

  /**
   * Sent once, since a bare delta has no identifier and the back-end would apply every copy. When it is not reached, the
   * points may or may not have moved.
   */
  adjustLoyaltyPoints(ContactId: string, Delta: number, Notes: string): Observable<CallOutcome> {
    const body = { ContactId, Delta, Notes };
    return this.#http.send({ method: 'POST', path: 'Contacts/AdjustLoyaltyPoints', body, retryOnFailure: false });
  }

  /** A back-end may compare texts as they stand, so one that finds nobody is asked for the other ways to write it. */
  #findAny(ways: string[], limit: number, find: (term: string) => Observable<ContactRow[]>): Observable<ContactRow[]> {
    const [typed, ...others] = new Set(ways);
    const findOthers = () =>
      forkJoin(others.map(find)).pipe(map((found) => distinctContacts(found.flat()).slice(0, limit)));
    return find(typed).pipe(switchMap((rows) => (rows.length || !others.length ? of(rows) : findOthers())));
  }

  #list(action: string, query: string): Observable<ContactRow[]> {
    return this.#find<ContactRow[]>(action, query).pipe(map((rows) => (Array.isArray(rows) ? rows : [])));
  }

  /** Without a connection it finds nobody at once: the items, and whoever is served, must not wait for that. */
  #find<T>(action: string, query: string): Observable<T | null> {
    const call: BackendCall = { method: 'GET', path: `Contacts/${action}?${query}`, untilOffline: true };
    return defer(() => (this.#connection.IsOnline ? this.#http.send<T>(call) : of(NOT_REACHED))).pipe(
      map(({ reply }) => reply),
    );
  }

  #sendOnce<T>(call: BackendCall): Observable<T | null> {
    return this.#http
      .send<T>({ ...call, retryOnFailure: false, isRepeatable: true })
      .pipe(map((outcome) => (outcome.kind === 'answered' ? outcome.reply : null)));
  }

  /** Empty means every store. */
  #visibleStoreId(): string | undefined {
    return this.#state.currentStoreUser?.Role?.canAccessCustomersFromOtherStores ? '' : this.#state.Store?.StoreId;
  }
}
