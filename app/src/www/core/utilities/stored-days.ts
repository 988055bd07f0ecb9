import type { ConfigType } from 'dayjs';
import { dayjs, type Dayjs } from './dates';

declare const kind: unique symbol;

/**
 * A calendar day as records keep it: the text of its midnight in UTC, the same wherever it is read. In the shop that is some
 * other moment, perhaps of the day before, so `dayjs()` does not take this type. `fromUtcDayAnchor` reads it.
 */
export interface StoredDay {
  readonly [kind]: 'day';
}

export function storedDay(date: Dayjs): StoredDay {
  return toUtcDayIso(date) as unknown as StoredDay;
}

/** The same text, for a query. */
export function toUtcDayIso(date: Dayjs): string {
  return `${plainDate(date)}T00:00:00.000Z`;
}

const QUARTER_OF_AN_HOUR_MS = 900_000;

/** The store's midnight of the day that is meant: the marker is some zone's midnight, or a time in the store's own day. */
export function fromUtcDayAnchor(value: StoredDay): Dayjs;
export function fromUtcDayAnchor(value: StoredDay | ConfigType): Dayjs | null;
export function fromUtcDayAnchor(value: StoredDay | ConfigType): Dayjs | null {
  if (!value) return null;
  const marker = value as ConfigType;
  const moment = dayjs(marker);
  const own = moment.startOf('day');
  // The store's own midnight lies more than half a day off UTC's in New Zealand's summer.
  const isOwn = dayjs.isDayjs(marker) || own.isSame(moment) || moment.valueOf() % QUARTER_OF_AN_HOUR_MS;
  return isOwn ? own : dayjs(dayjs.utc(marker).add(12, 'hour').format('YYYY-MM-DD'));
}

const PLAIN_DATE = /^\d{4}-\d\d-\d\d( \d\d:\d\d)?$/;

/** How discount rules and extra fields keep a date: the stores that share them may be of several cultures. */
export function plainDate(date: Dayjs, { withTime = false } = {}): string {
  return date.format(withTime ? 'YYYY-MM-DD HH:mm' : 'YYYY-MM-DD');
}

/** An extra field's value as the store's culture writes it. What is no date in that form stays as it was typed. */
export function shownFieldValue(value: unknown, locale: ILocale | string = dayjs.locale()): unknown {
  if (typeof value !== 'string' || !PLAIN_DATE.test(value)) return value;
  const withTime = value.includes(' ');
  const date = dayjs.utc(value);
  // A membership number can look like a date: 1234-56-78.
  if (plainDate(date, { withTime }) !== value) return value;
  return date.locale(locale).format(withTime ? 'L hh:mm A' : 'L');
}
