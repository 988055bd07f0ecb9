import { dayjs, type Dayjs } from '@core/utilities/dates';
import { getLastDayOfWeek } from '@core/utilities/times';
import { startOfWeek } from '@core/utilities/weeks';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { dayRangeParams, localeOf } from '../lists/day-range';
import { stores } from '../stores/store-records';
import { zoneOfStore } from '../stores/store-zone';

/** As the calls spell them, and in the order of the client's numbers for them. */
export const INTERVALS = ['Daily', 'Weekly', 'Monthly'] as const;
export type Interval = (typeof INTERVALS)[number];

/** The fields by which a reply names a day, a week or a month. */
export type Period = { Date: string } | { Year: number; Week: number } | { Year: number; Month: number };

/** Names the period of a day. */
export type Grouping = (day: Dayjs) => Period;

export const periodParams = { ...dayRangeParams, firstDayOfWeek: z.coerce.number().int().min(0).max(6).optional() };

/** Periods as the caller's client reads them, whichever store's rows are grouped. */
export function groupingOf(caller: StoreContext, interval: Interval, firstDayOfWeek?: number): Grouping {
  // Without a zone, the day is the same wherever it is read.
  if (interval === 'Daily') return (day) => ({ Date: day.format('YYYY-MM-DDT00:00:00') });
  if (interval === 'Monthly') return (day) => ({ Year: day.year(), Month: day.month() + 1 });
  const store = stores.find(caller, caller.storeId);
  const firstDay = firstDayOfWeek ?? Number(store?.['FirstDayOfWeek'] ?? 0);
  const localeFirstDay = localeOf(caller)?.weekStart ?? 0;
  return (day) => weekOf(day, firstDay, localeFirstDay);
}

/** Numbered so that the client finds the week's last day again. A week over New Year belongs to the old year. */
function weekOf(day: Dayjs, firstDayOfWeek: number, localeFirstDay: number) {
  const start = startOfWeek(day, firstDayOfWeek);
  const endOfFirst = getLastDayOfWeek(start.year(), 1, firstDayOfWeek, localeFirstDay);
  return { Year: start.year(), Week: 1 + Math.round(start.add(7, 'day').diff(endOfFirst, 'week', true)) };
}

/** Gives the day, as YYYY-MM-DD, that a stored time falls on by the store's clock. */
export function storeDays(context: StoreContext): (at: string) => string {
  const timeZone = zoneOfStore(context);
  const isoDay = new Intl.DateTimeFormat('sv', { timeZone });
  return (at) => isoDay.format(new Date(at));
}

/** Gives the period that a stored time falls in. One period is always the same object. */
export function storePeriods(context: StoreContext, grouping: Grouping): (at: string) => Period {
  const dayOf = storeDays(context);
  const ofDay = new Map<string, Period>();
  const named = new Map<string, Period>();
  return (at) => {
    const day = dayOf(at);
    const known = ofDay.get(day);
    if (known) return known;
    const made = grouping(dayjs(day));
    const period = named.get(JSON.stringify(made)) ?? made;
    named.set(JSON.stringify(made), period);
    ofDay.set(day, period);
    return period;
  };
}

/** The rows of each period that has any, by the days of the context's store, in the order in which they are met. */
export function byPeriod<Row extends { at: string }>(
  context: StoreContext,
  grouping: Grouping,
  rows: readonly Row[],
): [Period, Row[]][] {
  const periodOf = storePeriods(context, grouping);
  return [...Map.groupBy(rows, ({ at }) => periodOf(at))];
}
