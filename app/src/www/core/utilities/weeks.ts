import { dayjs, type Dayjs } from './dates';

const DAY_NAMES = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

export interface WeekDay {
  Name: string;
  /** The three-letter name. */
  Key: string;
  /** 0 is Sunday. */
  NumberValue: number;
}

export function weekDaysFrom(firstDay: number): WeekDay[] {
  const days = DAY_NAMES.map((Name, NumberValue) => ({ Name, Key: Name.slice(0, 3), NumberValue }));
  return [...days.slice(firstDay), ...days.slice(0, firstDay)];
}

export function startOfWeek(date: Dayjs | Date | string, firstDay: number): Dayjs {
  const day = dayjs(date).startOf('day');
  // Where the clocks go forward at midnight, that day begins at 1:00 AM, and the others do not.
  return day.subtract((day.day() - firstDay + 7) % 7, 'day').startOf('day');
}
