import { dayjs, type Dayjs } from '@core/utilities/dates';

/** What a host may bind to a picker. */
export type DateValue = Dayjs | Date | string | null | undefined;

export function toDateTime(value: DateValue): Dayjs | null {
  const date = value ? dayjs(value) : null;
  return date?.isValid() ? date : null;
}

/** Midnight of the value's own calendar day, also for a value kept in UTC. */
export function toLocalDay(value: DateValue): Dayjs | null {
  const date = toDateTime(value);
  return date && dayjs(date.format('YYYY-MM-DD'));
}

export function atTime(day: Dayjs, hour: number, minute: number): Dayjs {
  return day.startOf('day').hour(hour).minute(minute);
}
