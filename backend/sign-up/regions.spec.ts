/*
 * Checks which language, currency and first weekday regionOf picks, for dialling codes that
 * countries share, one that is not listed and one that is missing.
 */
import { expect, it } from 'vitest';
import { regionOf } from './regions';

it.each([
  ['1', '212 555 0123', 'en-US USD 0'],
  ['1', '416 555 0123', 'en-CA CAD 0'],
  ['1', '555', 'en-US USD 0'],
  ['1787', '555 0123', 'en-PR USD 0'],
  ['1', '671 300 0123', 'en-US USD 0'],
  ['44', '7700 900123', 'en-GB GBP 1'],
  ['44', '7781 123456', 'en-GB GBP 1'],
  ['49', '1511 2345678', 'de-DE EUR 1'],
  ['971', '50 123 4567', 'en-GB undefined 1'],
  ['', '0491 570 006', 'undefined undefined undefined'],
])('a store behind +%s %s begins with %s', (code, number, expected) => {
  const { Culture, CurrencyCode, FirstDayOfWeek } = regionOf(code, `+${code} ${number}`);
  // String turns an absent field into "undefined", which the last row expects three times.
  expect([Culture, CurrencyCode, FirstDayOfWeek].map(String).join(' ')).toBe(expected);
});
