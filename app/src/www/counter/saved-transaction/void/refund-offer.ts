import { getUnique } from '@core/utilities/lists';
import { isCardMethod, type PaymentMethod } from '@model/payment-method/payment-method';
import type { PaymentProcessor } from '@model/payment-method/payment-processor';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { OWN_PAY_SERVICE } from '@www/payments/charging/payment-service';
import { heldOf } from '@www/payments/charging/refundable-payments';
import { spendsBalance } from '@www/payments/gate/payment-verdict';

/** The card money that a void can give back in one refund. */
export interface RefundOffer {
  payments: Payment[];
  method: PaymentMethod;
  total: number;
}

function refundableCardPayments({ Payments }: Transaction, processors: readonly PaymentProcessor[]): Payment[] {
  return Payments.filter(({ ProcessorRef, Amount, PaymentMethod: method }) => {
    if (!ProcessorRef || Amount <= 0 || !method?.Processor || method.StripeUserId || method.EcommerceRegisterId) {
      return false;
    }
    const processorId = method.ProcessorSettings?.PaymentProcessorId;
    return processors.find(({ PaymentProcessorId }) => PaymentProcessorId === processorId)?.Id === OWN_PAY_SERVICE;
  });
}

/** There is an offer only when that one refund undoes all that went through a processor. */
export function refundOfferOf(sale: Transaction, processors: readonly PaymentProcessor[]): RefundOffer | undefined {
  const payments = refundableCardPayments(sale, processors);
  const method = payments.at(0)?.PaymentMethod;
  const isOneMethod = payments.every(({ PaymentMethodId }) => PaymentMethodId === method?.PaymentMethodId);
  const coversAll = sale.Payments.every((payment) => !payment.ProcessorRef || payments.includes(payment));
  const total = Math.min(heldOf(payments), heldMoneyOf(sale));
  return method && isOneMethod && coversAll && total ? { payments, method, total } : undefined;
}

/** What went to or came from a balance is not in it: a void takes that back by itself. */
function heldMoneyOf({ Payments }: Transaction): number {
  return heldOf(Payments.filter(({ PaymentMethod: method }) => !spendsBalance(method)));
}

/** The names of the card methods whose money stays where it is. */
export function cardPaymentsVoidWillNotRefund(sale: Transaction, offered: readonly Payment[] = []): string {
  if (!heldMoneyOf(sale)) return '';
  const names = sale.Payments.filter((payment) => payment.Amount > 0 && !offered.includes(payment)).flatMap(
    ({ PaymentMethod: method }) => (method && isCardMethod(method) ? [method.Name] : []),
  );
  return getUnique(names).join(', ');
}

/** What cash and unlinked terminals have taken, by method. */
export function paidByHand({ Payments }: Transaction): { name: string; amount: number }[] {
  const byHand = Payments.filter(
    ({ PaymentMethod: method }) => method && !isCardMethod(method) && !spendsBalance(method),
  );
  return [...Map.groupBy(byHand, ({ PaymentMethod: method }) => method?.Name ?? '')]
    .map(([name, payments]) => ({ name, amount: heldOf(payments) }))
    .filter(({ amount }) => amount > 0);
}
