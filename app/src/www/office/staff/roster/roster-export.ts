/*
 * Builds a table of strings: a heading row, then a row per user with four personal columns and a
 * cell for each entry of `DaySchedules`. `weekDayNames` must follow the order of those entries, or
 * the days end up under the wrong headings.
 */
import { getTimeFromMins } from '@core/utilities/times';
import type { User } from '@model/company/user';
import { NO_SCHEDULE, shiftText } from '@model/staff/time-table';
import type { UserScheduleRange } from '@model/staff/user-schedule-range';

export function prepareData(
  users: readonly User[],
  weekDayNames: readonly string[],
  nameOfStore: (storeId?: string) => string,
): string[][] {
  // Shift texts are joined by a hyphen and followed by the store, while a day off gets the fixed
  // text alone.
  const cellOf = ({ IsWorking, ShiftsList, StoreId }: UserScheduleRange) =>
    IsWorking ? `${ShiftsList.map(shiftText).join('-')}; Store: ${nameOfStore(StoreId)}` : NO_SCHEDULE;
  return [
    ['Employee', 'Employee ref', 'Job title', 'Total', ...weekDayNames],
    ...users.map((user) => [
      user.DisplayName,
      user.EmployeeRef ?? '',
      user.JobTitle ?? '',
      getTimeFromMins(user.totalWorkingMins ?? 0),
      ...user.DaySchedules.map(cellOf),
    ]),
  ];
}
