import type { StoreContext } from '../frame/context';
import { scheduleRanges } from '../staff/schedules';

const MONDAY_TO_SATURDAY = [1, 2, 3, 4, 5, 6];
const SHIFTS = JSON.stringify([{ FromHour: 9, FromMin: 0, ToHour: 17, ToMin: 0 }]);

/** Everybody works from nine to five, but not on Sundays. */
export function addRoster(context: StoreContext, userIds: string[]): void {
  const StartDate = `${context.now.slice(0, 4)}-01-01T00:00:00.000Z`;
  for (const UserId of userIds) {
    for (const DayOfWeek of MONDAY_TO_SATURDAY) {
      scheduleRanges.create(context, { UserId, DayOfWeek, IsWorking: true, StartDate, EndDate: null, Shifts: SHIFTS });
    }
  }
}
