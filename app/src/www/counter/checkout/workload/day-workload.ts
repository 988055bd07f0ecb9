/*
 * Pure calculations behind the workload card: the production minutes a day's staff can give, and
 * how they compare with the work.
 */
import { isActive, type StoreUser } from '@model/access/store-user';
import { sumOf } from '@model/transaction/line-amounts';
import { type UserScheduleRange, workingMinutes } from '@model/staff/user-schedule-range';

type Schedule = Pick<UserScheduleRange, 'UserId' | 'DayOfWeek' | 'ShiftsList'>;

export interface DayStaff {
  /** Display names, in the order of the store's users. */
  working: string[];
  /** Production minutes. */
  totalAvailable: number;
}

/**
 * Uses the first schedule row for user and weekday. 480 working minutes at a capacity of 80 give
 * 384; without a capacity the user is still listed, with 0 minutes.
 */
export function staffOfDay(users: readonly StoreUser[], schedules: readonly Schedule[], weekday: number): DayStaff {
  const onDuty = users.filter(isActive).flatMap(({ UserId, User }) => {
    const schedule = schedules.find((row) => row.UserId === UserId && row.DayOfWeek === weekday);
    return schedule
      ? { name: User.DisplayName, minutes: (workingMinutes([schedule]) * (User.ProductionCapacity ?? 0)) / 100 }
      : [];
  });
  return { working: onDuty.map(({ name }) => name), totalAvailable: sumOf(onDuty, ({ minutes }) => minutes) };
}

/**
 * With 400 available and 390 to do, a sale of 10 is still normal, one of 20 is not.
 */
export function workloadStatus(available: number, toDo: number, thisSale: number) {
  if (available < toDo) return 'Overbooked';
  return available < toDo + thisSale ? 'Do not book' : 'Normal';
}
