import { getUnique } from '@core/utilities/lists';
import type { Capabilities } from '@model/access/capabilities';
import { isCardMethod, type PaymentMethod, spendsBalance } from '@model/payment-method/payment-method';
import { type PaymentProcessor, processorOf } from '@model/payment-method/payment-processor';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { OWN_PAY_SERVICE } from '@www/payments/charging/payment-service';
import { heldOf } from '@www/payments/charging/refundable-payments';
import { isHandedOver } from '@www/payments/gate/payment-verdict';

/** The card money that a void can give back in one refund. */
export interface RefundOffer {
  method: PaymentMethod;
  total: number;
}

function refundableCardPayments({ Payments }: Transaction, processors: readonly PaymentProcessor[]): Payment[] {
  return Payments.filter(({ ProcessorRef, Amount, PaymentMethod: method }) => {
    if (!ProcessorRef || Amount <= 0 || !method?.Processor || method.StripeUserId || method.EcommerceRegisterId) {
      return false;
    }
    return processorOf(method, processors)?.Id === OWN_PAY_SERVICE;
  });
}

/** There is an offer only when that one refund undoes all that went through a processor. */
export function refundOfferOf(sale: Transaction, processors: readonly PaymentProcessor[]): RefundOffer | undefined {
  const payments = refundableCardPayments(sale, processors);
  const method = payments.at(0)?.PaymentMethod;
  const isOneMethod = payments.every(({ PaymentMethodId }) => PaymentMethodId === method?.PaymentMethodId);
  // What has gone back to a card before is no longer there to be refunded.
  const coversAll = sale.Payments.every(
    (payment) => !payment.ProcessorRef || payment.Amount < 0 || payments.includes(payment),
  );
  const held = heldByMethod(sale).find((other) => other.method === method)?.amount ?? 0;
  const total = Math.min(heldOf(payments), held);
  return method && isOneMethod && coversAll && total > 0 ? { method, total } : undefined;
}

interface Held {
  method?: PaymentMethod;
  methodId?: string;
  /** Negative for what the shop has paid for goods. */
  amount: number;
}

/**
 * What the shop holds of the sale, by method. Where an edit has given back more by one method than that had taken, it
 * comes off the others: first what is handed out, then cards, and balances last.
 */
export function heldByMethod({ Payments }: Transaction): Held[] {
  const rank = ({ method }: Held) => (spendsBalance(method) ? 2 : Number(isCardMethod(method)));
  const held = [...Map.groupBy(Payments, ({ PaymentMethodId }) => PaymentMethodId)]
    .map(([methodId, payments]): Held => {
      const amount = roundToCents(sumOf(payments, ({ Amount }) => Amount));
      return { methodId, method: payments[0].PaymentMethod, amount };
    })
    .sort((a, b) => rank(a) - rank(b));
  // What went to a balance is not among it: a void takes that back.
  for (const given of held.filter(({ method, amount }) => amount < 0 && !spendsBalance(method))) {
    for (const taken of held.filter(({ amount }) => amount > 0)) {
      const part = Math.min(taken.amount, -given.amount);
      taken.amount = roundToCents(taken.amount - part);
      given.amount = roundToCents(given.amount + part);
    }
  }
  return held;
}

/** The names of the card methods whose money stays where it is. */
export function cardPaymentsVoidWillNotRefund(sale: Transaction, offer?: RefundOffer): string {
  return namesOf(sale, (method) => isCardMethod(method) && method !== offer?.method);
}

/** How that money is refunded instead, where it can be and this role may. */
export function wayToRefund(sale: Transaction, role: Capabilities | undefined): string {
  const isKnown = sale.Payments.every(
    ({ PaymentMethod: method, Amount, ProcessorRef }) => Amount <= 0 || !isCardMethod(method) || ProcessorRef,
  );
  if (!isKnown || !role?.canRefund) return '';
  const begin = `To refund them, ${sale.Confirmed ? '' : 'confirm the transaction, then '}choose`;
  if (sale.TotalDue === 0) return `${begin} "Refund / Return" instead.`;
  const mayEdit = role.canEditTransaction && role.canEditTransactionPayment;
  const payLater = sale.IsLayby ? 'Layby' : 'On account';
  return mayEdit
    ? `${begin} "Edit", press the bin under "Payments", then "Pay" and "${payLater}". Void it after that.`
    : '';
}

/** The names of the methods whose money stays with the shop when the sale is deleted. Balances get theirs back. */
export function paidForGood(sale: Transaction): string {
  return namesOf(sale, (method) => !spendsBalance(method));
}

function namesOf(sale: Transaction, isMeant: (method: PaymentMethod) => boolean): string {
  const names = heldByMethod(sale).flatMap(({ method, amount }) =>
    method && amount > 0 && isMeant(method) ? method.Name : [],
  );
  return getUnique(names).join(', ');
}

/** What cash and unlinked terminals have taken, by method. */
export function paidByHand(sale: Transaction): { name: string; amount: number }[] {
  return heldByMethod(sale).flatMap(({ method, amount }) =>
    method && isHandedOver(method) && amount > 0 ? { name: method.Name, amount } : [],
  );
}
