import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { CartOpener } from '../cart/cart-opener';
import { EventActions, FIRES } from './event-actions';
import { SavedTransactions } from './saved-transactions';
import type { UnitSelection } from './work-recorder';

/** Records that chosen units were handed back. The caller runs the register's actions, on what it shows. */
@Injectable({ providedIn: 'root' })
export class UnitCollection {
  readonly #state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #actions = inject(EventActions);
  readonly #saved = inject(SavedTransactions);
  readonly #cart = inject(CartOpener);

  wouldComplete(transaction: Transaction, units: readonly UnitSelection[]): boolean {
    const trial = this.#saved.copyOf(transaction);
    this.#addCollections(trial, units);
    return trial.hasNoUnitLeft;
  }

  /** Null when nothing was saved: the save failed, or the pay page has taken over because money is owing. */
  async record(transaction: Transaction, units: readonly UnitSelection[], notes?: string): Promise<Transaction | null> {
    this.#addCollections(transaction, units, notes);
    const mustPay = transaction.hasNoUnitLeft && transaction.TotalDue !== 0;
    if (mustPay && this.#cart.refuseWhileCardIsCharged()) return null;

    // With no unit left to take, this only adds the statuses.
    if (transaction.hasNoUnitLeft) transaction.markCollected(notes);
    if (mustPay) {
      void this.#actions.fire(transaction, FIRES.handedOver(transaction));
      await this.#cart.openToPay(transaction);
      return null;
    }
    const saved = await this.#saved.save(transaction, { cloudOnly: true });
    return saved && this.#saved.copyOf(saved);
  }

  #addCollections(transaction: Transaction, units: readonly UnitSelection[], Notes?: string): void {
    const UserId = this.#state.currentStoreUser?.UserId;
    for (const { Id, Key } of units) {
      const unit = Number(Key);
      const line = transaction.TransactionDetails.find(({ TransactionDetailId }) => TransactionDetailId === Id);
      if (!line || line.Collections.some((collection) => collection.Id === unit)) continue;
      line.Collections.push(Object.assign(this.#factory.createCollection(), { Id: unit, UserId, Notes }));
    }
    transaction.refreshTotalCollected();
  }
}
