/*
 * Merges the free starts of several staff members into one week of slots. `weekOfSlots` picks the
 * rosters of the wanted staff and reads their shifts day by day; `slotsOn` turns these into
 * moments and asks the caller's `openings` for the starts in each shift. The caller thus decides
 * how long a booking is and how many fit, while this code drops starts that are too early and
 * joins equal ones.
 */
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { NameValue } from '@core/utilities/name-value';
import { weekDaysFrom } from '@core/utilities/weeks';
import { parseList } from '../json-twins';
import type { Shift, TimeSlot } from '../staff/user-schedule-range';
import type { Booking, Opening, Span } from './openings';

/** The rosters of one week, and the time that is taken in it. */
export interface WeekSchedule {
  ScheduleRanges: { UserId: string; DayOfWeek: number; Shifts?: string }[];
  Bookings: Booking[];
}

export interface DaySchedule {
  DayOfWeek: number;
  DayShortName: string;
  StartDate: Dayjs;
  /** Somebody has a shift. */
  IsWorking: boolean;
  TimeSlots: TimeSlot[];
}

export interface SlotSearch {
  /** Only later starts are offered. */
  earliest: Dayjs;
  userIds: readonly string[];
  openings(shift: Span, bookings: Booking[], userId: string): Opening[];
}

/** The seven days from `weekStart` with the slots of all the staff merged; none when nobody has a roster. */
export function weekOfSlots(weekStart: Dayjs, schedule: WeekSchedule, search: SlotSearch): DaySchedule[] {
  const ranges = schedule.ScheduleRanges.filter(({ UserId }) => search.userIds.includes(UserId));
  const userIds = [...new Set(ranges.map(({ UserId }) => UserId))];
  if (!userIds.length) return [];

  return weekDaysFrom(weekStart.day()).map(({ Key: DayShortName, NumberValue: DayOfWeek }, index) => {
    const day = weekStart.add(index, 'day');
    const rosters = userIds.map((userId) => ({
      userId,
      shifts: parseList<Shift>(
        ranges.find((range) => range.UserId === userId && range.DayOfWeek === DayOfWeek)?.Shifts,
      ),
    }));
    // Stays true on a fully booked day, when `TimeSlots` is empty, so a full day can be told from
    // one without shifts.
    const IsWorking = rosters.some(({ shifts }) => shifts.length > 0);
    const TimeSlots = slotsOn(day, rosters, schedule, search);
    return { DayOfWeek, DayShortName, StartDate: day, IsWorking, TimeSlots };
  });
}

function slotsOn(
  day: Dayjs,
  rosters: { userId: string; shifts: Shift[] }[],
  { Bookings }: WeekSchedule,
  search: SlotSearch,
): TimeSlot[] {
  // Seconds and milliseconds of `weekStart` are kept, and so end up in the starts by which slots
  // are merged.
  const at = (hour: number, minute: number) => day.hour(hour).minute(minute).valueOf();
  const slots = new Map<number, TimeSlot>();
  for (const { userId, shifts } of rosters) {
    // Those of other days too: an appointment can run past midnight.
    const bookings = Bookings.filter(({ BookingWith }) => BookingWith === userId);
    const openings = shifts.flatMap(({ FromHour, FromMin, ToHour, ToMin }) =>
      search.openings({ from: at(FromHour, FromMin), to: at(ToHour, ToMin) }, bookings, userId),
    );
    for (const { start, free, capacity } of openings.filter(({ start }) => start > search.earliest.valueOf())) {
      // The key is the exact millisecond: two people free at 9:00 share one slot with two entries,
      // while 9:00 and 9:05 stay apart.
      const slot = slots.get(start) ?? { Time: dayjs(start), AvailableUsers: [] };
      slot.AvailableUsers.push(new NameValue({ Key: userId, NumberValue: free, NumberValue2: capacity }));
      slots.set(start, slot);
    }
  }
  // The map is in order of staff, then shift, so a second person's 9:30 would otherwise follow the
  // first one's 10:00.
  return [...slots.values()].sort((a, b) => a.Time.diff(b.Time));
}
