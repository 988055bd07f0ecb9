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
  return `${date.locale('en').format('YYYY-MM-DD')}T00:00:00.000Z`;
}

/** The store's midnight of the day that a marker stands for, whichever zone's midnight it holds. */
export function fromUtcDayAnchor(value: StoredDay): Dayjs;
export function fromUtcDayAnchor(value: StoredDay | ConfigType): Dayjs | null;
export function fromUtcDayAnchor(value: StoredDay | ConfigType): Dayjs | null {
  if (!value) return null;
  const marker = value as ConfigType;
  const own = dayjs(marker).startOf('day');
  // The store's own midnight, which in New Zealand's summer lies more than half a day off UTC's.
  if (own.isSame(marker)) return own;
  return dayjs(dayjs.utc(marker).add(12, 'hour').format('YYYY-MM-DD'));
}
