/*
 * Records chosen units as collected on a copy of the transaction, then either saves that copy or
 * hands it to the pay page. Both the question whether money stands in the way and the collection
 * itself build the copy in `#withCollected`, so they judge by the same result. The caller's
 * transaction serves only as the source.
 */
import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { defer, type Observable } from 'rxjs';
import { CartOpener } from '../cart/cart-opener';
import { SavedTransactions } from './saved-transactions';
import type { UnitSelection } from './work-recorder';

/** The collection of chosen units, for the transaction dialog and for the lists. It does not reload first. */
@Injectable({ providedIn: 'root' })
export class UnitCollection {
  readonly #state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #saved = inject(SavedTransactions);
  readonly #actions = inject(ActionsProvider);
  readonly #cart = inject(CartOpener);

  /** When they do, the units go through the settlement instead of `markItemsCollected`. */
  unitsCompleteCollectionWithMoneyOwing(transaction: Transaction, units: readonly UnitSelection[]): boolean {
    // The amount due is tested first, so a trial copy is made only when something is owing. The
    // copy is dropped after the answer and nothing is saved.
    return transaction.TotalDue !== 0 && this.#withCollected(transaction, units).FullyCollected;
  }

  toUnitsToCollect(units: readonly UnitSelection[]): { transactionDetailId: string; unitIds: number[] }[] {
    const byLine = new Map<string, number[]>();
    // Groups by line in the order the lines first appear: units 1 of line A, 4 of line B and 2 of
    // line A give A with [1, 2] and B with [4].
    for (const { Id = '', Key } of units) byLine.set(Id, [...(byLine.get(Id) ?? []), Number(Key)]);
    return [...byLine].map(([transactionDetailId, unitIds]) => ({ transactionDetailId, unitIds }));
  }

  /** Emits the saved transaction; null when the save failed or the pay page took over. The given one stays as it is. */
  markItemsCollected(
    transaction: Transaction,
    notes: string,
    units: readonly UnitSelection[],
  ): Observable<Transaction | null> {
    // Nothing runs until somebody subscribes, and a second subscription would collect again.
    return defer(async () => {
      const sale = this.#withCollected(transaction, units, notes);
      const mustPay = sale.FullyCollected && sale.TotalDue !== 0;
      // The refusal has to come before the triggers below, or actions would run for a collection
      // that is then given up.
      if (mustPay && this.#cart.refuseWhileCardIsCharged()) return null;
      if (sale.FullyCollected) {
        sale.addStatus(TransactionStatusCode.COLLECTEDBYCUSTOMER);
        if (!mustPay) sale.addPaidOrCompletedStatusUponFullPayment();
        // Collecting the last units fires both triggers, this one first. A partial collection
        // fires only the one for items.
        this.#actions.processAllRegisterTransactionActionsByTrigger(TriggerAction.ALL_ITEMS_COLLECTION, sale);
      }
      this.#actions.processAllRegisterTransactionActionsByTrigger(TriggerAction.ITEM_COLLECTION, sale);

      // No save is made here on this path. The sale goes to the pay page with its collections
      // already on it.
      if (mustPay) return this.#cart.openToPay(sale).then(() => null);
      const saved = await this.#saved.save(sale, { cloudOnly: true });
      return saved && this.#saved.copyOf(saved);
    });
  }

  #withCollected(transaction: Transaction, units: readonly UnitSelection[], Notes = ''): Transaction {
    const sale = this.#saved.copyOf(transaction);
    const UserId = this.#state.currentStoreUser?.UserId;
    for (const { Id, Key } of units) {
      const line = sale.TransactionDetails.find(({ TransactionDetailId }) => TransactionDetailId === Id);
      // A unit that already has a collection is passed over, so choosing it again neither doubles
      // it nor changes its first user and notes. A unit whose line is not on the sale is ignored.
      if (!line || line.Collections.some((collection) => collection.Id === Number(Key))) continue;
      line.Collections.push(Object.assign(this.#factory.createCollection(), { Id: Number(Key), UserId, Notes }));
    }
    // The totals are brought up to date once all units are on, because callers read
    // `FullyCollected` straight from the returned sale.
    sale.refreshTotalCollected();
    return sale;
  }
}
