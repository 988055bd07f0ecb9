/*
 * Checks that a sale can be shown with an item that the store in memory lacks, with the loading of
 * the missing parts replaced by a fixed reply.
 */
import { TestBed } from '@angular/core/testing';
import { openShop } from '@model/transaction/testing/shop';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { MissingPartsLoader } from './missing-parts';

it('shows another store’s items without putting them up for sale here', async () => {
  const { sale, store } = openShop();
  const Items = [{ ItemId: 'sari', Name: 'Sari' }];
  const parts = { Items, PaymentMethods: [], Taxes: [] };
  vi.spyOn(TestBed.inject(SavedTransactions), 'loadMissingParts').mockReturnValue(of(parts) as never);

  const shown = await TestBed.inject(MissingPartsLoader).complete(sale([{ ItemId: 'sari', Price: 5 }]));
  expect(shown?.TransactionDetails[0].Item).toMatchObject({ Name: 'Sari' });
  // The item is in the store's list only while the sale is copied, so the line keeps it and the
  // list ends as empty as it began.
  expect(store.Items).toEqual([]);
});
