import type { CompanyContext } from '../frame/context';
import {
  appliesOn,
  type Day,
  daysAfter,
  firstDayOf,
  lastDayOf,
  NO_END,
  type ScheduleRange,
  scheduleRanges,
  weekdayOf,
} from './schedules';

/** One weekday of one user: only `day`, or, with `until`, every week from `day` on. */
export interface Stretch {
  userId: string;
  day: Day;
  until?: Day;
}

const anchor = (day: Day) => (day === NO_END ? null : `${day}T00:00:00.000Z`);

/** A user works in one store a day, so the shifts replace those of any store. */
export function planShifts(context: CompanyContext, stretch: Stretch, storeId: string, Shifts: string): ScheduleRange {
  const { userId, day, until = day } = stretch;
  const fields = { StoreId: storeId, StartDate: anchor(day), EndDate: anchor(until), Shifts };
  const planned = rangesOf(context, stretch).find((range) =>
    Object.entries(fields).every(([name, value]) => range[name] === value),
  );
  if (planned) return planned;

  clearShifts(context, stretch);
  const owners = { CompanyId: context.companyId, UserId: userId };
  return scheduleRanges.create(
    { ...context, storeId },
    { ...owners, ...fields, DayOfWeek: weekdayOf(day), IsWorking: true },
  );
}

/**
 * A single day splits the range around it. A weekly stretch ends the range that it begins in for good.
 * With a store, the shifts in other stores stay.
 */
export function clearShifts(context: CompanyContext, stretch: Stretch, storeId?: string | null): void {
  const { day, until = day } = stretch;
  for (const range of rangesOf(context, stretch)) {
    if (lastDayOf(range) < day || firstDayOf(range) > until || (storeId && range.StoreId !== storeId)) continue;

    const isEnded = stretch.until !== undefined && appliesOn(range, day);
    const resumesOn = until === NO_END || isEnded ? undefined : nextOccurrence(range, until);
    if (resumesOn && resumesOn <= lastDayOf(range)) {
      const rest = { ...range, UserScheduleRangeId: null, StartDate: anchor(resumesOn) };
      scheduleRanges.create({ ...context, storeId: range.StoreId }, rest);
    }

    const weekBefore = daysAfter(day, -7);
    if (firstDayOf(range) <= weekBefore) scheduleRanges.update(context, range, { EndDate: anchor(weekBefore) });
    else scheduleRanges.remove(context, range.UserScheduleRangeId);
  }
}

function rangesOf(context: CompanyContext, { userId, day }: Stretch): ScheduleRange[] {
  return scheduleRanges.childrenOf(context, userId).filter(({ DayOfWeek }) => DayOfWeek === weekdayOf(day));
}

function nextOccurrence({ DayOfWeek }: ScheduleRange, after: Day): Day {
  return daysAfter(after, (DayOfWeek - weekdayOf(after) + 7) % 7 || 7);
}
