import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import { RecipientType } from '../templates/recipient-type';
import { isWork } from './progress';
import type { TransactionFacts } from './transaction-facts';
import { TransactionStatusCode as Status } from './transaction-status';

const MINUTE_MS = 60_000;

/** The times that a message about an order can count from. */
type Time = 'done' | 'due' | 'expiry' | 'booking' | 'appointment' | 'pickup' | 'delivery';
export type MessageTimes = Partial<Record<Time, Dayjs | null>>;

/** Whom the messages about an order went to, and the times that they count from, in milliseconds. */
export interface Told {
  customerId?: string;
  times: Partial<Record<Time, number>>;
  /** Unknown where an older version has noted the rest. */
  staff?: ReturnType<typeof staffOf>;
  /** It was voided or returned, if only in part, and nobody was to be reminded of that any more. */
  isReversed?: boolean;
  /** Nothing of it is left, and nothing more is to be sent about it. */
  isGone?: boolean;
  /** Nobody is to be asked to come for the goods any more. */
  isCollected?: boolean;
}

/** None once there is nothing left to come for. */
export function timesOf(order: TransactionFacts): MessageTimes {
  if (order.isWithdrawn) return {};
  const hasAppointment = order.keptLines.some((line) => isWork(line) && line.BookingDateTime);
  return {
    done: order.TransactionStatuses.find((row) => row.Status === Status.DONE)?.StatusDateTime,
    due: order.DueDateTime,
    // Nobody need hurry with a quote that has become an invoice.
    expiry: order.TransactionType === TransactionType.Quote ? order.ExpirationDateTime : null,
    booking: order.BookingDateTime,
    appointment: hasAppointment ? order.BookingDateTime : null,
    pickup: order.PickupDateTime,
    delivery: order.DeliveryDateTime,
  };
}

/** The users whom the templates for staff address. */
export function staffOf({ TransactionDetails, PickupBy, DeliveryBy }: TransactionFacts) {
  return {
    [RecipientType.AllocatedTo]: TransactionDetails.find((line) => line.BookingWith)?.BookingWith,
    [RecipientType.PickupBy]: PickupBy,
    [RecipientType.DeliveryBy]: DeliveryBy,
  };
}

export function toldOf(order: TransactionFacts): Told {
  const times = Object.entries(timesOf(order)).flatMap(([name, time]) =>
    time ? [[name, Math.floor(time.valueOf() / MINUTE_MS) * MINUTE_MS]] : [],
  );
  return {
    customerId: order.Customer?.ContactId,
    times: Object.fromEntries(times) as Told['times'],
    staff: staffOf(order),
    ...(order.isReversed && { isReversed: true }),
    ...(order.isWithdrawn && { isGone: true }),
    ...(order.IsCollectedByCustomer && { isCollected: true }),
  };
}
