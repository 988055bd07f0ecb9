import type { Dayjs } from '@core/utilities/dates';
import type { StoreUser } from '@model/access/store-user';
import type { Register } from '@model/register/register';
import { sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import type { EventType } from '../calendar-request';
import { sideOf, tripOf } from '../trip/trip-side';
import { CalendarBooking } from './calendar-booking';
import { isKept, type KeepRules } from './keep-rules';
import { updateMarginAndWidth } from './overlap-layout';
import { createIntervals, createRegisterTimeIntervals, type TimeInterval } from './time-intervals';
import type { Step } from './wall-clock';

/** One column of the grid: one of the staff, a day of the week, or the whole day. */
export interface ScheduleColumn {
  DisplayName: string;
  day: Dayjs;
  /** On staff columns. */
  UserId?: string;
  StoreUser?: StoreUser;
  /** In the week view. */
  isToday?: boolean;
  isPreviousDay?: boolean;
  timeIntervals: TimeInterval[];
  bookings: CalendarBooking[];
  /** How many cards stand side by side where most coincide. */
  abreast: number;
}

export interface GridSettings extends KeepRules {
  /** In the shop. */
  today: Dayjs;
  /** The day shown, or the first of the week. */
  firstDay: Dayjs;
  step: Step;
  storeUsers: readonly StoreUser[];
  /** The other staff, where nobody has been chosen. They have a column while somebody is booked with them. */
  absentees?: readonly StoreUser[];
  register: Register | undefined;
  isPhone: boolean;
}

interface Entry {
  transaction: Transaction;
  line?: TransactionDetail;
  start: Dayjs | null | undefined;
  minutes: number | null | undefined;
  userId?: string | null;
}

/** The columns, with the transactions' cards laid out in the given order. */
export function buildColumns(transactions: readonly Transaction[], settings: GridSettings): ScheduleColumn[] {
  const entries = transactions.flatMap((transaction) => entriesOf(transaction, settings.eventType));
  const fill = (column: Frame) => {
    const bookings = entries
      .filter((entry) => belongsIn(column, entry, settings))
      .map(
        ({ transaction, line, start, minutes }) =>
          new CalendarBooking(transaction, line, start, settings.step, minutes),
      )
      .filter((card) => isKept(card, settings));
    return { ...column, bookings, abreast: updateMarginAndWidth(bookings) };
  };
  const spare = spareColumns(settings).map(fill);
  return [...emptyColumns(settings).map(fill), ...spare.filter(({ bookings }) => bookings.length)];
}

type Frame = Omit<ScheduleColumn, 'bookings' | 'abreast'>;

function staffColumn(StoreUser: StoreUser, { firstDay: day, step }: GridSettings): Frame {
  const { User, UserId, daySchedules } = StoreUser;
  const timeIntervals = createIntervals(day, step, daySchedules);
  return { DisplayName: User.DisplayName, UserId, StoreUser, day, timeIntervals };
}

/** A customer comes all the same when their tailor has the day off, has left, or was never chosen. */
function spareColumns(settings: GridSettings): Frame[] {
  const { layout, absentees, firstDay: day, step, register } = settings;
  if (layout !== 'staff' || !absentees) return [];
  const timeIntervals = createRegisterTimeIntervals(day, step, register);
  return [
    ...absentees.map((storeUser) => staffColumn(storeUser, settings)),
    { DisplayName: 'Not allocated', day, timeIntervals },
  ];
}

function emptyColumns(settings: GridSettings): Frame[] {
  const { layout, eventType, today, firstDay, step, storeUsers, register, isPhone } = settings;
  if (layout === 'staff') return storeUsers.map((storeUser) => staffColumn(storeUser, settings));
  const dayColumn = (day: Dayjs) => ({ day, timeIntervals: createRegisterTimeIntervals(day, step, register) });
  if (layout === 'store') return [{ ...dayColumn(firstDay), DisplayName: `Transactions by ${eventType} date` }];

  return Array.from({ length: 7 }, (_, index) => firstDay.add(index, 'day')).map((day) => ({
    ...dayColumn(day),
    DisplayName: day.format(isPhone ? 'ddd D MMM' : 'ddd D MMM, YYYY'),
    isToday: day.isSame(today, 'day'),
    isPreviousDay: day.isBefore(today, 'day'),
  }));
}

function entriesOf(transaction: Transaction, eventType: EventType): Entry[] {
  if (eventType === 'booking') {
    return transaction.keptLines.map((line) => ({
      transaction,
      line,
      start: line.BookingDateTime,
      minutes: line.minutesLeft,
      userId: line.BookingWith,
    }));
  }
  const side = sideOf(eventType, transaction);
  if (side) return [{ transaction, ...tripOf(transaction, side) }];
  return [
    {
      transaction,
      start: transaction.DueDateTime,
      minutes: sumOf(transaction.keptLines, (line) => line.minutesLeft),
    },
  ];
}

/** A sale's lines may be booked on any days. All else was loaded for the period, and is placed by its weekday alone. */
function belongsIn({ day, UserId }: Frame, { line, start, userId }: Entry, settings: GridSettings): boolean {
  const { layout, storeUsers, absentees = [] } = settings;
  const isStaff = [...storeUsers, ...absentees].some((storeUser) => storeUser.UserId === userId);
  if (layout === 'staff' && UserId !== (isStaff ? userId : undefined)) return false;
  if (line) return !!start?.isSame(day, 'day');
  return layout !== 'week' || start?.day() === day.day();
}
