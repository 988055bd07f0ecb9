/*
 * Checks StoresPipe on a list of stores and on a list of companies, with ids, with an empty list
 * of ids and without any list.
 */
import { expect, it } from 'vitest';
import { StoresPipe } from './stores-pipe';

const [A, B, C] = ['A', 'B', 'C'].map((StoreId) => ({ StoreId }));
const [X, Y, Z] = [{ Stores: [A, B] }, { Stores: [C] }, { Stores: [] }];
const pipe = new StoresPipe();

// X holds A and B, Y only C, so the id 'B' keeps X whole.
it('keeps the allowed stores, and the companies that have one', () => {
  expect([pipe.transform([X, Y], ['B']), pipe.transform(X.Stores, ['B'])]).toEqual([[X], [B]]);
});

it('allows every store without ids, yet drops a company that has none', () => {
  expect([pipe.transform([X, Z], []), pipe.transform([A, C]), pipe.transform(undefined)]).toEqual([[X], [A, C], []]);
});
