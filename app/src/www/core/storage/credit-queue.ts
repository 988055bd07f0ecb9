/*
 * Posts in-store credits and keeps a local row of each until an answer allows its removal. A save
 * made online writes the row, posts it and deletes it on a reply; one made offline only writes it,
 * and a later drain posts what is left. Both post under the push lock taken on the same table.
 */
import { inject, Injectable } from '@angular/core';
import type { ConfigType } from 'dayjs';
import type { Table } from 'dexie';
import { firstValueFrom } from 'rxjs';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { rowsIn } from '../databases/local-tables';
import { type CallOutcome, refusalIn } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { dayjs } from '../utilities/dates';
import { EmptyGuid, newGuid } from '../utilities/guid';
import { Utilities } from '../utilities/utilities';
import { withPushLock } from './push-lock';
import type { StoredRow } from './row';
import { SyncStatus } from './sync-status';

export interface CreditRow extends StoredRow {
  InStoreCreditId?: string;
  ContactId?: string;
  Amount?: number;
  DateTimeAdded?: ConfigType;
  /** The user has been told that the back-end refuses this row. */
  RejectionReported?: boolean;
}

const CONTROLLER = 'InStoreCredits';

/** In-store credits are money, so one that cannot be posted is kept. Its GUID lets the back-end know a repeat. */
@Injectable({ providedIn: 'root' })
export class CreditQueue {
  readonly #http = inject(HttpServiceProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #db = inject(IndexedDbProvider);
  readonly #log = inject(LogProvider);

  /** Answered with the back-end's row or the queued one, unless the back-end refuses it. */
  async save(credit: CreditRow): Promise<CallOutcome<CreditRow>> {
    // Set on the caller's own object, so the row on the device and each repeated post carry the
    // same id.
    if (!credit.InStoreCreditId || credit.InStoreCreditId === EmptyGuid) credit.InStoreCreditId = newGuid();
    credit.DateTimeAdded ??= dayjs();
    if (!this.#connection.IsOnline) {
      return this.#queue(credit, `Offline - queueing in-store credit ${credit.InStoreCreditId}`);
    }
    const table = this.#db.table<CreditRow>(CONTROLLER);
    return withPushLock(table, () => this.#postKept(table, credit));
  }

  /** The row waits on the device from the start, because the window may close before an answer comes. */
  async #postKept(table: Table<CreditRow, string>, credit: CreditRow): Promise<CallOutcome<CreditRow>> {
    const report = (error: unknown) => this.#log.handleError(error);
    // A failed write is only logged, and the post goes ahead. The spread leaves the caller's
    // object without the queue status.
    await this.#db.insertIntoOrUpdateDB(CONTROLLER, { ...credit, SyncStatus: SyncStatus.Sync }).catch(report);
    const outcome = await this.#post(credit, { retryOnFailure: true });
    // A refusal is a reply too: it goes back to the caller and the row is removed. Only silence
    // leads to the queue.
    if (!outcome.reply)
      return this.#queue(credit, `In-store credit POST returned nothing - queueing ${credit.InStoreCreditId}`);
    await table.delete(String(credit.InStoreCreditId)).catch(report);
    return outcome;
  }

  /** Posts the queue, oldest first, and answers with the rows that were refused for the first time. */
  async drain(): Promise<CreditRow[]> {
    // An empty list means that there is nothing new to report, not that the queue is empty.
    if (!this.#connection.IsOnline || !this.#db.isStoreDbOpen) return [];
    const table = this.#db.table<CreditRow>(CONTROLLER);
    try {
      return await withPushLock(table, () => this.#postQueue(table));
    } catch (error) {
      this.#log.handleError(error);
      return [];
    }
  }

  async #queue(credit: CreditRow, reason: string): Promise<CallOutcome<CreditRow>> {
    this.#log.log(reason);
    credit.SyncStatus = SyncStatus.Sync;
    try {
      await this.#db.insertIntoOrUpdateDB(CONTROLLER, credit);
      return { kind: 'answered', reply: credit };
    } catch (error) {
      // Thrown on, because an answered outcome would tell the caller that the credit is kept.
      this.#log.handleError(error);
      throw error;
    }
  }

  async #postQueue(table: Table<CreditRow, string>): Promise<CreditRow[]> {
    const queued = await rowsIn(table, SyncStatus.Sync).toArray();
    if (queued.length) this.#log.log(`In-store credits to sync: ${queued.length}`);
    const report = (error: unknown) => this.#log.handleError(error);
    const newlyRefused: CreditRow[] = [];

    // The difference is in milliseconds: 10:00 against 10:05 gives -300000, so the earlier credit
    // goes first.
    for (const credit of queued.sort((a, b) => dayjs(a.DateTimeAdded).diff(b.DateTimeAdded))) {
      const id = String(credit.InStoreCreditId);
      // No retry is needed here, since a row without a reply stays queued for the next drain.
      const { reply } = await this.#post(credit, { retryOnFailure: false });
      if (!reply) {
        this.#log.log(`In-store credit ${id} kept in the queue`);
      } else if (!refusalIn(reply)) {
        await table.delete(id).catch(report);
      } else {
        report(new Error(`In-store credit ${id} refused: ${Utilities.stringify(refusalIn(reply))}`));
        // A refused row keeps its queue status and is posted again by later drains. The flag stops
        // it from being returned twice, though each refusal is logged.
        if (credit.RejectionReported) continue;
        credit.RejectionReported = true;
        newlyRefused.push(credit);
        // The flag must reach the table, as the next drain reads its rows from there.
        await table.put(credit).catch(report);
      }
    }
    return newlyRefused;
  }

  #post(body: CreditRow, flags: { retryOnFailure: boolean }): Promise<CallOutcome<CreditRow>> {
    return firstValueFrom(this.#http.send<CreditRow>({ method: 'POST', path: CONTROLLER, body, ...flags }));
  }
}
