import type { Payment } from '../payment';
import type { TransactionDetail } from '../transaction-detail';
import type { Tendered } from '../transaction-fields';

/** Whether the keys say that it is one payment. Undefined without keys: a stored payment may have come without any. */
export function hasSameKey(own: Tendered, stored: Tendered): boolean | undefined {
  if (own.Id) return own.Id === stored.Id;
  return own.TenderId && stored.TenderId ? own.TenderId === stored.TenderId : undefined;
}

/** The method of a payment can be corrected, which makes it another. Without keys it is known by what it says. */
export function isSameTender(own: Tendered, stored: Tendered): boolean {
  const isSame = hasSameKey(own, stored);
  if (isSame !== undefined) return isSame && own.PaymentMethodId === stored.PaymentMethodId;
  return (
    own.PaymentMethodId === stored.PaymentMethodId &&
    own.Amount === stored.Amount &&
    (own.RegisterId ?? '') === (stored.RegisterId ?? '') &&
    (own.ProcessorRef ?? '') === (stored.ProcessorRef ?? '')
  );
}

/** One register can take the same amount twice. */
export function isSamePayment(own: Payment, stored: Payment): boolean {
  const isKnown = hasSameKey(own, stored) !== undefined;
  return isSameTender(own, stored) && (isKnown || own.PaymentDateTime.isSame(stored.PaymentDateTime, 'second'));
}

export function isSameGoods(a: TransactionDetail, b: TransactionDetail): boolean {
  return a.ItemId === b.ItemId && a.Quantity === b.Quantity && a.Price === b.Price;
}
