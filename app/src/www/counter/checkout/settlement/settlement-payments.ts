/*
 * Takes payments through `Tender` and removes them again, on the working transaction that
 * `SettlementState` holds. A refusal shows a toast with the reason. Nothing is sent to the server
 * from here; only when a card has been charged is a local copy written, after a payment and after
 * a removal alike. The final `redraw` is left to the caller.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { SyncStatus } from '@core/storage/sync-status';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Payment } from '@model/transaction/payment';
import { saveLocally } from '@www/counter/sale/current-sale';
import { PaymentRules } from '@www/counter/sale/payments/payment-rules';
import { type TakenPayment, Tender } from '../tender/tender';
import { isRemovable, LONG_TOAST_MS, negativeBalanceText } from './settlement-rules';
import { SettlementState } from './settlement-state';

/** Takes and removes the payments of one settlement. */
@Injectable()
export class SettlementPayments {
  readonly #rules = inject(PaymentRules);
  readonly #settlement = inject(SettlementState);
  readonly #tender = inject(Tender);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  readonly openedAt = dayjs();
  /** Until the cashier sets it, a payment carries the moment at which it is taken. */
  paymentDateTime: Dayjs | undefined;

  async take(paymentMethodId: string): Promise<TakenPayment | undefined> {
    const { transaction: sale, amount } = this.#settlement;
    amount.followDueIfEqual();
    if (amount.tendered <= 0) return this.#refuse('Enter the amount to pay.');
    if (amount.due < 0) return this.#refuse(negativeBalanceText(sale), LONG_TOAST_MS);

    const time = this.paymentDateTime;
    // Handed over as a function, so that the check runs when the tender asks for it and sees the
    // amount as it is then.
    const mayProceed = () => this.#mayPay();
    const taken = await this.#tender.take({ sale, paymentMethodId, amount, mayProceed, persist: false, time });
    const payment = sale.Payments.at(-1);
    if (!taken || !payment) return undefined;

    if (time) payment.StoreId = sale.StoreId;
    this.#keepCardPayments();
    // After 40 of 100 the toast names the 60 that remain.
    if (!taken.isFull)
      this.#toasts.toast(`Payment added. ${this.#utilities.formatCurrency(amount.due, true)} remaining.`);
    return taken;
  }

  remove(payment: Payment): void {
    const { transaction, amount } = this.#settlement;
    // The order matters: `removePayment` is not reached for a payment that has an id or a charge.
    // If it gives false itself, the same refusal is shown.
    if (!isRemovable(payment) || !this.#rules.removePayment(transaction, payment)) {
      this.#refuse('This payment was saved with the transaction. Give it back through Refund / Return.', LONG_TOAST_MS);
      return;
    }
    amount.followDue();
    // If a charged card remains, the local copy must lose the removed payment too, or it would
    // still list it.
    this.#keepCardPayments();
  }

  /** What stays owing must be owed by somebody. */
  #mayPay(): boolean {
    const { transaction, amount } = this.#settlement;
    this.#settlement.redraw();
    if (amount.isFull || transaction.Customer || transaction.IsLayby) return true;
    this.#refuse('Add a customer ("More options") before taking a partial payment.', LONG_TOAST_MS);
    return false;
  }

  /** Once a card has been charged, the local copy follows every payment, in case the window dies. */
  #keepCardPayments(): void {
    const { transaction } = this.#settlement;
    // Without a charged card no copy is written, so closing the dialog leaves no trace of the
    // other payments.
    if (!transaction.HasUnsavedCardPayment) return;
    transaction.SyncStatus = SyncStatus.Modified;
    saveLocally(transaction);
  }

  /**
   * Gives undefined so that `take` can refuse and return in one statement.
   */
  #refuse(reason: string, duration?: number): undefined {
    this.#toasts.toast(reason, '', duration);
    return undefined;
  }
}
