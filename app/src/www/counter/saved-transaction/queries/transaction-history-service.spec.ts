import { TestBed } from '@angular/core/testing';
import { openShop } from '@model/transaction/testing/shop';
import type { SavedTransaction } from '@model/transaction/transaction';
import { of, Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { TransactionHistoryService } from './transaction-history-service';

const rows = (...ids: number[]) => ids.map((Id) => ({ Id }) as SavedTransaction);

it('shows the reply of the latest query only, without rows that have no id, and keeps it when one fails', async () => {
  openShop();
  const history = TestBed.inject(TransactionHistoryService);
  const slow = new Subject<SavedTransaction[]>();

  const older = history.show(slow);
  await history.show(of(rows(2, 0, 3)));
  slow.next(rows(1));
  expect(await older).toBe(false);
  await history.show(of(null));

  expect(history.Transactions().map(({ Id }) => Id)).toEqual([2, 3]);
  expect([history.isLoading(), history.hasFailed()]).toEqual([false, true]);
});
