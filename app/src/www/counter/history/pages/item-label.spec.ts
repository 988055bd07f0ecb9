/*
 * Checks which scanned texts count as item labels and how they are taken apart.
 */
import { expect, it } from 'vitest';
import { isItemLabel, parseItemLabel } from './item-label';

// Order numbers may contain hyphens: "qs-190-1/0kx" splits before its last one, and only the mark
// is upper-cased.
it.each([
  ['A12-2/0KX', 'A12', 2, 0, 'KX'],
  ['12-1/3', '12', 1, 3, ''],
  ['qs-190-1/0kx', 'qs-190', 1, 0, 'KX'],
  ['QS-3.2K7.12-10/2', 'QS-3.2K7.12', 10, 2, ''],
])('reads %s', (text, displayId, unit, position, mark) => {
  expect(isItemLabel(text)).toBe(true);
  expect(parseItemLabel(text)).toEqual({ displayId, unit, position, mark });
});

it.each(['12', 'QS-190', 'QS-3.2K7.12', 'A/1-12'])('takes %s for the number of an order', (text) => {
  expect(isItemLabel(text)).toBe(false);
});
