/*
 * Works out when something falls due under a delay rule, and writes weeks, minutes and hours as
 * dates or text. `getDelay` moves the start by days, then hours and minutes, then sets a fixed
 * time, and last a fixed weekday or an open day. `getNextDelay` builds on that result and moves it
 * on if it has passed. Both get the skipped days from `skippedDays`, whose result leaves a weekday
 * open so that the day-by-day walk can end.
 */
import type { ConfigType, Dayjs } from 'dayjs';
import { dayjs } from './dates';

/** The fields of a `Delay` record. Weekdays count from 0, Sunday; a `FixedDay` of -1 is none. */
export interface DelayRule {
  Days?: number;
  Hours?: number;
  Minutes?: number;
  SkipDays?: readonly number[];
  IncludeSkipDays?: boolean;
  FixedDay?: number;
  FixedHour?: number;
  FixedMinute?: number;
}

const NO_FIXED_DAY = -1;
const DAYS_IN_WEEK = 7;
const MINUTES = { hour: 60, day: 1440 };

/** Whether it comes before its start, as a reminder does. Days that it skips then make it earlier still. */
export function isAhead({ Days, Hours, Minutes }: DelayRule): boolean {
  // The net sum decides: 1 day and -25 hours give 1440 - 1500 = -60, so it counts as ahead.
  return Number(Days ?? 0) * MINUTES.day + Number(Hours ?? 0) * MINUTES.hour + Number(Minutes ?? 0) < 0;
}

export function getDelay(delay: DelayRule | null | undefined, from: ConfigType = dayjs()): Dayjs {
  if (!delay) return dayjs(from);
  const skipDays = skippedDays(delay);
  const fixedDay = Number(delay.FixedDay ?? NO_FIXED_DAY);

  // With `IncludeSkipDays` the skipped days count towards `Days`, but the end still moves off one.
  // From a Friday, 2 days with the weekend skipped end on Tuesday, or on Monday when the weekend
  // counts.
  let due = addDays(dayjs(from), Number(delay.Days ?? 0), delay.IncludeSkipDays ? new Set() : skipDays)
    .add(delay.Hours ?? 0, 'hour')
    .add(delay.Minutes ?? 0, 'minute');
  // Hour 0 with minute 0 is the same as no fixed time.
  if (delay.FixedHour || delay.FixedMinute) {
    due = due
      .startOf('day')
      .hour(delay.FixedHour ?? 0)
      .minute(delay.FixedMinute ?? 0);
  }
  // `day()` stays within the week of `due`, so it can go back: Monday asked for on a Friday is
  // four days earlier. Skipped days do not move a fixed day here.
  return fixedDay === NO_FIXED_DAY ? firstOpenDay(due, skipDays, isAhead(delay) ? -1 : 1) : due.day(fixedDay);
}

/** As `getDelay`, for a date that is offered: a fixed day or time that has passed by then means the next one. */
export function getNextDelay(delay: DelayRule, from: Dayjs): Dayjs {
  const due = getDelay(delay, from);
  const hasFixedDay = Number(delay.FixedDay ?? NO_FIXED_DAY) !== NO_FIXED_DAY;
  const hasFixedTime = !!(delay.FixedHour || delay.FixedMinute);
  const hasPassed = (hasFixedDay || hasFixedTime) && !due.isAfter(from);
  // A whole week keeps the fixed weekday; a fixed time alone needs just the next day.
  const next = hasPassed ? due.add(hasFixedDay ? DAYS_IN_WEEK : 1, 'day') : due;
  return firstOpenDay(next, skippedDays(delay));
}

/** A shop that skips every day skips none. */
function skippedDays({ SkipDays }: DelayRule): ReadonlySet<number> {
  const days = new Set(SkipDays?.map(Number));
  // With all seven weekdays in the set, `firstOpenDay` would never end.
  return days.size < DAYS_IN_WEEK ? days : new Set();
}

function addDays(start: Dayjs, days: number, uncounted: ReadonlySet<number>): Dayjs {
  if (!uncounted.size) return start.add(days, 'day');
  const step = Math.sign(days);
  let day = start;
  // Steps in the direction of the delay, so -2 from a Friday with Wednesday and Thursday skipped
  // counts Tuesday, then Monday.
  for (let counted = 0; counted < Math.abs(days); counted++) day = firstOpenDay(day.add(step, 'day'), uncounted, step);
  return day;
}

function firstOpenDay(start: Dayjs, skipDays: ReadonlySet<number>, step = 1): Dayjs {
  let day = start;
  while (skipDays.has(day.day())) day = day.add(step, 'day');
  return day;
}

export function hasDelay(delay: DelayRule | null | undefined): boolean {
  if (!delay) return false;
  // Skipped days alone are a delay, since they can move the start. `FixedDay` is compared with -1
  // instead, because 0 is Sunday.
  const amounts = [delay.Days, delay.Hours, delay.Minutes, delay.FixedHour, delay.FixedMinute, delay.SkipDays?.length];
  return amounts.some(Boolean) || (delay.FixedDay ?? NO_FIXED_DAY) !== NO_FIXED_DAY;
}

/** The last moment of a numbered week, for a store whose week begins on `firstDayOfWeek` (0 is Sunday). */
export function getLastDayOfWeek(
  year: number,
  week: number,
  firstDayOfWeek: number,
  localeWeekStart: number = dayjs().startOf('week').day(),
): Dayjs {
  const newYear = dayjs(`${year}-01-01`);
  const localeWeekday = (newYear.day() - localeWeekStart + DAYS_IN_WEEK) % DAYS_IN_WEEK;
  // The first Sunday on or after 1 January; for 2025, a Wednesday, 3 + 4 days give 5 January.
  const endOfIsoWeek = newYear.add((DAYS_IN_WEEK - newYear.day()) % DAYS_IN_WEEK, 'day').endOf('day');
  const base = firstDayOfWeek === 0 ? 0 : 1;
  const inFirstWeek = localeWeekday === 0 || (firstDayOfWeek !== 0 && localeWeekday >= firstDayOfWeek);
  // For week 2 of 2025 with weeks from Friday (5) and a locale that starts on Sunday, 5 January
  // moves 4 days to the 9th, and 2 - 2 adds no week.
  return endOfIsoWeek.add(firstDayOfWeek - 1, 'day').add(week - (inFirstWeek ? base : base + 1), 'week');
}

export function getTimeFromMins(minutes: number): string {
  // Rounded before it is split, so 59.6 becomes "1h" and not "60min".
  const total = Math.round(Math.abs(minutes));
  if (!total) return '0min';
  const hours = Math.floor(total / 60);
  const parts = [hours && `${hours}h`, total % 60 && `${total % 60}min`].filter(Boolean);
  return (minutes < 0 ? '-' : '') + parts.join(' ');
}

export function militaryToRegular(hour: number, minute: number): string {
  const clock = [hour > 12 ? hour - 12 : hour, minute].map((part) => String(part).padStart(2, '0')).join(':');
  return `${clock} ${hour >= 12 && hour < 24 ? 'PM' : 'AM'}`;
}

export function getMonthNames(): string[] {
  return 'January February March April May June July August September October November December'.split(' ');
}
