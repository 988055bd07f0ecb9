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
    sale?.Payments.filter((paid) => paid.ProcessorRef && paid.PaymentMethodId === method.PaymentMethodId) ?? [];
  const own = takenFor(transaction);
  return own.some((payment) => payment.Amount > 0) ? own : [...takenFor(returned), ...own];
}
