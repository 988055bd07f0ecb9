/*
 * Settles what scanned transactions owe, in two steps that the caller runs in order. First
 * choosePayment decides on method and amount, asking the user where it must, and answers false for
 * a skip. Its ScanPayment then goes to payTransaction, which charges it and puts it on the
 * transaction without saving. Both steps send their skips through #skipPayment, which adds them to
 * one shared signal. The summary by reason is computed from that signal, until reset empties it.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { roundToCents } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { ShowPaymentMethodPipe } from '@shared/pipes/payment-pipes';
import { askPayment } from '@www/counter/transaction-list/batch/ask-payment';
import { PaymentResultStatus } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { NewerVersion } from '@www/payments/gate/newer-version';
import { PaymentGate } from '@www/payments/gate/payment-gate';
import { debtOf, type Refusal } from '@www/payments/gate/payment-verdict';
import { firstValueFrom } from 'rxjs';
import { Feedback } from './feedback';

export const LONG_TOAST_MS = 7000;

/** A payment that the gate has allowed. */
export interface ScanPayment {
  method: PaymentMethod;
  amount: number;
  time?: Dayjs;
}

const NOT_IN_BULK = 'this payment method cannot be used to mark transactions paid in bulk';
const NOTHING_OWING = 'nothing was owing';
/**
 * Partial, so a refusal may lack an entry. Its lookup then gives undefined, and the default of
 * #skipPayment words it as NOTHING_OWING.
 */
const REASONS: Partial<Record<Refusal, string>> = {
  noRight: 'you do not have permission to mark transactions paid',
  noRefundRight: 'you do not have permission to give money back',
  voided: 'the transaction is voided',
  unsoldInBulk: 'a quote, an unconfirmed booking or a parked sale is not owed yet',
  pointsInBulk: NOT_IN_BULK,
  cardRefundInBulk: 'a card refund must be taken from Refund/Return on the original transaction',
};

/** Pays the scanned transactions, and keeps count of those that it could not. */
@Injectable()
export class RunPayments {
  readonly #state = inject(StateProvider);
  readonly #feedback = inject(Feedback);
  readonly #gate = inject(PaymentGate);
  readonly #newerVersion = inject(NewerVersion);
  readonly #payments = inject(PaymentService);
  readonly #offer = inject(ShowPaymentMethodPipe);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);

  private readonly skippedPayments = signal<{ ids: string; reason: string }[]>([]);
  /**
   * One row per distinct reason, in the order in which the reasons first came up. Skips for A, B
   * and A give A with count 2 and B with count 1.
   */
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

  /**
   * Undefined both for an id that the store does not have and for a method that is not offered in
   * bulk; choosePayment words the two alike.
   */
  findUsable(methodId: string): PaymentMethod | undefined {
    return this.#state.Store?.PaymentMethods.find(
      (method) => method.PaymentMethodId === methodId && this.#canUseInBulk(method),
    );
  }

  /** How the transaction is to be paid; false when it is skipped. Fails when nothing may be done to it at all. */
  async choosePayment(sale: Transaction, usualMethodId: string): Promise<ScanPayment | false> {
    // Needs no method, so it comes before the dialog: nobody is asked how to pay a sale that is
    // refused anyway.
    const reason = this.#gate.refusalInBulk(sale);
    if (reason) return this.#skipPayment(sale, REASONS[reason]);
    const amount = roundToCents(sale.TotalDue);
    if (amount === 0) {
      this.#toasts.toast(`${sale.TransactionIds} is already paid. No changes applied.`);
      return this.#skipPayment(sale, NOTHING_OWING, { loud: false });
    }
    // A credit has to be handed out, or it can wait: that is for whoever scans to say.
    const methodId = amount > 0 ? usualMethodId : '';
    // Asks for a credit, or when no usual method was chosen. With 20 owing and a usual method
    // there is no dialog; with -20 there is one even then.
    const choice = methodId ? undefined : await askPayment(this.#dialogs, amount);
    // Quiet, because the user has just closed the dialog without choosing; the skip is still
    // counted.
    if (!methodId && !choice) return this.#skipPayment(sale, 'no payment method was selected', { loud: false });
    const method = choice?.paymentMethod ?? this.findUsable(methodId);
    if (!method || !this.#canUseInBulk(method)) return this.#skipPayment(sale, NOT_IN_BULK);

    // The dialog may have stood open for long, so the sale is brought up to date before its debt
    // is trusted. If 20 was agreed and 15 is owing now, the payment is skipped instead of charging
    // the old amount.
    const standing = await this.#newerVersion.catchUp(sale);
    // Throws where the other branches skip: a skip lets the caller go on with the rest of its work
    // on the sale, while an error ends all of it.
    if (standing === 'over' || standing === 'unsent') throw new Error(`${sale.TransactionIds} is ${standing}.`);
    if (roundToCents(sale.TotalDue) !== amount) return this.#skipPayment(sale, 'the amount owing has changed');
    // Judged again now that the method is known, and with the debt as it stands after catching up.
    const { refusal } = this.#gate.judge({ debt: debtOf(sale), method, amount, inBulk: true });
    return refusal ? this.#skipPayment(sale, REASONS[refusal]) : { method, amount, time: choice?.paymentDateTime };
  }

  /** Answers whether it took the payment, which is then on the transaction but not saved. */
  async payTransaction(sale: Transaction, { method, amount, time }: ScanPayment): Promise<boolean> {
    const attempt = this.#payments.processTransactionPayment(sale, method, amount);
    // Without the default, a stream that ends with no value would reject. Null matches none of the
    // statuses below and so counts as unsuccessful.
    const result = await firstValueFrom(attempt, { defaultValue: null });
    if (result?.Status === PaymentResultStatus.OffLineFail)
      return this.#skipPayment(sale, 'this payment method cannot be used offline');
    if (result?.Status === PaymentResultStatus.InProgress)
      return this.#skipPayment(sale, 'the card gave no result. Check the payment terminal before charging it again');
    if (result?.Status !== PaymentResultStatus.Success) return this.#skipPayment(sale, 'the payment was unsuccessful');

    // Reached only after a success. Nothing is persisted here, so the caller has to save the sale.
    const isRecorded = sale.addPayment(amount, method, { persist: false, time });
    return isRecorded || this.#skipPayment(sale, 'the payment could not be recorded on the transaction');
  }

  #canUseInBulk(method: PaymentMethod): boolean {
    return this.#offer.transform(method);
  }

  /**
   * The literal return type false lets callers skip and answer in one statement. Quiet skips are
   * counted too, but make no refusal heard.
   */
  #skipPayment({ TransactionIds: ids }: Transaction, reason = NOTHING_OWING, { loud = true } = {}): false {
    // Builds a new array, since a signal tells its readers nothing when it is given the same one.
    this.skippedPayments.update((skipped) => [...skipped, { ids, reason }]);
    if (loud) this.#feedback.refuse(`${ids} was not paid: ${reason}.`, LONG_TOAST_MS);
    return false;
  }
}
