import { toCents } from '../line-amounts';
import type { Transaction } from '../transaction';
import { TransactionStatusCode as Status } from '../transaction-status';

/** How a save ends a sale. An earlier attempt may have ended it otherwise. */
export const ENDINGS: unknown[] = [Status.PARKED, Status.ONACCOUNT, Status.LAYBY, Status.PAID, Status.COMPLETED];

/** What a cashier can change between two attempts to save a sale. */
export function essenceOf(sale: Transaction): string {
  return JSON.stringify([
    goodsOf(sale),
    sale.Payments.map((payment) => [payment.PaymentMethodId, payment.Amount, payment.ProcessorRef].join()).sort(),
    ENDINGS.map((code) => sale.TransactionStatuses.some((row) => row.Status === code)),
  ]);
}

/** What an edit changes, as opposed to a payment or recorded work. */
export function goodsOf(sale: Transaction): string {
  const dates = [sale.DueDateTime, sale.ExpirationDateTime, sale.PickupDateTime, sale.DeliveryDateTime];
  const texts = [sale.Customer?.ContactId ?? sale.CustomerId, sale.Notes, sale.Memo, sale.PickupBy, sale.DeliveryBy];
  return JSON.stringify([
    toCents(sale.TotalCalculatedIncludingTax),
    sale.TransactionType,
    dates.map((date) => date?.startOf('minute').valueOf()),
    [...texts, sale.PickupAddress, sale.DeliveryAddress].map((text) => text || ''),
    sale.ExtraDataArray.map(({ Value }) => Value || ''),
    sale.TransactionDetails.map((line) => [line.ItemId, line.Quantity, line.Price, line.Notes].join()).sort(),
  ]);
}
