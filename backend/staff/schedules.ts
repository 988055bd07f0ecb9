import type { CompanyContext } from '../frame/context';
import { Collection, type StoredRecord } from '../storage/records';

export interface ScheduleRange extends StoredRecord {
  UserScheduleRangeId: string;
  UserId: string;
  StoreId: string;
  DayOfWeek: number;
  StartDate: string;
  EndDate?: string | null;
  Shifts: string;
  /** Stands for one day in place of the weekly range, which goes on beneath it. A day off has no shifts. */
  IsException?: boolean;
}

/** One weekday of a user's roster. Its dates are midnight UTC of the calendar day; without an end it runs on. */
export const scheduleRanges = new Collection<ScheduleRange>({
  controller: 'UserScheduleRanges',
  key: 'UserScheduleRangeId',
  owner: 'store',
  parent: 'UserId',
  twins: ['ShiftsList', 'TimeSlots'],
});

/** A calendar day as YYYY-MM-DD, so that days compare as texts. */
export type Day = string;

export const NO_END: Day = '9999-12-31';
const DAY_MS = 86_400_000;

export const firstDayOf = (range: ScheduleRange): Day => range.StartDate.slice(0, 10);
export const lastDayOf = (range: ScheduleRange): Day => (range.EndDate ?? NO_END).slice(0, 10);
export const weekdayOf = (day: Day) => new Date(day).getUTCDay();
export const daysAfter = (day: Day, days: number): Day =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().split('T')[0];

export function appliesOn(range: ScheduleRange, day: Day): boolean {
  return range.DayOfWeek === weekdayOf(day) && firstDayOf(range) <= day && day <= lastDayOf(range);
}

/** What each user works on the day, or has off. */
export function rangesOn(ranges: ScheduleRange[], day: Day): ScheduleRange[] {
  const applying = ranges.filter((range) => appliesOn(range, day));
  const exceptionsLast = applying.toSorted((a, b) => Number(a.IsException ?? 0) - Number(b.IsException ?? 0));
  return [...new Map(exceptionsLast.map((range) => [range.UserId, range])).values()];
}

/**
 * The ranges worked on any day from the first to the last: one at most for each user and day, in the order of the
 * days. They are those of the scope's store; without a store, the whole company's.
 */
export function schedulesBetween(scope: CompanyContext & { storeId?: string }, first: Day, last: Day): ScheduleRange[] {
  const ranges = scheduleRanges.list({ ...scope, storeId: undefined });
  const inForce = new Set<ScheduleRange>();
  // Not compared as texts: the day after `NO_END` begins with a plus sign, and would come before every other.
  for (let day = first; Date.parse(day) <= Date.parse(last); day = daysAfter(day, 1)) {
    for (const range of rangesOn(ranges, day)) inForce.add(range);
  }
  return [...inForce].filter(
    (range) => range['IsWorking'] !== false && (!scope.storeId || range.StoreId === scope.storeId),
  );
}
