/*
 * Checks short dates per culture, including the fallbacks to language and English.
 */
import { afterEach, expect, it } from 'vitest';
import { dayjs, useCulture } from './dates';

// The locale is global to dayjs and would outlast the test.
afterEach(() => useCulture('en'));

it.each([
  ['en-AU', '04/03/2026'],
  ['de-DE', '04.03.2026'],
  ['en-US', '03/04/2026'],
  ['Lt-uz-UZ', '04/03/2026'],
  ['xx-XX', '03/04/2026'],
])('writes short dates in the culture %s', async (culture, text) => {
  await useCulture(culture);
  expect(dayjs('2026-03-04').format('L')).toBe(text);
});
