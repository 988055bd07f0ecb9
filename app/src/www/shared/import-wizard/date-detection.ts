/*
 * Finds the date format that suits the columns mapped to date fields and words a hint about it.
 * Sample texts are taken from the rows, every offered format is scored by how many of them it
 * reads, and the current format is held against the best one.
 */
import { dayjs } from '@core/utilities/dates';
import { scoreDateFormats } from './definition/import-dates';
import type { FileCell } from './file-rows';
import { textAt } from './mapping-rules';

const DATE_SAMPLE_LIMIT = 300;
const COMMON_FORMATS = [
  'DD/MM/YYYY',
  'MM/DD/YYYY',
  'YYYY-MM-DD',
  'DD-MM-YYYY',
  'MM-DD-YYYY',
  'DD.MM.YYYY',
  'MM.DD.YYYY',
];

export interface DateDetection {
  format: string;
  hint: string;
  warning: boolean;
}

/** The store's own format comes first. */
export function offeredDateFormats(): string[] {
  // The set drops the second copy where the store's format is also a common one.
  return [...new Set([dayjs.localeData().longDateFormat('L'), ...COMMON_FORMATS])];
}

export function sampleDates(rows: readonly FileCell[][], columns: readonly number[]): string[] {
  const samples: string[] = [];
  for (const row of rows) {
    samples.push(...columns.flatMap((column) => textAt(row, column) || []));
    // Checked after a whole row, so with two date columns a row begun at 299 samples can bring the
    // total to 301.
    if (samples.length >= DATE_SAMPLE_LIMIT) break;
  }
  return samples;
}

/** Judges the current format by the samples and, unless the user chose it, moves to one that reads more of them. */
export function judgeDateFormat(
  samples: readonly string[],
  formats: readonly string[],
  { current, chosenByUser }: { current: string; chosenByUser: boolean },
): DateDetection {
  const { sampleCount, scores } = scoreDateFormats(samples, formats);
  if (!sampleCount) {
    const hint = samples.length ? 'Dates in the file are ISO and import as they are.' : '';
    return { format: current, hint, warning: false };
  }

  // A tie goes to the format offered earlier, as with "03/04/2024", which reads day first and
  // month first alike.
  const best = scores.reduce((leader, score) => (score.matches > leader.matches ? score : leader));
  const held = scores.find(({ format }) => format === current) ?? best;
  const switched = !chosenByUser && best.matches > held.matches;
  const { format, matches } = switched ? best : held;
  const dates = `${sampleCount} ${sampleCount === 1 ? 'date' : 'dates'}`;

  if (matches === sampleCount) {
    return { format, hint: `${switched ? 'Detected: ' : ''}all ${dates} in the file match.`, warning: false };
  }
  if (!best.matches) {
    const hint = `None of the ${dates} in the file match any format offered. Their rows will be flagged.`;
    return { format, hint, warning: true };
  }
  // If the user's format reads 7 of 10 dates and another reads 9, the hint names the other one and
  // its 9.
  const advice = best.format === format ? ' The rest will be flagged.' : ` ${best.format} matches ${best.matches}.`;
  return { format, hint: `Only ${matches} of ${dates} match.${advice}`, warning: true };
}
