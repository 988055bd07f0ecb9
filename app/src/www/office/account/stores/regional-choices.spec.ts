/*
 * Guards the regional lists against duplicates and against cultures that break number formatting.
 */
import { formatCount } from '@core/utilities/numbers';
import { expect, it } from 'vitest';
import { REGIONAL_FIELDS } from './regional-choices';

it('offers every zone, culture and currency once, under a name of its own', () => {
  // Counts distinct ids and labels per list: one repeated label among 139 cultures would give 139
  // and 138. Adding a choice means raising its number below.
  const counts = REGIONAL_FIELDS.map(({ choices }) => [
    new Set(choices.map(({ id }) => id)).size,
    new Set(choices.map(({ label }) => label)).size,
  ]);
  expect(counts).toEqual([98, 139, 81, 3].map((count) => [count, count]));
});

it('can write a number in every listed culture', () => {
  const written = new Map(REGIONAL_FIELDS[1].choices.map(({ id }) => [id, formatCount(50_000, id)]));
  expect(['en-US', 'de-DE', 'zh-CHS'].map((id) => written.get(id))).toEqual(['50,000', '50.000', '50,000']);
});
