import { type Dayjs, dayjs } from '@core/utilities/dates';
import { giveTime } from '../booking/appointment-time';
import { isTimed } from '../catalogue/turnaround';
import type { Store } from '../store/store';
import { sumOf } from './line-amounts';
import { isWork, minutesLeft } from './progress';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';

// Which lines of an order take somebody's time in its appointment, when the work of each begins, and how long it takes.

const DEFAULT_BOOKING_MINUTES = 15;
/** Less is the amount of something that is sold by the session. */
const SHORTEST_BOOKING_MINUTES = 5;
const OFF_THE_CALENDAR = { BookingDateTime: null, BookingWith: null };

/** As a line holds it. */
export interface Slot {
  BookingDateTime: Dayjs;
  BookingWith: string | null;
}

/** What comes from stock, is charged on top or goes with something else. */
function isExtra(line: TransactionDetail): boolean {
  const { CalculatecPricePercentage, IsAddOn, StockTracking } = line.Item;
  return !isWork(line) && !!(CalculatecPricePercentage || IsAddOn || StockTracking);
}

/**
 * A service that nobody tracks looks just like goods. It may be one unless it stands beside work that tells its own time. What
 * was stored without time, beside work that had some, was goods, also on a copy of its order: only the back-end stamps `StoreId`.
 */
function takesTime(line: TransactionDetail, beside: readonly TransactionDetail[]): boolean {
  if (isWork(line)) return true;
  if (isExtra(line) || beside.some((other) => isTimed(other.Item))) return false;
  return !line.StoreId || !beside.some((other) => other.StoreId && isWork(other));
}

/** Goods take time when they are all that somebody comes for. */
function servicesAmong<Line extends TransactionDetail>(lines: readonly Line[]): readonly Line[] {
  const services = lines.filter((line) => takesTime(line, lines));
  return services.length ? services : lines;
}

/** Once the customer has come, or pays, what is added is what they take home. */
function mayOrderServices({ BookingDateTime, isBeingConverted, TransactionDetails: lines }: Transaction): boolean {
  return !isBeingConverted && (!lines.some(({ Id }) => Id) || !!BookingDateTime?.isAfter());
}

/** The lines that have a booking, earliest first. */
export function bookedLines(lines: readonly TransactionDetail[]) {
  return lines
    .filter((line): line is TransactionDetail & { BookingDateTime: Dayjs } => !!line.BookingDateTime)
    .sort((a, b) => a.BookingDateTime.valueOf() - b.BookingDateTime.valueOf());
}

/** What was planned for a day that has gone by since. A visit or a trip that was entered once it was over stays. */
export function hasLapsed({ TransactionDateTime }: Transaction, time: Dayjs | null | undefined): boolean {
  return !!time?.isBefore(dayjs(), 'day') && !time.isBefore(TransactionDateTime);
}

/** Until it is an order, a booking can wait in the cart, or be parked, for days. Nothing of it may stand on a day gone by. */
export function isScheduled(sale: Transaction): boolean {
  const booked = bookedLines(sale.TransactionDetails);
  const isPlaced = sale.TransactionStatuses.length > 0;
  return booked.length > 0 && (isPlaced || !booked.some((line) => hasLapsed(sale, line.BookingDateTime)));
}

/**
 * Changes how long booked lines take, or takes some off the sale. What the same person was to do straight after one of them
 * still comes straight after what is left, so an appointment keeps its start.
 * @param options `isForAll`: so does what others do, since their customer sits in one chair at a time
 */
export function keepInTurn(sale: Transaction, change: () => unknown, { isForAll = false } = {}): void {
  const booked = bookedLines(sale.TransactionDetails).map((line) => ({
    line,
    start: line.BookingDateTime,
    staff: line.BookingWith,
    minutes: minutesUntilNext(line),
  }));
  change();
  const minutesNow = (line: TransactionDetail) => (sale.TransactionDetails.includes(line) ? minutesUntilNext(line) : 0);
  let moved = 0;
  booked.forEach(({ line, start, staff }, index) => {
    const previous = index > 0 && booked[index - 1];
    const gap = previous && (isForAll || previous.staff === staff) && start.diff(previous.start, 'minute');
    // What was booked online and takes no time begins together with the next one.
    if (gap !== 0) moved = previous && gap === previous.minutes ? moved + minutesNow(previous.line) - gap : 0;
    if (moved) line.BookingDateTime = line.BookingDateTime?.add(moved, 'minute');
  });
}

