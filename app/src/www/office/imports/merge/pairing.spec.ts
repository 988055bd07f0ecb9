/*
 * Checks both ways of pairing with small records whose ids tell their store, so that an expected
 * pair reads as 'a1,b2'. One test covers the strict pairing of settings, the other the naming of
 * variants and the handling of unreadable attributes.
 */
import { expect, it, vi } from 'vitest';
import { type MergeRecord, pairItems, pairOnce } from './pairing';

/**
 * The first letter of the id serves as the store: 'b2' belongs to store 'b'.
 */
const record = (ItemId: string, Name: string, fields: object = {}): MergeRecord => ({
  StoreId: ItemId[0],
  ItemId,
  Name,
  ...fields,
});
const idsOf = (pairs: MergeRecord[][]) => pairs.map((pair) => pair.map(({ ItemId }) => ItemId).join());
const valued = (values: Record<string, string>) =>
  JSON.stringify(Object.entries(values).map(([AttributeId, Value]) => ({ AttributeId, Value })));

it('pairs a setting once, with an exact twin', () => {
  const records = [
    record('a1', 'VAT', { Rate: 5 }),
    record('a2', 'VAT', { Rate: 5 }),
    record('a3', 'GST', { Rate: 5 }),
    record('b1', 'VAT', { Rate: 6 }),
    record('b2', 'VAT', { Rate: 5 }),
    record('b3', 'gst', { Rate: 5 }),
    record('c1', 'GST', { Rate: 5 }),
  ];
  // b1 differs in its rate, a2 finds b2 already taken, 'gst' is not 'GST', and c1 is of a third
  // store.
  expect(idsOf(pairOnce(records, ['a', 'b'], ['Name', 'Rate']))).toEqual(['a1,b2']);
});

it("pairs variants by their parents' names and order, and lets an item serve twice", () => {
  // The variant's own name is its store's letter, so only the parent's name can bring the two
  // together.
  const family = (store: string, Attributes: string) => [
    record(`${store}1`, 'Shirt', { Attributes: valued({ colour: '', size: '' }) }),
    record(`${store}2`, store, { ParentItemId: `${store}1`, Attributes }),
  ];
  const report = vi.fn();
  const records = [
    ...family('a', valued({ size: 'Large', colour: 'Red', other: 'x' })),
    ...family('b', valued({ colour: 'Red', size: 'Large' })),
    record('a3', 'Cap'),
    record('a4', 'Cap', { Attributes: '[{' }),
    record('b3', 'Cap'),
  ];
  const pairs = pairItems(records, ['a', 'b'], report);
  expect(idsOf(pairs)).toEqual(['a1,b1', 'a2,b2', 'a3,b3', 'a4,b3']);
  expect(pairs[1][0].Name).toBe('Shirt - Red - Large');
  expect(report).toHaveBeenCalledOnce();
});
