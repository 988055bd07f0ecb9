import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import type { Transaction } from '@model/transaction/transaction';
import type { EventType } from '../calendar-request';

const { Invoice, Quote, Booking, PickupDelivery, DropDelivery } = TransactionType;

/** A day or a week, from its first midnight up to, and without, the one after it. */
export interface Period {
  start: Dayjs;
  end: Dayjs;
}

export function isWithin({ start, end }: Period, time: Dayjs | null | undefined): boolean {
  return !!time && !time.isBefore(start) && time.isBefore(end);
}

/** Whether the sale being worked on has a card in the period. Once it is saved, the back-end says so instead. */
export function isShownUnsaved(sale: Transaction, eventType: EventType, period: Period): boolean {
  const type = sale.TransactionType;
  if (sale.Id) return false;
  if (eventType === 'booking') {
    const isBooked = sale.TransactionDetails.some((line) => isWithin(period, line.BookingDateTime));
    return (type === Booking || type === Invoice) && isBooked;
  }
  if (eventType === 'due') {
    return (type === Invoice || type === Quote) && sale.DueDateTimeTracking && isWithin(period, sale.DueDateTime);
  }
  const hasPickup = type === PickupDelivery && !!sale.PickupDateTime;
  return (
    (eventType !== 'delivery' && hasPickup && isWithin(period, sale.PickupDateTime)) ||
    (eventType !== 'pickup' && (hasPickup || type === DropDelivery) && isWithin(period, sale.DeliveryDateTime))
  );
}
