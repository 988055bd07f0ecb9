/*
 * Checks the figures and the verdict that updateDailySummary gives for a fixed Monday. The helpers
 * build a small roster and staff, and summaryOf fills in defaults that a case may override through
 * day and workplace. The first test goes through the verdicts, the second through the sums for
 * lines and categories.
 */
import { dayjs } from '@core/utilities/dates';
import type { StoreUser } from '@model/access/store-user';
import { line, openShop } from '@model/transaction/testing/shop';
import type { Transaction } from '@model/transaction/transaction';
import { expect, it } from 'vitest';
import { updateDailySummary, type Workplace } from './daily-summary';

const MONDAY = dayjs('2031-03-03');
const shift = (UserId: string, FromHour: number, ToHour: number) => ({
  UserId,
  DayOfWeek: 1,
  ShiftsList: [{ FromHour, FromMin: 0, ToHour, ToMin: 0 }],
});
/**
 * The parameter reaches the inner User alone; the store user around it stays active, so the case
 * of somebody who has left rests on that inner flag.
 */
const person = (UserId: string, ProductionCapacity: number, IsActive = true) =>
  ({ UserId, IsActive: true, User: { DisplayName: UserId, ProductionCapacity, IsActive } }) as StoreUser;
const KIM = person('kim', 50);

/** Sam gives 480 minutes and Kim 60. */
function summaryOf(sales: Transaction[], day = {}, workplace: Partial<Workplace> = {}) {
  return updateDailySummary(
    { day: MONDAY, bookings: sales.map((transaction) => ({ transaction })), ...day },
    {
      ranges: [shift('sam', 9, 17), shift('sam', 18, 20), shift('kim', 10, 12)],
      storeUsers: [person('sam', 100), KIM, person('off', 100)],
      categories: [{ CategoryId: 'alter', Name: 'Alterations' }],
      saleMinutes: 0,
      now: MONDAY.hour(15),
      ...workplace,
    },
  );
}

// Of the 540 minutes, 500 due and 40 for the sale just fit, and 41 do not. At three o'clock Sam
// has 120 minutes left and Kim's shift is over.
it.each<[string, number, object, Partial<Workplace>, number, string]>([
  ['just enough', 500, {}, { saleMinutes: 40 }, 540, 'Normal'],
  ['a minute short for the sale', 500, {}, { saleMinutes: 41 }, 540, 'Do not book'],
  ['too much', 541, {}, {}, 540, 'Overbooked'],
  ['today at three', 100, { isToday: true }, {}, 120, 'Normal'],
  ['a day gone by, with work left', 1, { isPreviousDay: true }, {}, 0, 'Overbooked'],
  ['a day gone by, with none', 0, { isPreviousDay: true }, {}, 0, 'Do not book'],
  ['no shifts at all', 10, {}, { ranges: [] }, 0, 'Do not book'],
  ['the shifts of somebody who has left', 61, {}, { storeUsers: [person('sam', 100, false), KIM] }, 60, 'Overbooked'],
  ['only strangers’ shifts', 10, {}, { storeUsers: [] }, 0, 'Overbooked'],
])('judges %s', (_, TurnaroundTimeMinutes, day, workplace, totalAvailable, status) => {
  const due = openShop().sale([line(5, { TurnaroundTimeMinutes })], { Id: 1 });
  expect(summaryOf([due], day, workplace)).toMatchObject({ totalAvailable, status });
});

it('counts what is left of each line, and the unsaved sale only among the categories', () => {
  const { sale } = openShop();
  const work = (CategoryId: string | null) =>
    line(10, { CategoryId, Quantity: 2, TurnaroundTimeMinutes: 50, ProgressTracking: true });
  // A line with a negative quantity, which must add neither minutes nor money.
  const comesBack = { ...work('alter'), Quantity: -3 };
  // Being 40 percent done as a whole leaves 0.6 of each line: 2 x 50 minutes become 60, and 2 x 10
  // become 12. The unsaved sale adds its full 100 minutes and 20 to "No category", making 160 and
  // 32.
  const partlyDone = sale([work('alter'), work('deleted'), comesBack], { Id: 1, Calc_AveragePercentProcessed: 40 });

  expect(summaryOf([partlyDone, sale([work(null)])])).toMatchObject({
    totalToDoMins: 120,
    totalToDoAmount: 24,
    workingStaffCount: 2,
    categories: [
      { name: 'Alterations', minutes: 60, amount: 12 },
      { name: 'No category', minutes: 160, amount: 32 },
    ],
  });
});
