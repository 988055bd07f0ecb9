import { dayjs, type Dayjs } from '@core/utilities/dates';

/**
 * Reads day, month and year in the order of a locale's short pattern, whatever separates them.
 * A date that does not exist is invalid rather than rolled over into the next month.
 */
export function parseTypedDate(text: string, shortPattern: string): Dayjs {
  const parts = /^\s*(\d+)\D+(\d+)\D+(\d+)\D?\s*$/.exec(text)?.slice(1);
  if (!parts) return dayjs(NaN);

  const yearFirst = parts[0].length === 4 && !shortPattern.startsWith('Y');
  const order = yearFirst
    ? ['Y', 'M', 'D']
    : ['D', 'M', 'Y'].sort((a, b) => shortPattern.indexOf(a) - shortPattern.indexOf(b));
  const [year, month, day] = ['Y', 'M', 'D'].map((unit) => parts[order.indexOf(unit)]);
  const fullYear = year.length === 2 ? dayjs(year, 'YY').year() : year;
  return dayjs(`${fullYear}-${Number(month)}-${Number(day)}`, 'YYYY-M-D', true);
}

/** Reads "2:05 PM", "2pm" or "14:05" as that time today. */
export function parseTypedTime(text: string): Dayjs {
  const match = /^\s*(\d{1,2})(?:[:.]([0-5]\d))?\s*(?:([ap])\.?m?\.?)?\s*$/i.exec(text);
  if (!match) return dayjs(NaN);

  const [, hour, minute = '0', half] = match;
  if (Number(hour) > (half ? 12 : 23)) return dayjs(NaN);
  const hours = half ? (Number(hour) % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : Number(hour);
  return dayjs().startOf('day').hour(hours).minute(Number(minute));
}
