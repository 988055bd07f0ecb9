/*
 * Checks the device's copy of a store by writing, renewing and reading it through StoreCopy in a
 * signed-in session. The catalogue sizes run from none to 1700 items, and the last test puts rows
 * into the table itself to try older layouts.
 */
import { TestBed } from '@angular/core/testing';
import type { Store } from '@model/store/store';
import { signInTestSession } from '@www/testing/test-session';
import { describe, expect, it } from 'vitest';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { StoreCopy } from './store-copy';

const storeWith = (count: number) => ({
  StoreId: 's',
  Name: `${count}`,
  Items: Array.from({ length: count }, (_, n) => ({ ItemId: `i${n}`, RetailPrice: n })),
});
/**
 * The callback tells `write` whether the store is still wanted; on false the earlier copy stays.
 */
const write = (store: object, isWanted = true) =>
  TestBed.inject(StoreCopy).write(store as unknown as Store, () => isWanted);
const read = () => TestBed.inject(StoreCopy).read('s');

describe("the device's copy of a store", () => {
  it('gives back every item in order, also when a smaller catalogue took its place', async () => {
    await signInTestSession();
    expect(await read()).toBeUndefined();
    // The sizes go down so that items left over from a larger catalogue would show up in the next
    // read.
    for (const store of [storeWith(1700), storeWith(600), storeWith(0)]) {
      await write(store);
      expect(await read()).toEqual(store);
    }
    await write(storeWith(3), false);
    expect(await read()).toEqual(storeWith(0));
  });

  it('keeps its items when the rest of it is renewed', async () => {
    await signInTestSession();
    // Passes an empty item list, which must not replace the stored items.
    const renew = () => TestBed.inject(StoreCopy).renew({ ...storeWith(0), Name: 'Renewed' } as unknown as Store);
    await renew();
    expect(await read(), 'a store without a copy gets none').toBeUndefined();
    await write(storeWith(1700));
    await renew();
    expect(await read()).toEqual({ ...storeWith(1700), Name: 'Renewed' });
  });

  it('is read as earlier versions wrote it', async () => {
    await signInTestSession();
    const { Items, ...store } = storeWith(3);
    const table = TestBed.inject(IndexedDbProvider).table<object>('Stores');
    await table.put({ ...store, Items });
    expect(await read()).toEqual({ ...store, Items });
    // Here the items are JSON text in `ItemTexts`, and the empty `Items` must not be taken for the
    // catalogue.
    await table.put({ ...store, Items: [], ItemTexts: [JSON.stringify(Items)] });
    expect(await read()).toEqual({ ...store, Items });
  });
});
