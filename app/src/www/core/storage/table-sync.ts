import { inject, Injectable } from '@angular/core';
import type { Table } from 'dexie';
import { firstValueFrom, Subject } from 'rxjs';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { keyOf, rowsIn } from '../databases/local-tables';
import { INITIAL_REVISION } from '../databases/schemas';
import { updateMultiCall } from '../http/backend-call';
import { LoggedOutError } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { errorMessage } from '../utilities/error-message';
import { LateContacts } from './late-contacts';
import { withPushLock } from './push-lock';
import { settlePush } from './queue-rules';
import type { RowCollection, StoredRow } from './row';
import { SyncStatus } from './sync-status';

/** False: the queue was not pushed. True: it was empty. Otherwise the rows as the back-end stored them. */
export type PushResult<T = StoredRow> = boolean | T[];

/** The rows of one portion of a push, as they were queued and as the back-end has stored them. */
export interface Push {
  controller: string;
  queued: StoredRow[];
  /** Those of all portions: a return and its order, which tell of each other, can go apart. */
  sent: StoredRow[];
  stored: StoredRow[];
}

const PAGE_SIZE = 20_000;
/** A slow line takes one within seconds, and what has arrived need not be sent again when it dies. */
const PORTION_LENGTH = 50_000;

/** Moves whole tables: the back-end's changes down, the offline queue up. */
@Injectable({ providedIn: 'root' })
export class TableSync {
  readonly #http = inject(HttpServiceProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #db = inject(IndexedDbProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #lateContacts = inject(LateContacts);
  readonly #log = inject(LogProvider);
  /** The tables whose queue the back-end has refused since it last took it. */
  readonly #refused = new Set<Table>();

  /** Emits once for a queue that the back-end refuses, however often it is pushed. Its rows stay. */
  readonly refusals = new Subject<{ controller: string; reason: string }>();

  readonly pushes = new Subject<Push>();

