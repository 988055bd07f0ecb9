/*
 * Builds employees and worked days from real models for the report tests, so that the code under
 * test meets objects with their own methods.
 */
import { TestBed } from '@angular/core/testing';
import { dayjs } from '@core/utilities/dates';
import type { User } from '@model/company/user';
import { fillAll, filled } from '@model/entity';
import type { DailyTimeLog } from '@model/staff/daily-time-log';
import { entityWorld } from '@model/testing/entity-world';

/**
 * The reset drops what an earlier call set up in `TestBed`, so each call starts from a new world.
 */
function newFactory() {
  TestBed.resetTestingModule();
  return entityWorld({ company: { MinBreakPerDay: 0 } }).factory;
}

/** The name is the id too. */
export function employee(name: string, fields: object = {}): User {
  return filled(newFactory().createUser(), { UserId: name, DisplayName: name, ...fields });
}

/** Days of March 2025, each worked from eight o'clock without a break. */
export function workedDays(UserId: string, days: number[], minutes: number): DailyTimeLog[] {
  const factory = newFactory();
  return days.map((date) => {
    // A clock-in and a clock-out make up the day: 300 minutes run from 08:00 to 13:00.
    const start = dayjs(`2025-03-${date}T08:00`);
    const TimeLogs = fillAll(factory.createTimeLog, [
      { LogType: true, LogDateTime: start.toISOString() },
      { LogType: false, LogDateTime: start.add(minutes, 'minute').toISOString() },
    ]);
    const day = Object.assign(factory.createDailyTimeLog(), { UserId, TimeLogs });
    // Runs after the logs are assigned, since the totals come from them.
    day.calculateTotals();
    return day;
  });
}
