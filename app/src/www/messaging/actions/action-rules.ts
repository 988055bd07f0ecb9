import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { type Action, type ActionExtraData, ActionType } from '@model/templates/action';
import type { Transaction } from '@model/transaction/transaction';

const ANY_OUTSOURCING = -1;
const OUTSOURCED = 1;

type DateOf = (transaction: Transaction) => Dayjs | null | undefined;

/** The date from which a message's delay counts, by the action's transaction type and its send-at code. */
const SEND_AT: Partial<Record<TransactionType, Partial<Record<number, DateOf>>>> = {
  [TransactionType.Invoice]: { 1: (sale) => sale.DueDateTime, 2: (sale) => sale.BookingDateTime },
  // Nobody need hurry with a quote that has become an invoice.
  [TransactionType.Quote]: {
    1: (quote) => (quote.TransactionType === TransactionType.Quote ? quote.ExpirationDateTime : null),
  },
  [TransactionType.Booking]: { 1: (booking) => (hasBookedLine(booking) ? booking.BookingDateTime : null) },
  [TransactionType.PickupDelivery]: { 1: (order) => order.PickupDateTime, 2: (order) => order.DeliveryDateTime },
  [TransactionType.DropDelivery]: { 1: (order) => order.DeliveryDateTime, 2: (order) => order.DeliveryDateTime },
};

function hasBookedLine({ TransactionDetails }: Transaction): boolean {
  return TransactionDetails.some(
    (line) => (line.Item?.ProgressTracking || line.TotalTurnaroundMinutes) && line.BookingDateTime,
  );
}

export function appointmentOf(options: ActionExtraData, transaction: Transaction): Dayjs | null | undefined {
  return SEND_AT[options.TransactionType]?.[options.ActionEvent]?.(transaction);
}

export function sendAtBase(options: ActionExtraData, transaction: Transaction): Dayjs {
  return appointmentOf(options, transaction) ?? dayjs();
}

/** A reminder of an appointment that was voided or refunded. */
export function remindsInVain(options: ActionExtraData, { isWithdrawn }: Transaction): boolean {
  return isWithdrawn && !!SEND_AT[options.TransactionType]?.[options.ActionEvent];
}

export function appliesTo(options: ActionExtraData, transaction: Transaction): boolean {
  if (remindsInVain(options, transaction)) return false;
  const isOfType = [TransactionType.All, transaction.TransactionType].includes(options.TransactionType);
  const outsourcing = transaction.OutsourcedStoreId ? OUTSOURCED : 0;
  return isOfType && [ANY_OUTSOURCING, outsourcing].includes(options.OutsourcingStatus);
}

export function isPaidByItsMethod({ PaymentMethodId }: ActionExtraData, { Payments }: Transaction): boolean {
  return !PaymentMethodId || Payments.some((payment) => payment.PaymentMethodId === PaymentMethodId);
}

/** An unconfirmed mark-all action changes the transaction in memory only. */
export function leavesSavingToCaller({ Type, Confirmation }: Action): boolean {
  return (Type === ActionType.MARKALLDONE || Type === ActionType.MARKALLCOLLECTED) && !Confirmation;
}
