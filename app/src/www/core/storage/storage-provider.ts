import { inject, Injectable, signal } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import { defer, filter, firstValueFrom, map, merge, mergeMap, type Observable, of, Subject } from 'rxjs';
import { pairOff } from '../utilities/pair-off';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { INITIAL_REVISION } from '../databases/schemas';
import { type CallOutcome, NOT_REACHED, Overtaken, refusalIn } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { CreditQueue, type CreditRow } from './credit-queue';
import { LocalCopies } from './local-copies';
import { OnlineSaves, type SaveOptions } from './online-saves';
import type { Row, RowCollection, StoredRow } from './row';
import { type CompanyAndStore, StoreLoader } from './store-loader';
import { type PushResult, TableSync } from './table-sync';

/** A sale as it was stored, and as it was sent: that copy still knows what its messages had told before. */
export interface StoredSale {
  row: Row<Transaction>;
  sent?: Pick<Row<Transaction>, 'told'>;
}

const isSameSale = (a: StoredRow, b: StoredRow) =>
  (a as Row<Transaction>).TransactionId === (b as Row<Transaction>).TransactionId;

/**
 * Saves, loads and syncs the rows of every controller: through the back-end when online, through the offline queue when
 * not. The streams are cold, and one that has been started runs to its end even when nobody listens any more.
 */
@Injectable({ providedIn: 'root' })
export class StorageProvider {
  readonly #http = inject(HttpServiceProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #db = inject(IndexedDbProvider);
  readonly #copies = inject(LocalCopies);
  readonly #online = inject(OnlineSaves);
  readonly #tables = inject(TableSync);
  readonly #credits = inject(CreditQueue);
  readonly #store = inject(StoreLoader);
  readonly #log = inject(LogProvider);

