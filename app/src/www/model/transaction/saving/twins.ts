import type { Payment } from '../payment';
import type { TransactionDetail } from '../transaction-detail';
import type { Tendered } from '../transaction-fields';

// A row that was sent without a key is known among the stored ones by what it says.

export function isSameTender(a: Tendered, b: Tendered): boolean {
  return (
    a.PaymentMethodId === b.PaymentMethodId &&
    a.Amount === b.Amount &&
    (a.RegisterId ?? '') === (b.RegisterId ?? '') &&
    (a.ProcessorRef ?? '') === (b.ProcessorRef ?? '')
  );
}

export function isSameGoods(a: TransactionDetail, b: TransactionDetail): boolean {
  return a.ItemId === b.ItemId && a.Quantity === b.Quantity && a.Price === b.Price;
}

/** One register can take the same amount twice, and the method of a saved payment can be corrected. */
export function isSamePayment(own: Payment, stored: Payment): boolean {
  return own.Id
    ? own.Id === stored.Id && own.PaymentMethodId === stored.PaymentMethodId
    : isSameTender(own, stored) && own.PaymentDateTime.isSame(stored.PaymentDateTime, 'second');
}
