import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { CartOpener } from '../cart/cart-opener';
import { SavedTransactions } from './saved-transactions';
import type { UnitSelection } from './work-recorder';

/** Records that chosen units were handed back. */
@Injectable({ providedIn: 'root' })
export class UnitCollection {
  readonly #state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #actions = inject(ActionsProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #cart = inject(CartOpener);

  wouldComplete(transaction: Transaction, units: readonly UnitSelection[]): boolean {
    const trial = this.#saved.copyOf(transaction);
    this.#addCollections(trial, units);
    return trial.FullyCollected;
  }

  /** Null when nothing was saved: the save failed, or the pay page has taken over because money is owing. */
  async record(transaction: Transaction, units: readonly UnitSelection[], notes?: string): Promise<Transaction | null> {
    const wasCompleted = transaction.IsCompleted;
    this.#addCollections(transaction, units, notes);
    const mustPay = transaction.FullyCollected && transaction.TotalDue !== 0;
    if (mustPay && this.#cart.refuseWhileCardIsCharged()) return null;

    if (transaction.FullyCollected) {
      transaction.addStatus(TransactionStatusCode.COLLECTEDBYCUSTOMER);
      if (!mustPay) transaction.addPaidOrCompletedStatusUponFullPayment();
      this.#fire(TriggerAction.ALL_ITEMS_COLLECTION, transaction);
    }
    this.#fire(TriggerAction.ITEM_COLLECTION, transaction);

    if (mustPay) {
      await this.#cart.openToPay(transaction);
      return null;
    }
    const saved = await this.#saved.save(transaction, { cloudOnly: true });
    const collected = saved && this.#saved.copyOf(saved);
    if (collected?.IsCompleted && !wasCompleted) this.#fire(TriggerAction.TRANSACTION_COMPLETION, collected);
    return collected;
  }

  #fire(trigger: TriggerAction, transaction: Transaction): void {
    this.#actions.processAllRegisterTransactionActionsByTrigger(trigger, transaction);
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