  readonly #stored = new Subject<StoredSale>();
  /** Every sale that the back-end has stored, from the queue too. */
  readonly storedSales = merge(
    this.#stored,
    this.#tables.pushes.pipe(
      filter(({ controller }) => controller === 'Transactions'),
      mergeMap(({ queued, stored }) => pairOff(stored, queued, isSameSale)),
      map(([row, sent]): StoredSale => ({ row: row as Row<Transaction>, sent: sent as Row<Transaction> })),
    ),
  );

  /** The rows gathered so far by the running paged load. */
  readonly loadedInMemory = signal(0);

  /**
   * Delivers the saved or queued row, or null. Fails with the back-end's refusal, when the queue cannot be written, and
   * with `Overtaken`.
   */
  save<T = StoredRow>(controller: string, object: object, cloudOnly = false, urlSuffix = ''): Observable<T | null> {
    return defer(() => this.saveWithOutcome<T>(controller, object, { cloudOnly, urlSuffix })).pipe(map(replyOrRefusal));
  }

  /** As `save`, and tells how it ended. A queued row counts as answered; its `SyncStatus` is `Sync`. */
  async saveWithOutcome<T = StoredRow>(
    controller: string,
    object: object,
    options: SaveOptions = {},
  ): Promise<CallOutcome<T>> {
    this.#log.log('Object Before Save: ');
    this.#log.log(object);
    if (this.#connection.IsOnline) {
      const outcome = (await this.#online.save(controller, object, options)) as CallOutcome<T>;
      // The till may learn from this very save that it is offline. A sale needs a number first, which its `submit` sees to.
      const isQueued = !outcome.reply && !this.#connection.IsOnline && controller === 'Contacts';
      if (controller === 'Transactions' && outcome.kind === 'answered' && outcome.reply)
        this.#stored.next({ row: outcome.reply as object as Row<Transaction>, sent: object });
      if (!isQueued) return outcome;
    }
    // Nothing would ever push any other row, so it must not pass for saved.
    if (!this.#copies.canQueue(controller)) return NOT_REACHED;
    try {
      return { kind: 'answered', reply: (await this.#copies.queueNext(controller, object)) as T };
    } catch (error) {
      if (error instanceof Overtaken) return { kind: 'conflict', reply: null, current: null };
      throw error;
    }
  }

  saveOnline<T = StoredRow>(
    controller: string,
    object: object,
    cloudOnly = false,
    urlSuffix = '',
  ): Observable<T | null> {
    return defer(
      async () => replyOrRefusal(await this.#online.save(controller, object, { cloudOnly, urlSuffix })) as T | null,
    );
  }

  saveOfflineToSync<T = StoredRow>(controller: string, object: object): Observable<T> {
    return defer(() => this.#copies.write(controller, object, { isChange: true }) as Promise<T>);
  }

  updateLocalDb<T = StoredRow>(controller: string, object: object): Observable<T> {
    return defer(() => this.#copies.write(controller, object, { isChange: false }) as Promise<T>);
  }

  /** For a batch, whose one call stores many sales. */
  noteStored(sale: StoredSale): void {
    this.#stored.next(sale);
  }

  getById<T = StoredRow>(controller: string, id: string | number, query = ''): Observable<T | null | undefined> {
    return defer(async () => {
      if (!this.#connection.IsOnline) return this.#copies.read<T>(controller, String(id));
      const row = await firstValueFrom(this.#http.get<T & StoredRow>(`${controller}/${id}`, query));
      if (row && !refusalIn(row)) await this.#copies.writeThrough(controller, row);
      return row;
    });
  }

  getCollection<T = unknown>(controller: string, action = '', query = ''): Observable<T | null> {
    return this.#http.get<T>(action ? `${controller}/${action}` : controller, query);
  }

  /** As `getCollection`, for one that may be thousands of rows long. */
  getLongCollection<T = unknown>(controller: string, action: string, query: string): Observable<T | null> {
    return this.#http.getLongList<T>(action ? `${controller}/${action}` : controller, query);
  }

  /** When the back-end is not reached and the device has a copy, delivers the copy and switches `IsOnline` off. */
  getCompanyAndStore(): Observable<CompanyAndStore | null> {
    return defer(() => this.#store.load());
  }

  /** Offline nothing is deleted. */
  delete<T = unknown>(controller: string, id: string | number): Observable<T | null> {
    this.#log.log(`Object To Delete: ${id} with id of: ${id}`);
    return this.deleteOnline(controller, id);
  }

  deleteOnline<T = unknown>(controller: string, id: string | number): Observable<T | null> {
    if (!this.#connection.IsOnline) return of(null);
    this.#log.log('deleting online...');
    return this.#http.delete<T>(controller, id);
  }

  merge<T = unknown>(controller: string, destinationId: string, ids: readonly string[]): Observable<T | null> {
    this.#log.log(`Merging object with Id(s): ${ids.join()} into: ${destinationId}`);
    return this.#http.merge<T>(controller, destinationId, ids);
  }

  removeModified(controller: string, keep?: (row: StoredRow) => boolean): Promise<void> {
    return this.#db.removeModified(controller, keep);
  }

  getModified<T = StoredRow>(controller: string, storeId: string): Promise<T[]> {
    return this.#db.getModified<T>(controller, storeId);
  }

  getUnsynced<T = StoredRow>(controller: string): Promise<T[]> {
    return this.#db.getObjectsToSync<T>(controller);
  }

  /** Throws the table's queue away unsent. */
  removeSynced(controller: string): Observable<number> {
    this.#log.log(`Removing unsynced data from: ${controller}`);
    return defer(() => this.#db.removeSynced(controller));
  }

  /** The caller writes the rows, and only then stores the revision. */
  loadAllDB<T = StoredRow>(controller: string): Observable<RowCollection<T>> {
    this.#log.log('load all db recursively');
    return defer(() => this.#load<T>(controller, INITIAL_REVISION));
  }

  loadLatestDB<T = StoredRow>(controller: string): Observable<RowCollection<T>> {
    this.#log.log('getting latest db recursively');
    return defer(async () => this.#load<T>(controller, await this.#tables.storedRevision(controller)));
  }

  syncFromServer(controller: string): Observable<boolean> {
    return defer(() => this.#tables.refresh(controller));
  }

  syncTableFromClient<T = StoredRow>(controller: string): Observable<PushResult<T>> {
    return defer(() => this.#tables.push(controller) as Promise<PushResult<T>>);
  }

  /** Pushes the table's queue when one of these rows waits in it. False when one still does. */
  async sendQueued(controller: string, keys: readonly string[]): Promise<boolean> {
    const isSent = async () => !(await this.#copies.queuedAmong(controller, keys)).length;
    return (await isSent()) || this.#tables.push(controller).then(isSent);
  }

  /** The sales go even when the contacts could not: a bad contact must not hold them back. */
  syncAllFromClient(): Observable<{ controller: 'Transactions'; collection: PushResult<Row<Transaction>> }> {
    return defer(async () => {
      await this.#pushAndLog('Contacts');
      const collection = (await this.#pushAndLog('Transactions')) as PushResult<Row<Transaction>>;
      return { controller: 'Transactions' as const, collection };
    });
  }

  saveInStoreCredit<T extends CreditRow>(credit: T): Observable<Row<T>> {
    return defer(async () => replyOrRefusal(await this.#credits.save(credit)) as Row<T>);
  }

  syncInStoreCreditsFromClient(): Observable<CreditRow[]> {
    return defer(() => this.#credits.drain());
  }

  #load<T>(controller: string, revision: number): Promise<RowCollection<T>> {
    return this.#tables.load<T>(controller, revision, (count) => this.loadedInMemory.set(count));
  }

  async #pushAndLog(controller: string): Promise<PushResult> {
    const result = await this.#tables.push(controller);
    this.#log.log(`Table ${controller} ${result === false ? 'Could Not Update' : 'Updated'}`);
    return result;
  }
}

/** Callers show the back-end's `Error` value, so it is thrown as it came. */
function replyOrRefusal<T>(outcome: CallOutcome<T>): T | null {
  if (outcome.kind === 'refused' && refusalIn(outcome.reply)) throw outcome.error;
  if (outcome.kind === 'conflict' && !outcome.reply) throw new Overtaken();
  return outcome.reply;
}
