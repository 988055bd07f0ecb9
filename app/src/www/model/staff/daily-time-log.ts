import type { Dayjs } from 'dayjs';
import type { TimeLog } from './time-log';

/**
 * The whole minutes from the latest clock event of one kind to the events of the other kind that follow it:
 * work runs from a clock-in, a break from a clock-out. A repeated event extends the span; no minute counts twice.
 */
function minutesAfter(opening: boolean, logs: readonly TimeLog[]): number {
  const spans: { start: Dayjs; end: Dayjs }[] = [];
  for (const { LogType, LogDateTime } of logs) {
    const latest = spans.at(-1);
    if (LogType === opening) spans.push({ start: LogDateTime, end: LogDateTime });
    else if (latest) latest.end = LogDateTime;
  }
  return spans.reduce((sum, { start, end }) => sum + end.diff(start, 'minute'), 0);
}

/** One user's clock events of one day, by the clocks of the stores where they were made. */
export class DailyTimeLog {
  /** The weekday name, a blank and the short date. */
  declare Date: string;
  declare UserId: string;
  TimeLogs: TimeLog[] = [];
  TotalWorkMinutes = 0;
  TotalBreakMinutes = 0;

  constructor(public MinBreakPerDay = 0) {}

  get ClockedIn(): Dayjs | undefined {
    return this.#firstClockIn?.StoreTime;
  }

  get ClockedInStoreId(): string | undefined {
    return this.#firstClockIn?.StoreId;
  }

  get ClockedOut(): Dayjs | undefined {
    return this.#lastClockOut?.StoreTime;
  }

  get ClockedOutStoreId(): string | undefined {
    return this.#lastClockOut?.StoreId;
  }

  calculateTotals(): void {
    this.TimeLogs.sort((a, b) => a.LogDateTime.diff(b.LogDateTime));
    const breakTaken = minutesAfter(false, this.TimeLogs);
    const breakMissed = Math.max(0, this.MinBreakPerDay - breakTaken);
    this.TotalWorkMinutes = Math.max(0, minutesAfter(true, this.TimeLogs) - breakMissed);
    this.TotalBreakMinutes = this.TotalWorkMinutes > 0 ? breakTaken + breakMissed : 0;
  }

  get #firstClockIn(): TimeLog | undefined {
    return this.TimeLogs.find((log) => log.LogType);
  }

  get #lastClockOut(): TimeLog | undefined {
    return this.TimeLogs.filter((log) => !log.LogType).at(-1);
  }
}

/** Several days of one user. */
export class DailyTimeLogGroup {
  declare UserId: string;
  HourlyRate?: number;
  DailyTimeLogs: DailyTimeLog[] = [];
  TotalWorkMinutes = 0;
  TotalBreakMinutes = 0;
  TotalWage?: number;

  calculateTotals(): void {
    this.TotalWorkMinutes = this.DailyTimeLogs.reduce((sum, day) => sum + day.TotalWorkMinutes, 0);
    this.TotalBreakMinutes = this.DailyTimeLogs.reduce((sum, day) => sum + day.TotalBreakMinutes, 0);
  }
}