  /** Puts the queued rows of a table on what others have stored meanwhile. One that is left out stays queued. */
  readonly rebasers = new Map<string, (queued: StoredRow[]) => Promise<StoredRow[]>>([
    ['Contacts', (queued) => this.#lateContacts.rebase(queued)],
  ]);

  async storedRevision(controller: string): Promise<number> {
    return (await this.#db.getRevision(controller))?.Revision ?? INITIAL_REVISION;
  }

  /** Every row above the revision. Fails when a page does: half a load must not pass for a whole one. */
  async load<T>(controller: string, revision: number, onProgress: (count: number) => void): Promise<RowCollection<T>> {
    let rows: T[] = [];
    for (;;) {
      const page = await this.#getAll<T>(controller, revision, `&pageSize=${PAGE_SIZE}&skip=${rows.length}`);
      if (!page) throw new Error(`${controller} could not be loaded`);
      const pageRows = page.Collection ?? [];
      rows = rows.concat(pageRows);
      if (pageRows.length) onProgress(rows.length);
      if (pageRows.length < PAGE_SIZE) return { Collection: rows, Revision: page.Revision ?? revision };
    }
  }

  /**
   * Whether the table is up to date. The revision is raised only once the rows are written, or a failed write would leave
   * them missing for good.
   */
  async refresh(controller: string): Promise<boolean> {
    this.#log.log('syncing from server...');
    if (!this.#connection.IsOnline) return false;
    try {
      const changes = await this.#getAll<StoredRow>(controller, await this.storedRevision(controller));
      if (changes?.Collection) await firstValueFrom(this.#db.bulkPutRecursive(controller, changes.Collection));
      if (changes?.Revision) await this.#db.updateRevision(controller, changes.Revision);
      return !!changes;
    } catch (error) {
      this.#log.handleError(error);
      return false;
    }
  }

  /** A second call waits for the running push, and then reads the queue anew. */
  async push(controller: string): Promise<PushResult> {
    const table = this.#db.findTable(controller);
    if (!table) return false;
    try {
      return await withPushLock(table, () => this.#pushQueue(controller, table));
    } catch (error) {
      this.#log.handleError(error);
      return false;
    }
  }

  async #pushQueue(controller: string, table: Table<StoredRow, string>): Promise<PushResult> {
    // The token follows the store, so a queue must not be sent once another store has been opened.
    const isStillOpen = () => this.#db.findTable(controller) === table;
    if (!this.#connection.IsOnline || !isStillOpen()) return false;
    this.#log.log(`Syncing data for table ${controller}`);
    const record = await this.#db.getRevision(controller);
    if (!record) return false;
    this.#log.log(`Current revision for ${controller} :${record.Revision}`);

    const queued = await rowsIn(table, SyncStatus.Sync).toArray();
    if (!queued.length) return true;
    const rows = (await this.rebasers.get(controller)?.(queued)) ?? queued;
    const stored: StoredRow[] = [];
    for (const portion of portionsOf(rows)) {
      if (!isStillOpen() || !(await this.#isOwnLogIn())) return false;
      const reply = await this.#upload(controller, table, record.Revision, portion);
      const taken = reply.Collection ?? [];
      this.#db.processCollection(controller, taken);
      const keys = portion.map((row) => keyOf(table, row));
      const settled = queued.filter((row) => keys.includes(keyOf(table, row)));
      await settlePush(table, settled, taken);
      this.pushes.next({ controller, queued: settled, sent: rows, stored: taken });
      stored.push(...taken);
      // Its failure is logged, and the rows are pushed all the same.
      if (isStillOpen()) await this.#db.advanceRevision(controller, reply.Revision, taken).catch(() => undefined);
    }
    this.#log.log(`Table ${controller}has been synchronized. ${stored.length}items updated`);
    return stored.map((row) => ({ ...row, SyncStatus: SyncStatus.Synchronized }));
  }

  async #upload(
    controller: string,
    table: Table,
    revision: number,
    rows: StoredRow[],
  ): Promise<Partial<RowCollection>> {
    this.#log.log('Objects to sync: ');
    this.#log.log(rows);
    const outcome = await firstValueFrom(
      this.#http.send<Partial<RowCollection>>(updateMultiCall(controller, revision, rows)),
    );
    if (outcome.kind === 'refused' && outcome.error !== LoggedOutError) {
      const reason = errorMessage(outcome.error);
      if (!this.#refused.has(table)) this.refusals.next({ controller, reason });
      this.#refused.add(table);
      throw new Error(reason);
    }
    const { reply } = outcome;
    if (!reply) throw new Error('Update-multi failed');
    this.#refused.delete(table);
    this.#log.log('UpdateMulti returned:');
    this.#log.log(reply);
    return reply;
  }

  /** With another window's log-in to another company, sales and customers would end up there, or come from there. */
  #isOwnLogIn(): Promise<boolean> {
    return this.#keys.isLoggedInTo(this.#db.companyDB.name, 'CompanyId');
  }

  async #getAll<T>(controller: string, revision: number, page = ''): Promise<Partial<RowCollection<T>> | null> {
    if (!(await this.#isOwnLogIn())) return null;
    const path = `${controller}/GetAll?revision=${revision}${page}`;
    // All else waits for the latest changes, which are few. A whole table may well be on its way for long.
    const isRepeatable = revision > INITIAL_REVISION;
    const outcome = await firstValueFrom(
      this.#http.send<Partial<RowCollection<T>>>({
        method: 'GET',
        path,
        isLong: true,
        isRepeatable,
        reportFailure: false,
      }),
    );
    return outcome.kind === 'answered' ? (outcome.reply ?? {}) : null;
  }
}

function portionsOf(rows: StoredRow[]): StoredRow[][] {
  let length = 0;
  const portionOf = (row: StoredRow) => Math.floor((length += JSON.stringify(row).length) / PORTION_LENGTH);
  return [...Map.groupBy(rows, portionOf).values()];
}
