import { inject, Injectable } from '@angular/core';
import type { Company } from '@model/company/company';
import type { Contact } from '@model/contact/contact';
import type { PaymentProcessor } from '@model/payment-method/payment-processor';
import type { Store } from '@model/store/store';
import { firstValueFrom, map, type Observable, of, switchMap, timeout } from 'rxjs';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { type BackendCall, IS_ALIVE } from '../http/backend-call';
import { type CallOutcome, LoggedOutError, NOT_REACHED } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import type { Row } from './row';
import { StoreCopy } from './store-copy';

export interface CompanyAndStore {
  Store: Row<Store>;
  Company: Row<Company>;
  /** The local copy has none. */
  PaymentProcessors?: Row<PaymentProcessor>[];
  SubscribedCustomer?: Row<Contact> | null;
}

/** With a local copy to fall back on, the counter does not wait for a dead line. */
const PATIENCE_MS = 18_000;

/** Fetches the session's company and store. A back-end that cannot be reached makes it an offline start. */
@Injectable({ providedIn: 'root' })
export class StoreLoader {
  readonly #http = inject(HttpServiceProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #copy = inject(StoreCopy);
  readonly #db = inject(IndexedDbProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #state = inject(StateProvider);
  readonly #log = inject(LogProvider);

  async load(): Promise<CompanyAndStore | null> {
    if (!this.#connection.IsOnline) return this.#localCopy();

    const storeId = await this.#sessionStoreId();
    const hasCopy = await this.#copy.has(storeId);
    // With a copy at hand, the counter does not wait through ten resends on a dead line.
    const call = this.#ask({ reportFailure: !hasCopy, retryWithoutConnection: !hasCopy });
    const outcome = await firstValueFrom(
      hasCopy
        ? call.pipe(
            switchMap((reply) => this.#confirmed(reply)),
            timeout({ first: PATIENCE_MS, with: () => of(NOT_REACHED) }),
          )
        : call,
    );
    if (outcome.kind !== 'notReached') return outcome.kind === 'answered' ? outcome.reply : null;

    const copy = await this.#localCopy();
    if (copy) this.#connection.IsOnline = false;
    return copy;
  }

  /** Both as they are stored now. Null when they are not to be had in that time. */
  async latest(patienceMs: number): Promise<CompanyAndStore | null> {
    const call = this.#ask({ reportFailure: false, retryOnFailure: false });
    const outcome = await firstValueFrom(call.pipe(timeout({ first: patienceMs, with: () => of(NOT_REACHED) })));
    if (outcome === NOT_REACHED) this.#connection.doubts.next();
    return outcome.reply;
  }

  /** What a store that was opened from its local copy lacks. None when the call fails. */
  async paymentProcessors(): Promise<Row<PaymentProcessor>[]> {
    return (await firstValueFrom(this.#ask({ reportFailure: false }))).reply?.PaymentProcessors ?? [];
  }

  /** While the service is being replaced, something before it may answer 404 to everything: the store is not gone. */
  #confirmed(outcome: CallOutcome<CompanyAndStore>): Observable<CallOutcome<CompanyAndStore>> {
    if (outcome.kind !== 'refused' || outcome.error === LoggedOutError) return of(outcome);
    return this.#http.send(IS_ALIVE).pipe(map(({ kind }) => (kind === 'answered' ? outcome : NOT_REACHED)));
  }

  #ask(options: Pick<BackendCall, 'reportFailure' | 'retryOnFailure' | 'retryWithoutConnection'>) {
    const path = `Stores?version=${Number(this.#state.version.replaceAll('.', ''))}`;
    return this.#http.send<CompanyAndStore>({ method: 'GET', path, ...options });
  }

  async #localCopy(): Promise<CompanyAndStore | null> {
    const Store = await this.#copy.read(await this.#sessionStoreId());
    this.#log.log('Offline Store: ');
    this.#log.log(Store);
    // A company's database holds that one company.
    const Company = await this.#db.findTable<Row<Company>>('Companies')?.toCollection().first();
    return Store && Company ? { Store, Company } : null;
  }

  async #sessionStoreId(): Promise<string> {
    return (await firstValueFrom(this.#keys.getItem(LocalKey.StoreId))) ?? '';
  }
}
