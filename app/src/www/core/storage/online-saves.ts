import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { keyOf } from '../databases/local-tables';
import { type CallOutcome, NOT_REACHED, Overtaken } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { Utilities } from '../utilities/utilities';
import { LocalCopies } from './local-copies';
import { withPushLock } from './push-lock';
import type { StoredRow } from './row';
import { isQueued, SyncStatus } from './sync-status';
import { TableSync } from './table-sync';

export interface SaveOptions {
  /** Keeps no local copy of the reply. Whoever saves like this tells the user of a failure. */
  cloudOnly?: boolean;
  urlSuffix?: string;
}

interface Save extends Required<SaveOptions> {
  controller: string;
  row: StoredRow;
  /** The queued change that this save carries to the back-end in the push's place. */
  superseded?: StoredRow;
}

/** How often in a row a sale may meet a newer version. More are no coincidence. */
const MOST_CATCH_UPS = 5;
const CONFLICT =
  'Out of sync or updated on another machine. Cannot complete the process. Object updated automatically.';

/** Posts a new row or puts a stored one, and copies the reply into the local table. */
@Injectable({ providedIn: 'root' })
export class OnlineSaves {
  readonly #http = inject(HttpServiceProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #db = inject(IndexedDbProvider);
  readonly #copies = inject(LocalCopies);
  readonly #tables = inject(TableSync);
  readonly #log = inject(LogProvider);
  /** How many saves in a row have met a newer version, by path. */
  readonly #conflicts = new Map<string, number>();

  async save(
    controller: string,
    object: StoredRow,
    { cloudOnly = false, urlSuffix = '' }: SaveOptions,
  ): Promise<CallOutcome<StoredRow>> {
    this.#log.log('saving online...');
    if (!this.#connection.IsOnline) {
      this.#log.log('connection offline.');
      return NOT_REACHED;
    }
    const row = Utilities.getObjectCopy(object);
    this.#log.log(`obj.Revision: ${row.Revision}`);
    this.#log.log(`cloudOnly: ${cloudOnly}`);
    const save = { controller, row, cloudOnly, urlSuffix };
    const queued = await this.#copies.queuedVersion(controller, row);
    if (!queued) return this.#send(save);

    if ((row.Id && !isQueued(row)) || queued.LastModified !== row.LastModified) {
      // Made without the queued change, which would undo it later. Once that is stored, this one is a conflict.
      await this.#tables.push(controller);
      return (await this.#copies.queuedVersion(controller, row)) ? NOT_REACHED : this.#send(save);
    }

    if (!row.Id) return this.#replaceQueued(controller, row);

    // A push of the older, queued version must not overtake this save.
    return withPushLock(this.#db.table(controller), async () =>
      this.#send({ ...save, superseded: await this.#copies.queuedVersion(controller, row) }),
    );
  }

  /**
   * The queued version may have reached the back-end with its reply lost. A post would then be taken for a repeat and
   * change nothing, so the new version follows it through the queue.
   */
  async #replaceQueued(controller: string, row: StoredRow): Promise<CallOutcome<StoredRow>> {
    const table = this.#db.table(controller);
    const queued = await this.#copies.queueNext(controller, row);
    await this.#tables.push(controller);
    return { kind: 'answered', reply: (await table.get(keyOf(table, row)).catch(() => undefined)) ?? queued };
  }

  #send(save: Save): Promise<CallOutcome<StoredRow>> {
    const isNew = !save.row.Id || (!save.row.Revision && !save.cloudOnly);
    return isNew ? this.#create(save) : this.#update(save);
  }

  async #create({ controller, row, cloudOnly, urlSuffix, superseded }: Save): Promise<CallOutcome<StoredRow>> {
    this.#log.log('saving a new object...');
    const outcome = await firstValueFrom(
      this.#http.send<StoredRow>({
        method: 'POST',
        path: controller + urlSuffix,
        body: row,
        reportFailure: !cloudOnly,
        isRepeatable: true,
        untilOffline: this.#copies.canQueue(controller),
      }),
    );
    const saved = outcome.kind === 'answered' ? outcome.reply : null;
    // A sale that was not stored keeps its edit copy, so that the cart outlives a reload.
    if (row.SyncStatus === SyncStatus.Modified && (saved || controller !== 'Transactions'))
      await this.#dropEditCopies(controller, row);

    this.#log.log('Object after save: ');
    this.#log.log(outcome.reply);
    if (!outcome.reply) this.#log.log('result is null... Returning null for observer.next');
    if (!saved || typeof saved !== 'object') return outcome;

    saved.SyncStatus = SyncStatus.Synchronized;
    if (!cloudOnly) await this.#copies.writeThrough(controller, saved, superseded);
    this.#log.log(cloudOnly ? 'saved cloud only' : 'saved');
    return outcome;
  }

  async #update({ controller, row, cloudOnly, urlSuffix, superseded }: Save): Promise<CallOutcome<StoredRow>> {
    this.#log.log('saving an existing object...');
    const path = `${controller}/${row.Id}${urlSuffix}`;
    const untilOffline = this.#copies.canQueue(controller);
    const call = { method: 'PUT', path, body: row, reportFailure: !cloudOnly, isRepeatable: true } as const;
    let outcome = await firstValueFrom(this.#http.send<StoredRow>({ ...call, untilOffline }));
    if (!outcome.reply) this.#log.log('Error updating the transaction. Result is null.');
    if (outcome.kind !== 'conflict') {
      this.#conflicts.delete(path);
    } else {
      if (controller === 'Transactions') return this.#overtaken(path);
      this.#http.tellFailure(CONFLICT);
      outcome = { ...outcome, reply: outcome.current };
    }
    if (outcome.kind === 'refused' || !outcome.reply) return outcome;

    if (cloudOnly) {
      this.#log.log('Put res: ');
      this.#log.log(outcome.reply);
    } else {
      await this.#copies.writeThrough(controller, outcome.reply, outcome.kind === 'answered' ? superseded : undefined);
    }
    return outcome;
  }

  /** Nothing takes the place of a sale in hand: whoever saves it catches up and saves again, but not for ever. */
  #overtaken(path: string): CallOutcome<StoredRow> {
    const conflicts = (this.#conflicts.get(path) ?? 0) + 1;
    this.#conflicts.set(path, conflicts);
    if (conflicts <= MOST_CATCH_UPS) return { kind: 'conflict', reply: null, current: null };
    this.#conflicts.delete(path);
    const { message: Error } = new Overtaken();
    return { kind: 'refused', reply: { Error } as StoredRow, error: Error };
  }

  /** Another sale's copy may be the only record of a card charge, which the sale's own clean-up can tell. */
  async #dropEditCopies(controller: string, saved: StoredRow): Promise<void> {
    const table = this.#db.findTable(controller);
    if (!table) return;
    const isOtherSale = (row: StoredRow) => controller === 'Transactions' && keyOf(table, row) !== keyOf(table, saved);
    await this.#db.removeModified(controller, isOtherSale).catch((error: unknown) => this.#log.handleError(error));
  }
}
