import type { Register } from '@model/register/register';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionType } from '../state/transaction-type';
import { dayjs } from '../utilities/dates';

const { Invoice, Quote, Booking, PickupDelivery, DropDelivery } = TransactionType;

/** Takes away what belonged to the sale's present type, and gives it the defaults of the new one. */
export function changeTransactionType(sale: Transaction, type: TransactionType, register: Register | undefined): void {
  clearFieldsOfType(sale);
  // A booking that was begun on a free slot has its time here until its first item takes it over.
  if (sale.TransactionType === Booking && type !== Booking) sale.BookingDateTime = sale.BookingWith = null;
  sale.TransactionType = type;

  if (type === Quote) sale.ExpirationDateTime = dayjs().add(1, 'day');
  if (type === PickupDelivery) sale.PickupDuration ??= register?.PickupDefaultDuration;
  if (type === PickupDelivery || type === DropDelivery) sale.DeliveryDuration ??= register?.DeliveryDefaultDuration;
}

function clearFieldsOfType(sale: Transaction): void {
  const type = sale.TransactionType;
  if (type === Invoice) sale.DueDateTime = null;
  if (type === Quote) sale.ExpirationDateTime = null;
  if (type === Booking) {
    for (const line of sale.TransactionDetails) line.BookingDateTime = line.BookingWith = null;
  }
  if (type === PickupDelivery) sale.PickupBy = sale.PickupDateTime = null;
  if (type === PickupDelivery || type === DropDelivery) sale.DeliveryBy = sale.DeliveryDateTime = null;
}
