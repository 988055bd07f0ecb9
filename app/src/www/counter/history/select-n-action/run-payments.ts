import { computed, inject, Injectable, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { toCents } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { ShowPaymentMethodPipe } from '@shared/pipes/payment-pipes';
import { askPayment } from '@www/counter/transaction-list/batch/ask-payment';
import { CardAttempts } from '@www/payments/charging/card-attempts';
import { PaymentResultStatus } from '@www/payments/charging/payment-result';
import { OWN_PAY_SERVICE, PaymentService } from '@www/payments/charging/payment-service';
import { firstValueFrom } from 'rxjs';
import { ActionChoices } from './action-choices';
import { Feedback } from './feedback';

export const LONG_TOAST_MS = 7000;

/** Pays the scanned transactions, and keeps count of those that it could not. */
@Injectable()
export class RunPayments {
  readonly #state = inject(StateProvider);
  readonly #choices = inject(ActionChoices);
  readonly #feedback = inject(Feedback);
  readonly #attempts = inject(CardAttempts);
  readonly #payments = inject(PaymentService);
  readonly #offer = inject(ShowPaymentMethodPipe);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);

  private readonly skippedPayments = signal<{ ids: string; reason: string }[]>([]);
  readonly skippedPaymentsSummary = computed(() => {
    const reasons = this.skippedPayments().map(({ reason }) => reason);
    return [...new Set(reasons)].map((reason) => ({
      reason,
      count: reasons.filter((other) => other === reason).length,
    }));
  });

  reset(): void {
    this.skippedPayments.set([]);
  }

  findUsable(methodId: string): PaymentMethod | undefined {
    return this.#state.Store?.PaymentMethods.find(
      (method) => method.PaymentMethodId === methodId && this.#canUseInBulk(method),
    );
  }

  /** Answers whether it took a payment, which is then on the transaction but not saved. */
  async markTransactionPaid(sale: Transaction, methodId: string): Promise<boolean> {
    if (!this.#choices.isAllowed('markPaid'))
      return this.#skipPayment(sale, 'you do not have permission to mark transactions paid');
    if (sale.IsVoided) return this.#skipPayment(sale, 'the transaction is voided');
    const owing = toCents(sale.TotalDue);
    if (owing === 0) {
      this.#toasts.toast(`${sale.TransactionIds} is already paid. No changes applied.`);
      return this.#skipPayment(sale, 'nothing was owing', { loud: false });
    }
    if (methodId) return this.#payTransaction(sale, this.findUsable(methodId), owing);

    const choice = await askPayment(this.#dialogs, owing);
    if (!choice) return this.#skipPayment(sale, 'no payment method was selected', { loud: false });
    return this.#payTransaction(sale, choice.paymentMethod, owing, choice.paymentDateTime);
  }

  async #payTransaction(
    sale: Transaction,
    method: PaymentMethod | undefined,
    amount: number,
    time?: Dayjs,
  ): Promise<boolean> {
    if (!method || !this.#canUseInBulk(method)) {
      return this.#skipPayment(sale, 'this payment method cannot be used to mark transactions paid in bulk');
    }
    if (amount < 0 && this.#refundsThroughProcessor(method)) {
      return this.#skipPayment(sale, 'a card refund must be taken from Refund/Return on the original transaction');
    }
    const result = await this.#attempts.during(method, amount, () =>
      firstValueFrom(this.#payments.processTransactionPayment(sale, method, amount), { defaultValue: null }),
    );
    if (result?.Status === PaymentResultStatus.OffLineFail)
      return this.#skipPayment(sale, 'this payment method cannot be used offline');
    if (result?.Status !== PaymentResultStatus.Success) return this.#skipPayment(sale, 'the payment was unsuccessful');

    const isRecorded = sale.addPayment(amount, method, { persist: false, time });
    return isRecorded || this.#skipPayment(sale, 'the payment could not be recorded on the transaction');
  }

  #canUseInBulk(method: PaymentMethod): boolean {
    return this.#offer.transform(method);
  }

  #refundsThroughProcessor({
    StripeUserId,
    EcommerceRegisterId,
    Processor,
    ProcessorSettings,
  }: PaymentMethod): boolean {
    const processor = this.#state.PaymentProcessors.find(
      (known) => known.PaymentProcessorId === ProcessorSettings?.PaymentProcessorId,
    );
    return !!(StripeUserId || EcommerceRegisterId || (Processor && processor?.Id === OWN_PAY_SERVICE));
  }

  #skipPayment({ TransactionIds: ids }: Transaction, reason: string, { loud = true } = {}): false {
    this.skippedPayments.update((skipped) => [...skipped, { ids, reason }]);
    if (loud) this.#feedback.refuse(`${ids} was not paid: ${reason}.`, LONG_TOAST_MS);
    return false;
  }
}
