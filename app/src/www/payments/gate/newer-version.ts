import { inject, Injectable } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { isQueued, SyncStatus } from '@core/storage/sync-status';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { carryPayments } from './carry-payments';
import { MoneyAdvice } from './money-advice';
import { isUnsavedCharge } from './payment-verdict';
import { StoredVersions } from './stored-versions';

/**
 * What became of a transaction since it was loaded. The cashier has been told whatever concerns them.
 * - `current`: nothing, or the back-end cannot be asked.
 * - `unsent`: another version of it is stuck in this device's queue, or an earlier save may have arrived, so nothing is known.
 * - `changed`: it is now the newer version with this till's payments; other unsaved work has to be done again.
 * - `followed`: others have only paid for it or worked on it, and its own edits now stand on that.
 * - `arrived`: an earlier save did store this till's payments.
 * - `voided`: it is now the voided version, with the card charges of this till, which must be recorded.
 * - `over`: it was deleted, or voided with no such charge, and must not be saved.
 */
export type Standing = 'current' | 'unsent' | 'changed' | 'followed' | 'arrived' | 'voided' | 'over';

/**
 * Brings a stored transaction up to date before a payment is taken, and again before it is saved: a save that meets a
 * newer version can only be cancelled, and a charged card forbids that.
 */
@Injectable({ providedIn: 'root' })
export class NewerVersion {
  readonly #advice = inject(MoneyAdvice);
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #log = inject(LogProvider);
  readonly #versions = inject(StoredVersions);
  readonly #arrived = new WeakSet<Transaction>();

  /** Whether payments of this very object were found stored, by a save that had seemed to fail. */
  hadArrived(sale: Transaction): boolean {
    return this.#arrived.has(sale);
  }

  /** @param options `isEditable`: the cashier may have changed more than the payments */
  async catchUp(sale: Transaction, { isEditable = false } = {}): Promise<Standing> {
    // A new sale may have been stored by a save that got no answer.
    const isKnown = sale.Id || sale.wasSent || !this.#connection.IsOnline;
    return isKnown ? (await this.catchUpAll([sale], { isEditable }))[0] : 'current';
  }

  async catchUpAll(sales: readonly Transaction[], { isEditable = false } = {}): Promise<Standing[]> {
    const isOnline = this.#connection.IsOnline;
    const ids = sales.map(({ TransactionId }) => TransactionId);
    const isUnheard = sales.some(({ Id, wasSent }) => !Id && wasSent);
    const read = () => (isUnheard ? this.#readUnheard(ids) : this.read(sales));
    const rows = await this.#busy.during(isOnline ? read() : this.#versions.queued(ids));
    if (!Array.isArray(rows)) return sales.map(() => rows);

    const byId = new Map(rows.map((row) => [row.TransactionId, row]));
    const standings: Standing[] = [];
    for (const sale of sales) {
      const row = byId.get(sale.TransactionId);
      if (row) standings.push(this.#follow(sale, row, isEditable));
      else standings.push(isOnline && sale.Id ? await this.#drop(sale) : 'current');
    }
    return standings;
  }

  /** The stored rows of those that still exist, or the standing of all when there are none to go by. */
  async read(sales: readonly { TransactionId: string }[]): Promise<SavedTransaction[] | 'current' | 'unsent'> {
    if (!this.#connection.IsOnline) return 'current';
    const ids = sales.map(({ TransactionId }) => TransactionId);
    if (!(await this.#versions.sendQueued(ids))) return 'unsent';
    return (await this.#versions.glance(ids)) ?? 'current';
  }

  /** As others may have changed it since, it must not be posted again unseen. Offline it is queued, and the push looks. */
  async #readUnheard(ids: readonly string[]): Promise<SavedTransaction[] | 'current' | 'unsent'> {
    if (!(await this.#versions.sendQueued(ids))) return 'unsent';
    const rows = await this.#versions.glance(ids, { untilOffline: true, reportFailure: false });
    return rows ?? (this.#connection.IsOnline ? this.#versions.tellUnsent() : 'current');
  }

  #follow(sale: Transaction, row: SavedTransaction, isEditable: boolean): Standing {
    const isQueuedElsewhere = isQueued(row) && row.LastModified !== sale.LastModified;
    if (!isQueuedElsewhere && (row.Revision ?? 0) <= Math.abs(sale.Revision ?? 0)) return 'current';
    const [dueBefore, hadPayments] = [sale.TotalDue, sale.unsavedPayments.length > 0];
    const newer = sale.remade(row);
    if (isEditable && sale.follow(newer)) {
      if (hadPayments && !sale.unsavedPayments.length) this.#arrived.add(sale);
      this.#advice.changed(sale, { dueBefore, isEditable: false });
      sale.keepLocally();
      return 'followed';
    }
    carryPayments(sale, newer, { withStatuses: isEditable });

    const taken = sale.unsavedPayments;
    if (hadPayments && !taken.length) {
      this.#arrived.add(sale);
      this.#advice.changed(sale, { dueBefore, isEditable: false });
      return 'arrived';
    }
    if (sale.IsVoided) {
      for (const payment of taken.filter((own) => !isUnsavedCharge(own))) sale.removePayment(payment);
      sale.refreshCalculations();
      this.#advice.voided(sale, taken);
    } else {
      this.#advice.changed(sale, { dueBefore, isEditable });
    }
    if (sale.SyncStatus === SyncStatus.Modified) sale.keepLocally();
    if (!sale.IsVoided) return 'changed';
    return sale.unsavedPayments.length ? 'voided' : 'over';
  }

  async #drop(sale: Transaction): Promise<Standing> {
    await this.#advice.deleted(sale);
    await sale.removeModifiedFromIdb().catch((error: unknown) => this.#log.handleError(error));
    return 'over';
  }
}
