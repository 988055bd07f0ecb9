import { readingIn } from '@core/state/store-times';
import { dayjs } from '@core/utilities/dates';
import type { Dayjs } from 'dayjs';
import { Entity } from '../entity';

/** One clock-in or clock-out. */
export class TimeLog extends Entity {
  override Controller = 'TimeLogs';
  TimeLogId?: string;
  declare UserId: string;
  StoreId?: string;
  /** True for a clock-in. */
  declare LogType: boolean;
  declare LogDateTime: Dayjs;
  AnotherDayLoggedInDateTime?: string | null;

  /** What the clock of the store showed where it was made. */
  get StoreTime(): Dayjs {
    return readingIn(this.services.stateProvider, this.StoreId, this.LogDateTime);
  }

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // The back-end stamps a new log that has no time.
    if (this.LogDateTime) this.LogDateTime = dayjs(this.LogDateTime);
  }
}
