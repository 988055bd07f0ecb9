/*
 * Works out how much work is due on a calendar day and whether the staff can take on more.
 * updateDailySummary measures each kept line with leftOf, adds up the saved ones, weighs them
 * against the shift minutes from minutesLeft, and lets workloadStatus judge; byCategory splits the
 * same work by category. Nothing passed in is changed.
 */
import type { Dayjs } from '@core/utilities/dates';
import { EmptyGuid } from '@core/utilities/guid';
import { isActive, type StoreUser } from '@model/access/store-user';
import type { Category } from '@model/catalogue/category';
import { type Shift, workingMinutes } from '@model/staff/user-schedule-range';
import { numeric, sumOf } from '@model/transaction/line-amounts';
import { unitsLeft } from '@model/transaction/progress';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { workloadStatus } from '@www/counter/checkout/workload/day-workload';
import type { ScheduleColumn } from '../grid/schedule-columns';
import type { Roster } from '../grid/time-intervals';
import { minuteOfDay } from '../grid/wall-clock';

type Column = Pick<ScheduleColumn, 'day' | 'isToday' | 'isPreviousDay'> & { bookings: { transaction: Transaction }[] };

export interface Workplace {
  ranges: Roster;
  /** Of the store whose calendar is shown. */
  storeUsers: readonly StoreUser[];
  categories: readonly Pick<Category, 'CategoryId' | 'Name'>[];
  /** What the sale at the counter would add. */
  saleMinutes: number;
  now: Dayjs;
}

/** What is left to do of the work due on a column's day, against the minutes that the staff can give. */
export function updateDailySummary(column: Column, workplace: Workplace) {
  const work = column.bookings.flatMap(({ transaction }) =>
    transaction.keptLines.map((line) => leftOf(transaction, line)),
  );
  // The sale at the counter reaches the status through saleMinutes, so adding its lines here as
  // well would count it twice. The split by category does include them.
  const saved = work.filter(({ isSaved }) => isSaved);
  const totalToDoMins = sumOf(saved, ({ minutes }) => minutes);

  const ranges = workplace.ranges.filter(({ DayOfWeek }) => DayOfWeek === column.day.day());
  const workingStaff = workplace.storeUsers.filter(isActive).flatMap(({ UserId, User }) => {
    // Takes the person's first range for the day; somebody without one is not working and drops
    // out.
    const range = ranges.find((other) => other.UserId === UserId);
    if (!range) return [];
    // The capacity is a percentage: a shift of 120 minutes at 50 gives 60.
    const minutes = (minutesLeft(range.ShiftsList, column, workplace.now) * numeric(User.ProductionCapacity)) / 100;
    return { name: User.DisplayName, minutes };
  });
  const totalAvailable = sumOf(workingStaff, ({ minutes }) => minutes);
  const status = workloadStatus(totalAvailable, totalToDoMins, workplace.saleMinutes);
  // Without a range for the day it is closed, whatever is due. With ranges but no minutes to give,
  // a Normal status would invite bookings, so that is closed too, while Overbooked stays to show
  // the work left over.
  const isClosed = !ranges.length || (!totalAvailable && status === 'Normal');

  return {
    totalToDoMins,
    totalToDoAmount: sumOf(saved, ({ amount }) => amount),
    categories: byCategory(work, workplace.categories),
    workingStaff,
    workingStaffCount: workingStaff.length,
    totalAvailable,
    status: isClosed ? 'Do not book' : status,
  };
}

/** A transaction that was processed as a whole has no processes on its lines. */
function detailPercentProcessed(transaction: Transaction, line: TransactionDetail): number {
  // As soon as one line has processes, the lines' own percentages are used instead.
  const isWhole =
    transaction.AveragePercentProcessed > 0 &&
    transaction.TransactionDetails.every(({ Processes }) => !Processes.length);
  return (isWhole ? transaction : line).AveragePercentProcessed;
}

function leftOf(transaction: Transaction, line: TransactionDetail) {
  // A line that is 40 percent done has a share of 0.6 left, so two units of 50 minutes come to 60.
  const share = (100 - detailPercentProcessed(transaction, line)) / 100;
  return {
    isSaved: !!transaction.Id,
    categoryId: line.CategoryId,
    amount: line.ProgressTracking ? line.PriceXQuantityXAmount * share : 0,
    minutes: numeric(line.TurnaroundTimeMinutes) * unitsLeft(line) * share,
  };
}

function byCategory(work: ReturnType<typeof leftOf>[], categories: Workplace['categories']) {
  const names = new Map(categories.map(({ CategoryId, Name }) => [CategoryId, Name]));
  const buckets = new Map<string, { name: string; amount: number; minutes: number }>();
  for (const { categoryId, amount, minutes } of work) {
    // Lines without a category, or with one that is not in the list, share a single bucket.
    const id = categoryId && names.has(categoryId) ? categoryId : EmptyGuid;
    const sum = buckets.get(id) ?? { name: names.get(id) ?? 'No category', amount: 0, minutes: 0 };
    buckets.set(id, { name: sum.name, amount: sum.amount + amount, minutes: sum.minutes + minutes });
  }
  return [...buckets.values()];
}

function minutesLeft(shifts: readonly Shift[], { isToday, isPreviousDay }: Column, now: Dayjs): number {
  // A past day has no time left to give, and a later one gives its whole shifts.
  if (!isToday) return isPreviousDay ? 0 : workingMinutes([{ ShiftsList: shifts }]);
  // Today a shift counts from its start or from now, whichever is later: at 15:00, 9 to 17 leaves
  // 1020 - 900 = 120 minutes, while 10 to 12 would give -180 and is held at 0.
  return sumOf(shifts, ({ FromHour, FromMin, ToHour, ToMin }) =>
    Math.max(0, ToHour * 60 + ToMin - Math.max(FromHour * 60 + FromMin, minuteOfDay(now))),
  );
}
