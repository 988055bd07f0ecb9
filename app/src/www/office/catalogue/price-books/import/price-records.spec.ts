/*
 * Pins down how import rows become records and how imported entries merge into those a price book
 * holds. The first two tests run `buildPriceRecords` on a small set of items, and the last runs
 * `mergeEntries` directly.
 */
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { describe, expect, it } from 'vitest';
import { mergeEntries } from '../price-entries';
import { buildPriceRecords } from './price-records';

/**
 * Two items share the name Dress, so that name alone is ambiguous, while Shirt is unique.
 */
const items = [
  { ItemId: 'shirt', Name: 'Shirt' },
  { ItemId: 'cotton', Name: 'Dress' },
  { ItemId: 'silk', Name: 'Dress', ParentItemId: 'cotton' },
] as Item[];
/**
 * Gives the dresses distinct names such as `Dress - silk`, which a row can use in place of an id.
 */
const source = { items, displayName: ({ Name, ItemId }: Item) => (Name === 'Dress' ? `Dress - ${ItemId}` : Name) };
const NO_AMOUNT = { errorReason: 'Price is not a valid amount.' };

describe('the rows of a price import', () => {
  // Each pair holds a row's cells and the part of the record that must match. The first row shows
  // that an id outranks a contradicting name and ignores case. A duration of 12.5 becomes 13, and
  // 400 nines exceed what a number can hold, so they are no amount.
  it.each([
    [{ ItemId: 'SHIRT', Name: 'Dress', Price: '1250.00' }, { model: { ItemId: 'shirt', Price: 1250 } }],
    [
      { Name: 'dress  -  SILK', Price: '9', Duration: '12.5' },
      { model: { ItemId: 'silk', ParentItemId: 'cotton', Duration: 13 } },
    ],
    [{ ItemId: 'hat', Name: 'Shirt', Price: '1' }, { errorReason: 'No item with this ItemId exists in this store.' }],
    [
      { Name: 'Dress', Price: '1' },
      { errorReason: 'More than one item has this name - include the ItemId column to identify it.' },
    ],
    [{ Name: 'Shirt', Price: 'free' }, NO_AMOUNT],
    [{ Name: 'Shirt', Price: '12,50' }, NO_AMOUNT],
    [{ Name: 'Shirt', Price: '9'.repeat(400) }, NO_AMOUNT],
    [{ Name: 'Shirt', Price: '1', Duration: 'soon' }, { errorReason: 'Duration is not a valid number of minutes.' }],
  ])('reads row %#', (cells, record) => {
    expect(buildPriceRecords([cells], source)).toMatchObject([record]);
  });

  it('notes what the book has already, and what the file repeats', () => {
    const target = { Name: 'Club', PriceBookItems: [{ ItemId: 'shirt', Price: 5 }] } as PriceBook;
    // The unknown `hat` fails but still counts as row 1, which makes the first `shirt` row 2.
    const rows = ['hat', 'shirt', 'shirt'].map((ItemId) => ({ ItemId, Price: '4' }));
    const [, first, repeat] = buildPriceRecords(rows, { ...source, target });
    expect([first.infoReason, first.duplicateReason]).toEqual([
      'Already in "Club" - importing updates its price.',
      undefined,
    ]);
    expect(repeat.duplicateReason).toBe('Repeated in this import file (same item as row 2).');
  });

  it("replaces an item's first entry in place and appends the rest", () => {
    const entry = (ItemId: string, Price: number) => ({ ItemId, Price });
    // Item `a` is held twice. Only its first entry changes, and it is replaced whole, so its
    // duration goes. `b` is appended at 3 and then overwritten by the later 5.
    const held = [{ ...entry('a', 1), Duration: 5 }, null, entry('a', 2)];
    expect(mergeEntries(held, [entry('b', 3), entry('a', 4), entry('b', 5)])).toEqual([
      entry('a', 4),
      null,
      entry('a', 2),
      entry('b', 5),
    ]);
  });
});
