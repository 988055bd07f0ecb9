import { assignCopy } from '@core/storage/assign-copy';

/** A time after some start, as `Utilities.getDelay` works it out. Weekdays run from 0 (Sunday) to 6. */
export class Delay {
  Days = 0;
  Hours = 0;
  Minutes = 0;
  SkipDays: number[] = [];
  /** The weekday to move to; -1 for none. */
  FixedDay = -1;
  /** The time of day to move to; none when hour and minute are both 0. */
  FixedHour = 0;
  FixedMinute = 0;
  /** Skipped days count towards `Days`. */
  IncludeSkipDays = true;

  copyFrom(source: object | null | undefined): this {
    return assignCopy(this, source);
  }
}
