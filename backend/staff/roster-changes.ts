/*
 * Changes a user's roster for one weekday at a time, on a single day or over a run of weeks.
 * Planning and clearing first take away what stands in the way, and a new record is written only
 * after that. A single day is kept as an exception over the weekly range, while a change of weeks
 * shortens, removes or copies the weekly ranges themselves. Ranges are read again after a removal,
 * so that the next step sees its result.
 */
import type { CompanyContext } from '../frame/context';
import type { Fields } from '../storage/fields';
import {
  appliesOn,
  type Day,
  daysAfter,
  firstDayOf,
  lastDayOf,
  NO_END,
  rangesOn,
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
  const { day, until } = stretch;
  const range = {
    StoreId: storeId,
    StartDate: anchor(day),
    EndDate: anchor(until ?? day),
    Shifts,
    IsException: until ? undefined : true,
  };
  // An exact repeat, down to `EndDate` and `IsException`, returns the range in force and writes
  // nothing.
  const planned = rangesOn(rangesOf(context, stretch), day).at(0);
  if (planned && Object.entries(range).every(([name, value]) => planned[name] === value)) return planned;

  if (until) clearWeeks(context, { ...stretch, until });
  else clearException(context, stretch);
  return write(context, stretch, range);
}

/** With a store, the shifts in other stores stay. */
export function clearShifts(context: CompanyContext, stretch: Stretch, storeId?: string | null): void {
  const { day, until } = stretch;
  if (until) return clearWeeks(context, { ...stretch, until }, storeId);

  const worked = rangesOn(rangesOf(context, stretch), day).at(0);
  if (!worked || worked['IsWorking'] === false || (storeId && worked.StoreId !== storeId)) return;
  clearException(context, stretch);
  // With a weekly 9 beneath an exception of 8, removing the exception alone would bring the 9
  // back, so a day off has to cover it.
  if (!rangesOn(rangesOf(context, stretch), day).length) return;
  const dayOff = { StartDate: anchor(day), EndDate: anchor(day), Shifts: '[]', IsWorking: false, IsException: true };
  write(context, stretch, { ...dayOff, StoreId: worked.StoreId });
}

/** Ends the weekly range that the stretch begins in for good, and spares what was changed for a later day alone. */
function clearWeeks(context: CompanyContext, stretch: Required<Stretch>, storeId?: string | null): void {
  const { day, until } = stretch;
  clearException(context, stretch, storeId);
  for (const range of rangesOf(context, stretch)) {
    if (range.IsException || (storeId && range.StoreId !== storeId)) continue;
    if (lastDayOf(range) < day || firstDayOf(range) > until) continue;

    // A range that only begins within the stretch goes on after it: one from Sunday 9 March, under
    // a stretch from 2 to 23 March, resumes on 30 March. The copy is made first, as the original
    // is removed below.
    const resumesOn = until === NO_END || appliesOn(range, day) ? undefined : nextOccurrence(range, until);
    if (resumesOn && resumesOn <= lastDayOf(range)) {
      const rest = { ...range, UserScheduleRangeId: null, StartDate: anchor(resumesOn) };
      scheduleRanges.create({ ...context, storeId: range.StoreId }, rest);
    }

    // Cut on 16 March, a range from 2 March ends on 9 March; one without an earlier week to keep
    // is removed.
    const weekBefore = daysAfter(day, -7);
    if (firstDayOf(range) <= weekBefore) scheduleRanges.update(context, range, { EndDate: anchor(weekBefore) });
    else scheduleRanges.remove(context, range.UserScheduleRangeId);
  }
}

function clearException(context: CompanyContext, stretch: Stretch, storeId?: string | null): void {
  const exception = rangesOf(context, stretch).find((range) => range.IsException && appliesOn(range, stretch.day));
  if (exception && (!storeId || exception.StoreId === storeId))
    scheduleRanges.remove(context, exception.UserScheduleRangeId);
}

function write(context: CompanyContext, { userId, day }: Stretch, range: Fields & { StoreId: string }): ScheduleRange {
  const owners = { CompanyId: context.companyId, UserId: userId };
  // `range` is spread last so that a day off can turn `IsWorking` to false.
  const fields = { IsWorking: true, ...owners, DayOfWeek: weekdayOf(day), ...range };
  return scheduleRanges.create({ ...context, storeId: range.StoreId }, fields);
}

function rangesOf(context: CompanyContext, { userId, day }: Stretch): ScheduleRange[] {
  return scheduleRanges.childrenOf(context, userId).filter(({ DayOfWeek }) => DayOfWeek === weekdayOf(day));
}

/**
 * Strictly after the given day: Sunday (0) after a Wednesday (3) is 4 days on, and after a Sunday
 * 7 instead of 0.
 */
function nextOccurrence({ DayOfWeek }: ScheduleRange, after: Day): Day {
  return daysAfter(after, (DayOfWeek - weekdayOf(after) + 7) % 7 || 7);
}
