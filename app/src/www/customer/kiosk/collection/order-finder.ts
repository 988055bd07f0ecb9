import { inject, Injectable } from '@angular/core';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { countsAsOwed } from '@model/transaction/debts';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { firstValueFrom } from 'rxjs';

export const SEE_THE_STAFF = 'Please see our staff about this order.';

/** Such an order has nothing that a customer could pay or collect alone. */
export function needsStaff(order: Transaction): boolean {
  return !countsAsOwed(order) || order.isWithdrawn || order.TotalDue < 0;
}

@Injectable({ providedIn: 'root' })
export class OrderFinder {
  readonly #factory = inject(ModelFactory);
  readonly #history = inject(TransactionHistoryService);

  /** The orders with this number, the latest first. None when the call failed. */
  async find(number: string): Promise<Transaction[]> {
    const rows = await firstValueFrom(this.#history.getTransactionByTransactionNumber(number), { defaultValue: null });
    const found = fillAll(this.#factory.createTransaction, Array.isArray(rows) ? rows : []);
    // A return has the number of its order, of which a part may still hang here.
    const orders = found.filter((sale) => !sale.takesBack);
    return orders.sort((a, b) => b.TransactionDateTime.diff(a.TransactionDateTime));
  }

  /** Another order may have the same number, and its payment says nothing about this one. */
  async findAgain({ TransactionIds, TransactionId }: Transaction): Promise<Transaction | undefined> {
    const [firstNumber] = TransactionIds.split(',');
    return (await this.find(firstNumber)).find((order) => order.TransactionId === TransactionId);
  }
}
