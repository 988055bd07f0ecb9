import { dayjs, type Dayjs } from '@core/utilities/dates';
import { latinDigits } from '@core/utilities/typed-numbers';

const FARTHEST_AHEAD = 20;

/**
 * Reads day, month and year in the order of a locale's short pattern, whatever separates them.
 * A date that does not exist is invalid rather than rolled over into the next month.
 */
export function parseTypedDate(text: string, shortPattern: string): Dayjs {
  const parts = /^\s*(\d+)\D+(\d+)\D+(\d+)\D?\s*$/.exec(latinDigits(text))?.slice(1);
  if (!parts) return dayjs(NaN);

  const patternOrder = ['D', 'M', 'Y'].sort((a, b) => shortPattern.indexOf(a) - shortPattern.indexOf(b));
  // Four digits are the year, wherever the pattern has it.
  let order = patternOrder;
  if (parts[0].length === 4) order = ['Y', 'M', 'D'];
  else if (parts[2].length === 4 && patternOrder[0] === 'Y') order = ['D', 'M', 'Y'];
  const [year, month, day] = ['Y', 'M', 'D'].map((unit) => parts[order.indexOf(unit)]);
  const fullYear = year.length === 2 ? inCentury(Number(year)) : year;
  return dayjs(`${fullYear}-${Number(month)}-${Number(day)}`, 'YYYY-M-D', true);
}

/** Someone born in '62 is not yet to come, while a booking or a warranty may be. */
function inCentury(year: number): number {
  const thisYear = dayjs().year();
  const inThis = thisYear - (thisYear % 100) + year;
  return inThis > thisYear + FARTHEST_AHEAD ? inThis - 100 : inThis;
}

/** Reads "2:05 PM", "2pm", "14:05" or a time with the locale's own words as that time today. */
export function parseTypedTime(text: string, locale = dayjs.locale()): Dayjs {
  const match = /^(\D*)(\d{1,2})(?:[:.]([0-5]\d))?(\D*)$/.exec(latinDigits(text));
  if (!match) return dayjs(NaN);

  const [, before, typedHour, minute = '0', after] = match;
  const words = `${before}${after}`.trim();
  const at = (hour: number) => dayjs().locale(locale).startOf('day').hour(hour).minute(Number(minute));
  const hour = Number(typedHour);
  if (!words) return hour < 24 ? at(hour) : dayjs(NaN);

  const [, half] = /^([ap])\.?m?\.?$/i.exec(words) ?? [];
  const halves = [at(hour % 12), at((hour % 12) + 12)];
  const read = half
    ? halves[half.toLowerCase() === 'p' ? 1 : 0]
    : halves.find((time) => words.includes(time.format('A')));
  return hour <= 12 && read ? read : dayjs(NaN);
}
