import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import { bookedLines } from '@model/transaction/appointment';
import type { Transaction } from '@model/transaction/transaction';

/** What a card of the home page announces. */
export interface NextUp {
  heading: string;
  at: Dayjs;
  status: string;
}

const confirmationOf = ({ Confirmed }: Transaction) => (Confirmed ? 'Confirmed' : 'Unconfirmed');
const getDeliveryStatus = ({ IsDone }: Transaction) => (IsDone ? 'Read for delivery' : 'In progress');

function entries(heading: string, at: Dayjs | null | undefined, status: string): NextUp[] {
  return at ? [{ heading, at, status }] : [];
}

/** Of equal times, the first. */
function earliest(list: NextUp[]): NextUp | undefined {
  return list.toSorted((a, b) => a.at.diff(b.at)).at(0);
}

/** The first that lies ahead. */
function appointmentOf({ BookingDateTime, keptLines }: Transaction): Dayjs | null | undefined {
  return bookedLines(keptLines).find((line) => line.BookingDateTime.isAfter())?.BookingDateTime ?? BookingDateTime;
}

export function nextAppointment(bookings: Transaction[]): NextUp | undefined {
  const standing = bookings.filter((sale) => !sale.isWithdrawn);
  return earliest(standing.flatMap((sale) => entries('Next appointment', appointmentOf(sale), confirmationOf(sale))));
}

/** An order waits for its pickup until the store has made an invoice of it, and then for its delivery. */
export function nextTrip(orders: Transaction[]): NextUp | undefined {
  const ofType = (type: TransactionType) => orders.filter((sale) => sale.TransactionType === type && !sale.isWithdrawn);
  return earliest([
    ...ofType(TransactionType.Invoice).flatMap((sale) =>
      entries('Next delivery', sale.DeliveryDateTime, getDeliveryStatus(sale)),
    ),
    ...ofType(TransactionType.PickupDelivery).flatMap((sale) =>
      entries('Next pick up', sale.PickupDateTime, confirmationOf(sale)),
    ),
  ]);
}
