import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { countsAsOwed } from '@model/transaction/debts';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { firstValueFrom } from 'rxjs';

export const SEE_THE_STAFF = 'Please see our staff about this order.';

@Injectable({ providedIn: 'root' })
export class OrderFinder {
  readonly #factory = inject(ModelFactory);
  readonly #history = inject(TransactionHistoryService);
  readonly #state = inject(StateProvider);

  /**
   * Such an order has nothing that a customer could pay or collect alone. What is ready may still be where it was worked on, or
   * nobody has said yet what it costs.
   */
  needsStaff(order: Transaction): boolean {
    const isElsewhere = (order.OutsourcedStoreId || order.StoreId) !== this.#state.Store?.StoreId;
    const isReady = order.IsDone && !order.IsCollectedByCustomer;
    const mustWait = isReady && (isElsewhere || !hasPrice(order));
    return !countsAsOwed(order) || order.isWithdrawn || order.TotalDue < 0 || mustWait;
  }

  /** The orders with this number: first what can be collected, then the latest. None when the call failed. */
  async find(number: string): Promise<Transaction[]> {
    const rows = await firstValueFrom(this.#history.getTransactionByTransactionNumber(number), { defaultValue: null });
    const orders = fillAll(this.#factory.createTransaction, Array.isArray(rows) ? rows : []);
    return orders.sort((a, b) => readiness(b) - readiness(a) || b.TransactionDateTime.diff(a.TransactionDateTime));
  }

  /** Another order may have the same number, and its payment says nothing about this one. */
  async findAgain({ TransactionIds, TransactionId }: Transaction): Promise<Transaction | undefined> {
    const [firstNumber] = TransactionIds.split(',');
    return (await this.find(firstNumber)).find((order) => order.TransactionId === TransactionId);
  }
}

/** The total does not tell: an even exchange and a full discount come to nothing too. */
function hasPrice({ TransactionDetails }: Transaction): boolean {
  return TransactionDetails.some(({ OriginalPrice, Price }) => OriginalPrice || Price);
}

/** A return or an exchange has the number of its order, of which a part may still hang here. */
function readiness({ IsCollectedByCustomer, IsDone, isRefund, work }: Transaction): number {
  if (isRefund && work === 'untracked') return -1;
  if (IsCollectedByCustomer) return 0;
  return IsDone ? 2 : 1;
}
