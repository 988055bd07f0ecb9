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

/** Tells which stored line is one of these. The lines of a new sale have no keys yet, and others may have changed their quantity. */
export function lineMatcher(lines: readonly TransactionDetail[], isNew: boolean) {
  const ids = lines.map((line) => line.TransactionDetailId);
  return (own: TransactionDetail, stored: TransactionDetail): boolean => {
    const id = stored.TransactionDetailId;
    if (own.TransactionDetailId) return own.TransactionDetailId === id;
    if (id && ids.includes(id)) return false;
    const isAsMany = own.Quantity === stored.Quantity && own.Price === stored.Price;
    return own.ItemId === stored.ItemId && (isNew || isAsMany);
  };
}
