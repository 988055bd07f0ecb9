import type { Dayjs } from '@core/utilities/dates';

export const ROW_HEIGHT = 23;
export const MINUTES_PER_DAY = 1440;

/** The minutes that one row stands for. */
export type Step = 5 | 10 | 15 | 30;

// By the clock on the wall, not by the time gone by: the two differ on the days that the clocks change.

export function minuteOfDay(time: Dayjs): number {
  return time.hour() * 60 + time.minute();
}

/** Minutes below 0, or beyond the day, run into the neighbouring days. */
export function atMinute(day: Dayjs, minutes: number): Dayjs {
  const hours = Math.floor(minutes / 60);
  // Minutes alone would count from the day's start, which is not everywhere midnight.
  return day
    .startOf('day')
    .hour(hours)
    .minute(minutes - hours * 60);
}

export function toPixels(minutes: number, step: number): number {
  return (ROW_HEIGHT * minutes) / step;
}

/** The row that a card dropped at that height snaps to. Exactly half-way goes back. */
export function snappedMinutes(pixels: number, step: Step): number {
  const minutes = Math.floor((pixels * step) / ROW_HEIGHT);
  const rest = minutes % step;
  return minutes - rest + (rest > step / 2 ? step : 0);
}
