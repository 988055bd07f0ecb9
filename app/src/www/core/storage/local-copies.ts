import { inject, Injectable } from '@angular/core';
import type { Table } from 'dexie';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { keyOf } from '../databases/local-tables';
import { holdsQueue } from '../databases/schemas';
import { Overtaken } from '../http/call-outcome';
import { LogProvider } from '../log/log-provider';
import { Utilities } from '../utilities/utilities';
import { keepBackendRow, negated, overExisting } from './queue-rules';
import type { StoredRow } from './row';
import { isQueued, SyncStatus } from './sync-status';

/** The local table of this name holds the order-number counters, which a category's row would wipe out. */
const COUNTERS = 'Categories';

/** Writes single rows into their local tables without disturbing the offline queue. */
@Injectable({ providedIn: 'root' })
export class LocalCopies {
  readonly #db = inject(IndexedDbProvider);
  readonly #log = inject(LogProvider);

  canQueue(controller: string): boolean {
    const table = this.#copiesOf(controller);
    return !!table && holdsQueue(table);
  }

  async read<T>(controller: string, key: string): Promise<T | undefined> {
    return this.#copiesOf<T>(controller)?.get(key);
  }

  /**
   * Writes the object as it is at this moment, and answers with that copy. As a change, the copy of a row that is
   * already kept gets a negative revision, and so does the object.
   */
  async write(controller: string, object: StoredRow, { isChange }: { isChange: boolean }): Promise<StoredRow> {
    try {
      const copy = await this.#put(controller, this.#db.toStoredRow(controller, object), isChange);
      if (isChange && copy.Revision !== undefined) object.Revision = copy.Revision;
      return copy;
    } catch (error) {
      this.#log.handleError(error);
      throw error;
    }
  }

  /**
   * Queues the next version. A sale fails with `Overtaken` when another window has queued one that it does not follow:
   * the only record of that one's payments.
   */
  async queueNext(controller: string, object: StoredRow): Promise<StoredRow> {
    const table = this.#db.table(controller);
    return table.db.transaction('rw', table.db.tables, async () => {
      if (controller === 'Transactions') {
        const queued = await this.queuedVersion(controller, object);
        if (queued && queued.LastModified !== object.LastModified) throw new Overtaken();
        object.LastModified = new Date().toISOString();
      }
      object.SyncStatus = SyncStatus.Sync;
      return this.write(controller, object, { isChange: true });
    });
  }

  /** The back-end already has this row, so a failure here is reported and nothing more. */
  async writeThrough(controller: string, row: StoredRow, superseded?: StoredRow): Promise<void> {
    const table = this.#copiesOf(controller);
    if (!table) return;
    try {
      await keepBackendRow(table, this.#db.toStoredRow(controller, row), superseded);
      this.#log.log(`Updating revision for ${controller} to ${row.Revision}`);
      if (holdsQueue(table)) await this.#db.advanceRevision(controller, row.Revision, [row]);
    } catch (error) {
      this.#log.handleError(error);
    }
  }

  /** The change of the same row that waits in the queue, if there is one. */
  async queuedVersion(controller: string, row: StoredRow): Promise<StoredRow | undefined> {
    const table = this.#copiesOf(controller);
    return table && keyOf(table, row) ? (await this.queuedAmong(controller, [keyOf(table, row)])).at(0) : undefined;
  }

  async queuedAmong(controller: string, keys: readonly string[]): Promise<StoredRow[]> {
    const table = this.#copiesOf(controller);
    if (!table || !holdsQueue(table)) return [];
    const rows = await table.bulkGet([...keys]).catch(() => []);
    return rows.flatMap((row) => (row && isQueued(row) ? row : []));
  }

  #copiesOf<T = StoredRow>(controller: string): Table<T, string> | undefined {
    return controller === COUNTERS ? undefined : this.#db.findTable<T>(controller);
  }

  async #put(controller: string, copy: StoredRow, isChange: boolean): Promise<StoredRow> {
    const table = this.#db.table(controller);
    const keyName = Utilities.getKeyName(controller);
    const key = keyOf(table, copy);
    this.#log.log(`Key Name:${keyName}`);
    this.#log.log(`Key:${key}`);

    const wasKept = await table.db.transaction('rw', table.db.tables, async () => {
      const existing = await table.get(key);
      this.#log.log(existing ? 'Updating an offline object...' : 'Inserting an offline object...');
      if (existing && isChange) {
        const record = holdsQueue(table) ? await this.#db.getRevision(controller) : undefined;
        copy.Revision = negated(copy.Revision ?? (record ? record.Revision + 1 : 0));
      }
      await table.put(existing ? overExisting(table, existing, copy, isChange) : copy);
      return Boolean(existing);
    });
    const done = wasKept ? 'Successfully updated an offline object' : 'Successfully inserted a new offline object';
    this.#log.log(`${done} with revision: ${copy.Revision} and ${keyName}: ${key}`);
    return copy;
  }
}
