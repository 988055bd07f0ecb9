/*
 * Follows the taxes of an open till while the back-end changes underneath it, using a signed-in
 * test session. The first test calls `NewTaxes` directly, the other two go through `StoreRenewal`.
 * What counts is the rates a fresh sale line would get, and how often the back-end was asked.
 */
import { TestBed } from '@angular/core/testing';
import type { Item } from '@model/catalogue/item';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { signInTestSession } from '@www/testing/test-session';
import { expect, it } from 'vitest';
import { StateProvider } from '../state/state-provider';
import { NewTaxes } from './new-taxes';
import { StoreRenewal } from './store-renewal';

/**
 * `taxOn` looks the item up by its id on every call, so it also follows an item that a renewal has
 * replaced in the store.
 */
async function openTill() {
  const { backend } = await signInTestSession();
  const store = TestBed.inject(StateProvider).Store ?? expect.unreachable();
  const shirt = store.Items.find(({ Name }) => Name === 'Shirt') ?? expect.unreachable();
  const taxOn = ({ ItemId }: Item) =>
    store
      .getItem(ItemId)
      ?.makeTransactionDetail()
      .TransactionDetailTaxes.map(({ Rate }) => Rate);
  const storeLoads = async () => (await backend.calls('Stores')).length;
  return { backend, store, shirt, taxOn, storeLoads };
}

// GST becomes 50 in the back-end while the till keeps 10, which shows that known taxes are not
// overwritten. The first `add` brings in the 20 and sets the unmatched id aside as foreign; the
// second then finds nothing unknown and loads no store, hence one load in total.
it('adds the tax that an item has been given elsewhere, leaves the others, and asks once for one that is not the store’s', async () => {
  const { backend, store, shirt, taxOn, storeLoads } = await openTill();
  await backend.patch('Taxes', 'GST', { Rate: 50 });
  const { TaxId } = await backend.add<{ TaxId: string }>('Taxes', { Name: 'City', Rate: 20 });
  shirt.ItemTaxes = [...shirt.ItemTaxes, TaxId, 'a sister store’s'];
  const before = await storeLoads();
  for (let time = 0; time < 2; time++) await TestBed.inject(NewTaxes).add();
  expect(taxOn(shirt)).toEqual([10, 20]);
  expect(store.Taxes.filter((tax) => tax.TaxId === TaxId)).toHaveLength(1);
  expect((await storeLoads()) - before).toBe(1);
});

it('goes on with a merged tax until the items that name the other one have come', async () => {
  const { backend, store, shirt, taxOn } = await openTill();
  const { TaxId } = await backend.add<{ TaxId: string }>('Taxes', { Name: 'Shared GST', Rate: 15 });
  await backend.patch('Items', 'Shirt', { Taxes: JSON.stringify([TaxId]) });
  await backend.remove('Taxes', 'GST');
  // Holding back the items makes the gap visible: the merged tax is already gone from the
  // back-end, but the till's shirt still names it and must keep its 10 until the new items arrive
  // with 15.
  await backend.hold({ path: 'Items' });
  await TestBed.inject(StoreRenewal).renew({ patienceMs: 5000 });
  expect(taxOn(shirt)).toEqual([10]);
  await backend.release();
  await expect.poll(() => taxOn(shirt)).toEqual([15]);
  await expect.poll(() => store.Taxes.map(({ Name }) => Name)).not.toContain('GST');
});

it('reads no items again for the tax that came with a sister store’s order', async () => {
  const { backend, store } = await openTill();
  // Exists in the till alone, and no item is made to name it, so it can be dropped without
  // fetching items.
  store.Taxes.push(filled(TestBed.inject(ModelFactory).createTax(), { TaxId: 'sister', Name: 'Sister GST' }));
  const itemLoads = async () => (await backend.calls('Items')).length;
  const before = await itemLoads();
  await TestBed.inject(StoreRenewal).renew({ patienceMs: 5000 });
  // Waiting for the tax to go comes first, so that the count below covers the work that removed
  // it.
  await expect.poll(() => store.Taxes.map(({ Name }) => Name)).not.toContain('Sister GST');
  expect(await itemLoads()).toBe(before);
});
