import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import { isTimed } from '../catalogue/turnaround';
import { withExclusiveTaxes } from './line-amounts';
import { insertionIndex } from './line-groups';
import { giveLinesOwnPrices } from './own-prices';
import { isWork } from './progress';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';

const DEFAULT_BOOKING_MINUTES = 15;

/** On a return, the lines with an order number come back, and the others are taken in exchange. */
export function isOfReturnedSale({ returnedSale }: Transaction, { Id }: TransactionDetail): boolean {
  return !!returnedSale && !!Id;
}

/** Puts a line on the sale, or more of what comes from stock onto its line. Gives the line that it is on. */
export function addLine(sale: Transaction, line: TransactionDetail): TransactionDetail {
  const lines = sale.TransactionDetails;
  if (sale.returnedSale && lines.every((other) => isOfReturnedSale(sale, other))) giveLinesOwnPrices(sale);
  const sameGoods = lines.find((other) => isMoreOf(other, line, sale));
  if (sameGoods) {
    sameGoods.Quantity += line.Quantity;
    return sameGoods;
  }
  if (!line.BookingDateTime || !line.BookingWith) bookNext(sale, line);
  lines.splice(insertionIndex(lines, line), 0, line);
  return line;
}

/** The same goods by the piece, at the same price and in the same group. What was ordered before keeps its own terms. */
function isMoreOf(present: TransactionDetail, line: TransactionDetail, { TransactionStatuses }: Transaction): boolean {
  const wasOrdered = !!present.Id && TransactionStatuses.length > 0;
  return (
    !wasOrdered &&
    !!line.Item?.StockTracking &&
    !line.Item.SoldBy &&
    present.ItemId === line.ItemId &&
    present.GroupId === line.GroupId &&
    withExclusiveTaxes(present.Price, present) === withExclusiveTaxes(line.Price, line)
  );
}

/** The lines that have a booking, earliest first. */
export function bookedLines(lines: readonly TransactionDetail[]) {
  return lines
    .filter((line): line is TransactionDetail & { BookingDateTime: Dayjs } => !!line.BookingDateTime)
    .sort((a, b) => a.BookingDateTime.valueOf() - b.BookingDateTime.valueOf());
}

/**
 * Changes how long booked lines take, or takes some off the sale. What the same person was to do straight after one of them
 * still comes straight after what is left, so an appointment keeps its start.
 */
export function keepInTurn(sale: Transaction, change: () => unknown): void {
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
    const gap = previous && previous.staff === staff && start.diff(previous.start, 'minute');
    // What was booked online and takes no time begins together with the next one.
    if (gap !== 0) moved = previous && gap === previous.minutes ? moved + minutesNow(previous.line) - gap : 0;
    if (moved) line.BookingDateTime = line.BookingDateTime?.add(moved, 'minute');
  });
}

/** What comes back leaves its time to what is taken in exchange. */
function minutesUntilNext({ TotalTurnaroundMinutes: minutes }: TransactionDetail): number {
  return Math.max(0, minutes || DEFAULT_BOOKING_MINUTES);
}

function bookNext(sale: Transaction, line: TransactionDetail): void {
  const lines = sale.TransactionDetails;
  const booked = bookedLines(lines);
  const latest = booked.findLast(isWork) ?? booked.at(-1);
  // Lines that were taken off the calendar leave nothing to follow. A fee does not count when its work is exchanged.
  if (!latest && (isWork(line) ? lines.some(isWork) : lines.length)) return;
  if (!isWork(line) && (line.Item.IsAddOn || !mayBeService(sale, latest))) return;
  const { BookingDateTime, BookingWith } = latest ?? sale;
  line.BookingDateTime = BookingDateTime?.add(latest ? minutesUntilNext(latest) : 0, 'minute');
  line.BookingWith = BookingWith || sale.BookingWith;
}

/**
 * What takes no time itself is a tip or a shampoo, beside work and on a bill. Where no item tells its time, it may be another
 * service, also after one whose minutes were typed.
 */
function mayBeService({ TransactionDetails, TransactionType: type }: Transaction, latest?: TransactionDetail): boolean {
  const isBill = type !== TransactionType.Booking && TransactionDetails.some(({ Id }) => Id);
  return !isBill && !(latest && isWork(latest) && (latest.Id || isTimed(latest.Item)));
}
