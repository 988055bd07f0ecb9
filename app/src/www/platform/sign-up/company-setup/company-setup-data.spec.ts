/*
 * Checks `phoneOf` with '61' picked: a typed dialling code wins, a leading 0 goes, and '+999 12',
 * which matches no known code, stays as typed.
 */
import { expect, it } from 'vitest';
import { phoneOf } from './company-setup-data';

it.each([
  ['0412 345 678', '61', '412 345 678'],
  ['(02) 9999 1234', '61', '2 9999 1234'],
  ['+61 412 345 678', '61', '412 345 678'],
  ['0061 (0)412 345 678', '61', '412 345 678'],
  ['6141 2345', '61', '6141 2345'],
  ['+44 7911 123456', '44', '7911 123456'],
  ['+1 242-555-0100', '1', '242 555 0100'],
  ['+999 12', '61', '+999 12'],
])('%s beside "+61" is stored under +%s as %s', (typed, CountryCode, MobileCell) => {
  expect(phoneOf(typed, '61')).toEqual({ CountryCode, MobileCell });
});
