/*
 * Checks which keys `rowSlots` gives to the sales a to d as the page or the list changes.
 */
import { signal } from '@angular/core';
import { expect, it } from 'vitest';
import { rowSlots } from './row-slots';

const [a, b, c, d] = [...'abcd'].map((TransactionId) => ({ TransactionId }));

it('reuses the rows for another page, but never hands a row to another sale when the list changes', () => {
  const [list, page] = [signal([a, b, c]), signal([a, b])];
  const slots = rowSlots(list, page);
  const keys = () => slots().map(({ key }) => key);
  const [first, second] = keys();

  page.set([c, a]);
  expect(keys()).toEqual([first, second]);

  // c had the first key on the page before and takes it along to second place, while d was on no
  // row and gets a new key.
  list.set([d, a, b, c]);
  page.set([d, c]);
  expect([first, second]).not.toContain(keys()[0]);
  expect(keys()[1]).toBe(first);
});
