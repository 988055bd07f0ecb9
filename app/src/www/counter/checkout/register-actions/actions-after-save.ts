import { inject, Injectable } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { SETTLEMENT_TRIGGERS } from './offered-actions';

/** Runs automated actions for a sale that was just saved. Nobody waits for them. */
@Injectable({ providedIn: 'root' })
export class ActionsAfterSave {
  readonly #provider = inject(ActionsProvider);
  readonly #saved = inject(SavedTransactions);

  start(sale: Transaction, actionIds: readonly string[]): void {
    if (!actionIds.length) return;
    this.#provider.processTransactionActions(sale, [...actionIds], SETTLEMENT_TRIGGERS, {
      markStored: (mark) => this.#mark(sale, mark),
    });
  }

  /** Another till may have changed the order since. */
  async #mark(sale: Transaction, mark: (order: Transaction) => void): Promise<boolean> {
    const working = await this.#saved.latestKnown(sale);
    if (!working) return false;
    if (working.IsVoided) return true;
    mark(working);
    const saved = await this.#saved.submit(working);
    if (saved) this.#saved.refill(sale, saved);
    return !!saved;
  }
}
