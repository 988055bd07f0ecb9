/*
 * Checks which of two orders with the same number OrderFinder puts first: the original sale or its
 * later return. The history service is replaced by a spy that answers with both, so the ranking
 * itself is under test.
 */
import { TestBed } from '@angular/core/testing';
import { line, openShop } from '@model/transaction/testing/shop';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { OrderFinder } from './order-finder';

const WORK = { ProgressTracking: true, CollectionTracking: true };

// An untracked return ranks at -1, below even a collected order at 0. Tracked work taken in
// exchange lifts the return out of that rank, so it comes before the collected order.
it.each([
  ['the order, of which something untracked was refunded', {}, [], 'order'],
  ['the order, of which something untracked was swapped', {}, [line(9)], 'order'],
  ['the order also once it was collected', { Status: Status.COLLECTEDBYCUSTOMER }, [line(9)], 'order'],
  ['work that was taken in exchange', { Status: Status.COLLECTEDBYCUSTOMER }, [line(9, {}, WORK)], 'return'],
])('a customer who asks for their number is shown %s', async (_, status, taken, expected) => {
  const shop = openShop();
  const [order, refund] = [
    shop.sale([line(6, {}, WORK), line(12)], { TransactionStatuses: [status], TransactionId: 'order' }),
    shop.sale([line(12, { Quantity: -1 }), ...taken], {
      TransactionStatuses: [{ Status: Status.RETURNED }],
      TransactionId: 'return',
    }),
  ];
  // Makes the return the later one. By date alone it would come first, so the first three rows
  // pass only through the ranking.
  order.TransactionDateTime = order.TransactionDateTime.subtract(1, 'day');
  vi.spyOn(TestBed.inject(TransactionHistoryService), 'getTransactionByTransactionNumber').mockReturnValue(
    of([order, refund] as never),
  );
  const [first] = await TestBed.inject(OrderFinder).find('1');
  expect(first.TransactionId).toBe(expected);
});
