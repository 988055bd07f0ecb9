import type { PaymentMethod } from '@model/payment-method/payment-method';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';

export const NOT_PAID_BY_METHOD = 'Payment is not made using this payment method.';
export const MORE_THAN_PAID = 'Payment is more than the amount paid by this payment method.';

/**
 * What the shop still holds of these payments of a sale. Whoever gives money back asks here, and gives no more: an edit
 * may have returned a part already, in whatever way.
 */
export function heldOf(payments: readonly Payment[]): number {
  return Math.max(0, roundToCents(sumOf(payments, ({ Amount }) => Amount)));
}

/**
 * The payments that the method's processor took for the transaction, or else for the sale being returned.
 * A return that has had a first refund holds only that refund, which must not hide the payments of the sale.
 */
export function refundablePayments(method: PaymentMethod, transaction: Transaction, returned?: Transaction): Payment[] {
  const takenFor = (sale?: Transaction) =>
    sale?.Payments.filter(
      // A refund whose answer was lost has no reference.
      (paid) => (paid.ProcessorRef || paid.Amount < 0) && paid.PaymentMethodId === method.PaymentMethodId,
    ) ?? [];
  const own = takenFor(transaction);
  return own.some((payment) => payment.Amount > 0) ? own : [...takenFor(returned), ...own];
}

/** The payment of which most is left. Each refund has gone against the one that was it then. */
export function fullestOf(payments: readonly Payment[]): { payment?: Payment; left: number } {
  const taken: { payment?: Payment; left: number }[] = [];
  const fullest = () => taken.toSorted((a, b) => b.left - a.left).at(0) ?? { left: 0 };
  for (const payment of payments) {
    if (payment.Amount > 0) taken.push({ payment, left: payment.Amount });
    else fullest().left = roundToCents(fullest().left + payment.Amount);
  }
  return fullest();
}

/** What can change hands at once: of a refund, each online card that has paid a part of it takes its own. */
export function movedAtOnce(amount: number, method: PaymentMethod, sale: Transaction, returned?: Transaction): number {
  if (amount >= 0 || !method.EcommerceRegisterId) return amount;
  const payments = refundablePayments(method, sale, returned);
  return -amount <= heldOf(payments) ? Math.max(amount, -fullestOf(payments).left) : amount;
}
