/*
 * Checks `sortRows` on texts and on numbers with gaps, in both directions and unsorted.
 */
import { expect, it } from 'vitest';
import { type ReportColumn, sortRows } from './report-column';

const ROWS = [
  { name: 'Zip', day: null },
  { name: 'élan', day: 10 },
  { name: 'apron', day: null },
  { name: 'Coat', day: 9 },
  { name: 'Hat', day: 10 },
];
const COLUMNS: ReportColumn<(typeof ROWS)[number]>[] = [
  { key: 'name', header: 'Name', sortBy: ({ name }) => name },
  { key: 'day', header: 'Day', sortBy: ({ day }) => day },
];

// By character code "élan" would follow "Zip" and "Coat" precede "apron"; the locale's order does
// neither. The two tens, élan and Hat, keep their given order even when descending.
it.each([
  ['name', 'asc', 'apron,Coat,élan,Hat,Zip'],
  ['name', '', 'Zip,élan,apron,Coat,Hat'],
  ['day', 'asc', 'Coat,élan,Hat,Zip,apron'],
  ['day', 'desc', 'élan,Hat,Coat,Zip,apron'],
] as const)('sorts by %s %s, stably and with empty values last', (active, direction, names) => {
  expect(String(sortRows(ROWS, COLUMNS, { active, direction }).map(({ name }) => name))).toBe(names);
});
