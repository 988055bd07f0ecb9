import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import { type PaymentMethod, spendsBalance } from '@model/payment-method/payment-method';
import { roundToCents } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { PaymentAttempt } from '@www/counter/sale/payments/payment-attempt';
import { PaymentRules } from '@www/counter/sale/payments/payment-rules';
import { RecordedCharges } from '@www/payments/charging/recorded-charges';
import { movedAtOnce } from '@www/payments/charging/refundable-payments';
import { PaymentGate } from '@www/payments/gate/payment-gate';
import { debtOf, REFUSALS } from '@www/payments/gate/payment-verdict';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import type { AmountToPay } from './amount-to-pay';

export interface TenderRequest {
  sale: Transaction;
  paymentMethodId: string;
  amount: AmountToPay;
  /** The screen's own rule, asked once the method's fees are on the sale. It tells the cashier why it refuses. */
  mayProceed: () => boolean;
  /** Writes the sale's local copy with the payment. With a card's it is always written. */
  persist: boolean;
  time?: Dayjs;
}

export interface TakenPayment {
  method: PaymentMethod;
  /** What was handed over, change included. */
  tendered: number;
  isFull: boolean;
  /** What of a refund must go to another of the cards that have paid. */
  rest: number;
}

/** One attempt to pay, as the pay page and the settlement both make it. */
@Injectable({ providedIn: 'root' })
export class Tender {
  readonly #balances = inject(SpendableBalances);
  readonly #charges = inject(RecordedCharges);
  readonly #gate = inject(PaymentGate);
  readonly #rules = inject(PaymentRules);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /** Either the payment is on the sale, or the sale is as it was and the cashier has been told why. */
  async take(request: TenderRequest): Promise<TakenPayment | undefined> {
    const { sale, amount } = request;
    const method = this.#state.Store?.PaymentMethods.find((known) => known.PaymentMethodId === request.paymentMethodId);
    if (!method) return this.#refuse('Payment method not found.');
    if (spendsBalance(method) && amount.tendered > 0) await this.#balances.refresh(sale.Customer);
    if (!this.#isAllowed(request, method)) return undefined;

    const paymentAttempt = new PaymentAttempt();
    await this.#rules.addPaymentMethodItems(sale, method, () => amount.tendered, paymentAttempt);
    const taken = await this.#pay(request, method);
    if (taken) amount.followPayment(request.paymentMethodId);
    else this.#rules.reversePaymentMethodItems(sale, paymentAttempt);
    return taken;
  }

  async #pay(request: TenderRequest, method: PaymentMethod): Promise<TakenPayment | undefined> {
    const { sale, amount } = request;
    if (!request.mayProceed() || !this.#isAllowed(request, method)) return undefined;
    if (this.#rules.exceedsCardCap(sale, method, amount.tendered)) {
      amount.followDue();
      this.#rules.toastCardCapped(amount.tendered, method);
    }

    // Read before the wait: what is recorded must be what was charged.
    const { tendered: asked, isFull } = amount;
    const tendered = movedAtOnce(asked, method, sale, this.#state.returnOrRefundingTransaction);
    const rest = roundToCents(asked - tendered);
    const taken = { method, tendered, isFull: isFull && !rest, rest };
    const { persist, time } = request;
    return (await this.#charges.take(sale, method, tendered, { persist, time })) ? taken : undefined;
  }

  #isAllowed({ sale, amount }: TenderRequest, method: PaymentMethod): boolean {
    const verdict = this.#gate.judge({ debt: debtOf(sale), method, amount: amount.tendered });
    if (!verdict.refusal) return this.#rules.checkMethodBalances(sale, method, verdict.amount);
    this.#refuse(REFUSALS[verdict.refusal]);
    return false;
  }

  #refuse(reason: string): undefined {
    this.#toasts.toast(reason);
    return undefined;
  }
}