/** What comes back leaves its time to what is taken in exchange. */
function minutesUntilNext({ TotalTurnaroundMinutes: minutes }: TransactionDetail): number {
  return Math.max(0, minutes || DEFAULT_BOOKING_MINUTES);
}

/** Books a line that comes onto the sale after what is there. Goods hold the hour only until a service takes it over. */
export function bookNext(sale: Transaction, line: TransactionDetail): void {
  const lines = sale.TransactionDetails;
  if (lines.length && !isWork(line) && !mayOrderServices(sale)) return;
  const booked = bookedLines(lines);
  const beside = [...booked, line];
  if (booked.length && !takesTime(line, beside)) return;
  const latest = booked.findLast((other) => takesTime(other, beside)) ?? booked.findLast((other) => !isExtra(other));
  // Services that were taken off the calendar leave nothing to follow. What was stored without time has never stood there.
  const isOff = (other: TransactionDetail) => isWork(other) || (!other.StoreId && takesTime(other, beside));
  if (!latest && lines.some((other) => !other.BookingDateTime && isOff(other))) return;
  if (!latest) for (const extra of booked) Object.assign(extra, OFF_THE_CALENDAR);
  const { BookingDateTime, BookingWith } = latest ?? sale;
  line.BookingDateTime = BookingDateTime?.add(latest ? minutesUntilNext(latest) : 0, 'minute');
  line.BookingWith = BookingWith || sale.BookingWith;
}

/** Books the whole sale on a slot: what takes time follows each other from there on. */
export function bookOn({ TransactionDetails: lines }: Transaction, { BookingDateTime, BookingWith }: Slot): void {
  for (const line of lines) Object.assign(line, OFF_THE_CALENDAR);
  let next = BookingDateTime;
  for (const line of servicesAmong(lines)) {
    Object.assign(line, { BookingDateTime: next, BookingWith });
    next = next.add(minutesUntilNext(line), 'minute');
  }
}

/** A duration that somebody has set stays. */
export function giveBookedTime(sale: Transaction, store: Store | undefined): void {
  if (!store) return;
  const booked = bookedLines(sale.keptLines);
  const isSet = (line: TransactionDetail) => line.TotalTurnaroundMinutes >= SHORTEST_BOOKING_MINUTES;
  if (booked.some((line) => isTimed(line.Item) && isSet(line))) return;
  const services = servicesAmong(booked).filter((line) => !isSet(line));
  const { AppointmentSettings, ProductionPerHour: productionPerHour } = store;
  const diary = {
    interval: AppointmentSettings.Interval,
    productionPerHour,
    itemOf: ({ Item }: TransactionDetail) => Item,
  };
  keepInTurn(sale, () => giveTime(services, diary), { isForAll: true });
}

/**
 * An order's own booking is that of its first line that has one. Before it is complete it may have the time of a free slot,
 * which its first item will take over, and a list row may lack its lines.
 */
export function followBookedLines(sale: Transaction, { isComplete = false } = {}): void {
  const lines = sale.keptLines;
  const booked = bookedLines(lines).at(0);
  if (!booked && isComplete && sale.TransactionDetails.length)
    sale.BookingDateTime = sale.BookingEndDateTime = sale.BookingWith = null;
  if (!booked) return;
  sale.BookingDateTime = booked.BookingDateTime;
  sale.BookingEndDateTime = booked.BookingDateTime.add(sumOf(lines, minutesLeft), 'minute');
  if (booked.BookingWith) sale.BookingWith = booked.BookingWith;
}
