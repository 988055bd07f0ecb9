/*
 * Checks that only the newest query may change the history list, and that a number with two
 * readings is looked up under both.
 */
import { TestBed } from '@angular/core/testing';
import { StorageProvider } from '@core/storage/storage-provider';
import { openShop } from '@model/transaction/testing/shop';
import type { SavedTransaction } from '@model/transaction/transaction';
import { firstValueFrom, of, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { TransactionHistoryService } from './transaction-history-service';

const rows = (...ids: number[]) => ids.map((Id) => ({ Id }) as SavedTransaction);

it('shows the reply of the latest query only, without rows that have no id, and keeps it when one fails', async () => {
  openShop();
  const history = TestBed.inject(TransactionHistoryService);
  const slow = new Subject<SavedTransaction[]>();

  // Not awaited, because the subject has emitted nothing yet: the query must still be pending when
  // the next one replaces it.
  const older = history.show(slow);
  await history.show(of(rows(2, 0, 3)));
  slow.next(rows(1));
  expect(await older).toBe(false);
  // A null reply stands for a failed call. It turns `hasFailed` on but leaves rows 2 and 3 in
  // place.
  await history.show(of(null));

  expect(history.Transactions().map(({ Id }) => Id)).toEqual([2, 3]);
  expect([history.isLoading(), history.hasFailed()]).toEqual([false, true]);
});

it('finds both orders that look alike because a prefix is of digits', async () => {
  const { store } = openShop();
  // "W12" can now be order 2 of this category or order 12 without one. "W23" and "WA12" have one
  // reading each, so they are looked up once.
  store.Categories[1].Prefix = '1';
  const numberIn = (query?: string) => Number(new URLSearchParams(query).get('transactionNumber'));
  // Each lookup answers with a row whose id is the number asked for, so the ids found show which
  // lookups were made.
  const calls = vi
    .spyOn(TestBed.inject(StorageProvider), 'getLongCollection')
    .mockImplementation((...[, , query]: string[]) => of(rows(numberIn(query))));

  const history = TestBed.inject(TransactionHistoryService);
  const find = async (text: string) =>
    (await firstValueFrom(history.getTransactionByTransactionNumber(text)))?.map(({ Id }) => Id);
  expect([await find('W12'), await find('W23'), await find('WA12')]).toEqual([[2, 12], [23], [12]]);
  // Both readings now lead to the same row, which must be listed once.
  calls.mockReturnValue(of(rows(7)));
  expect(await find('W12')).toEqual([7]);
});
