/*
 * Checks how a single text is read under a format and how formats are scored over several samples.
 * The table covers blank texts, ISO dates that win over the format, missing zeros, short years,
 * times of day, and days or months that do not exist.
 */
import { describe, expect, it } from 'vitest';
import { parseImportDate, scoreDateFormats } from './import-dates';

describe('import dates', () => {
  it.each([
    ['  ', 'DD/MM/YYYY', undefined],
    ['2024-03-05', 'MM/DD/YYYY', '2024-03-05 00:00'],
    [' 5/3/2024 ', 'DD/MM/YYYY', '2024-03-05 00:00'],
    ['05/3/24', 'MM/DD/YYYY', '2024-05-03 00:00'],
    ['05/03/2024 14:30', 'DD/MM/YYYY', '2024-03-05 14:30'],
    ['05/03/2024  14:30:05', 'DD/MM/YYYY', '2024-03-05 14:30'],
    ['5/03/2024 4:05', 'DD/MM/YYYY', '2024-03-05 04:05'],
    ['05/03/2024 2:30PM', 'DD/MM/YYYY', '2024-03-05 14:30'],
    ['05/03/1999 12:05:09 am', 'DD/MM/YYYY', '1999-03-05 00:05'],
    ['05-03-2024', 'DD.MM.YYYY', undefined],
    ['30/02/2024', 'DD/MM/YYYY', undefined],
    ['2024-13-01', 'DD/MM/YYYY', undefined],
  ])('reads "%s" with %s', (text, format, expected) => {
    expect(parseImportDate(text, format)?.format('YYYY-MM-DD HH:mm')).toBe(expected);
  });

  it('keeps to the zone of an ISO time', () => {
    // 10:00 at +10 is midnight in UTC, and the fraction .5 means 500 milliseconds.
    expect(parseImportDate('2024-03-05T10:00:00.5+10', 'D.M.YY')?.toISOString()).toBe('2024-03-05T00:00:00.500Z');
  });

  it('scores only the samples that depend on the format', () => {
    // Only "13/02/2024" counts, and there is no month 13.
    const { sampleCount, scores } = scoreDateFormats(['2024-03-05', '', '13/02/2024'], ['MM/DD/YYYY', 'DD/MM/YYYY']);
    expect([sampleCount, scores.map(({ matches }) => matches)]).toEqual([1, [0, 1]]);
  });
});
