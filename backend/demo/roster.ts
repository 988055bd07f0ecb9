import type { CompanyContext } from '../frame/context';
import { scheduleRanges } from '../staff/schedules';

const MONDAY_TO_SATURDAY = [1, 2, 3, 4, 5, 6];
const FIRST_DAY = '2020-01-01T00:00:00.000Z';
const SHIFTS = JSON.stringify([{ FromHour: 9, FromMin: 0, ToHour: 17, ToMin: 0 }]);

export interface Team {
  userIds: string[];
  storeIds: string[];
}

/** Who works where on a weekday: nobody on Sundays, else everybody, taking turns in the stores. */
export function postingsOn(weekday: number, { userIds, storeIds }: Team): { UserId: string; storeId: string }[] {
  if (!MONDAY_TO_SATURDAY.includes(weekday)) return [];
  return userIds.map((UserId, index) => ({ UserId, storeId: storeIds[(index + weekday) % storeIds.length] }));
}

/** Nine to five, since before the first order. */
export function addRoster(context: CompanyContext, team: Team): void {
  const always = { CompanyId: context.companyId, IsWorking: true, StartDate: FIRST_DAY, EndDate: null, Shifts: SHIFTS };
  for (const DayOfWeek of MONDAY_TO_SATURDAY) {
    for (const { UserId, storeId } of postingsOn(DayOfWeek, team)) {
      scheduleRanges.create({ ...context, storeId }, { ...always, UserId, DayOfWeek });
    }
  }
}
