import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { SyncStatus } from '@core/storage/sync-status';
import { hold } from '@core/storage/window-claims';
import type { Dayjs } from '@core/utilities/dates';
import { isCardMethod, type PaymentMethod } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { PaymentAttempt } from '@www/counter/sale/payments/payment-attempt';
import { PaymentRules } from '@www/counter/sale/payments/payment-rules';
import { CardAttempts } from '@www/payments/charging/card-attempts';
import { type PaymentResult, PaymentResultStatus, reasonOf } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { PaymentGate } from '@www/payments/gate/payment-gate';
import { debtOf, REFUSALS, spendsBalance } from '@www/payments/gate/payment-verdict';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { firstValueFrom } from 'rxjs';
import type { AmountToPay } from './amount-to-pay';
import { PAYMENT_MESSAGES } from './payment-messages';

const REASON_TOAST_MS = 8000;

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
}

/** One attempt to pay, as the pay page and the settlement both make it. */
@Injectable({ providedIn: 'root' })
export class Tender {
  readonly #attempts = inject(CardAttempts);
  readonly #balances = inject(SpendableBalances);
  readonly #gate = inject(PaymentGate);
  readonly #log = inject(LogProvider);
  readonly #payments = inject(PaymentService);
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
    if (taken) amount.followDue();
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
    const { tendered, isFull } = amount;
    const taken = { method, tendered, isFull };
    return this.#attempts.during(method, tendered, () => this.#chargeAndRecord(request, taken));
  }

  #isAllowed({ sale, amount }: TenderRequest, method: PaymentMethod): boolean {
    const verdict = this.#gate.judge({ debt: debtOf(sale), method, amount: amount.tendered });
    if (!verdict.refusal) return this.#rules.checkMethodBalances(sale, method, verdict.amount);
    this.#refuse(REFUSALS[verdict.refusal]);
    return false;
  }

  async #chargeAndRecord({ sale, persist, time }: TenderRequest, taken: TakenPayment) {
    const { method, tendered } = taken;
    const isCard = isCardMethod(method);
    if (isCard) await hold(sale.TransactionId);
    const result = await this.#charge(sale, method, tendered);
    if (result?.Status === PaymentResultStatus.OffLineFail) return this.#refuse(PAYMENT_MESSAGES.OFFLINE);
    if (result?.Status !== PaymentResultStatus.Success) {
      const reason = reasonOf(result, tendered);
      if (!reason) return this.#refuse(PAYMENT_MESSAGES.UNSUCCESSFUL);
      this.#toasts.toast(reason, '', REASON_TOAST_MS);
      return undefined;
    }
    if (!sale.addPayment(tendered, method, { persist: persist && !isCard, time })) {
      return this.#refuse(PAYMENT_MESSAGES.STORE_CREDIT_NEEDS_CUSTOMER);
    }
    if (isCard) await this.#keepOnDevice(sale);
    return taken;
  }

  async #keepOnDevice(sale: Transaction): Promise<void> {
    sale.SyncStatus = SyncStatus.Modified;
    // The failure has been logged, and the payment stands all the same.
    await firstValueFrom(sale.persistChanges()).catch(() => undefined);
  }

  async #charge(sale: Transaction, method: PaymentMethod, amount: number): Promise<PaymentResult | undefined> {
    try {
      const payment = this.#payments.processTransactionPayment(sale, method, amount);
      return await firstValueFrom(payment, { defaultValue: undefined });
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }

  #refuse(reason: string): undefined {
    this.#toasts.toast(reason);
    return undefined;
  }
}
