import type { StoreContext } from '../frame/context';
import { Collection } from '../storage/records';

/** One weekday of a user's roster. Its dates are midnight UTC of the calendar day; without an end it runs on. */
export const scheduleRanges = new Collection<{ DayOfWeek: number; StartDate: string; EndDate?: string | null }>({
  controller: 'UserScheduleRanges',
  key: 'UserScheduleRangeId',
  owner: 'store',
  parent: 'UserId',
  twins: ['ShiftsList', 'TimeSlots'],
});

/** @param day as YYYY-MM-DD */
export function schedulesOn(context: StoreContext, day: string) {
  const weekday = new Date(day).getUTCDay();
  return scheduleRanges
    .list(context)
    .filter(({ DayOfWeek }) => DayOfWeek === weekday)
    .filter(({ StartDate, EndDate }) => StartDate.slice(0, 10) <= day && day <= (EndDate ?? day).slice(0, 10));
}
