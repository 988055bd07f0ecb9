import type { Dayjs } from '@core/utilities/dates';
import type { Register } from '@model/register/register';
import type { UserScheduleRange } from '@model/staff/user-schedule-range';
import { atMinute, MINUTES_PER_DAY, type Step } from './wall-clock';

/** One row of a column. */
export interface TimeInterval {
  time: Dayjs;
  /** It has a darker line, and a label in the ruler. */
  isMain: boolean;
  isWorking: boolean;
}

export type Roster = readonly Pick<UserScheduleRange, 'UserId' | 'DayOfWeek' | 'ShiftsList'>[];

const ROWS_PER_MAIN: Record<Step, number> = { 5: 3, 10: 3, 15: 4, 30: 2 };

function rowsOf(day: Dayjs, step: Step, isWorking: (minute: number) => boolean): TimeInterval[] {
  return Array.from({ length: MINUTES_PER_DAY / step }, (_, row) => ({
    time: atMinute(day, row * step),
    isMain: row % ROWS_PER_MAIN[step] === 0,
    isWorking: isWorking(row * step),
  }));
}

/** A day's rows, working in the register's hours. One that closes at midnight has 0 for its last. */
export function createRegisterTimeIntervals(day: Dayjs, step: Step, hours?: Pick<Register, 'StartHour' | 'EndHour'>) {
  return rowsOf(
    day,
    step,
    (minute) => !!hours && hours.StartHour * 60 <= minute && minute < (hours.EndHour || 24) * 60,
  );
}

/** A day's rows, working in one person's shifts. */
export function createIntervals(day: Dayjs, step: Step, ranges: Roster = []) {
  const shifts = ranges.find(({ DayOfWeek }) => DayOfWeek === day.day())?.ShiftsList ?? [];
  return rowsOf(day, step, (minute) =>
    shifts.some((shift) => shift.FromHour * 60 + shift.FromMin <= minute && minute < shift.ToHour * 60 + shift.ToMin),
  );
}
