import { inject, Injectable } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { ToastProvider, type ToastRef } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { TransactService } from '@www/counter/sale/transact-service';
import { creditsTooMuch, REFUSALS } from '@www/payments/gate/payment-verdict';
import { Subject } from 'rxjs';
import { SaleCloser } from '../closing/sale-closer';
import { CUSTOMER_MISSING, FIELDS_MISSING, reasonNotToSave } from '../closing/save-checks';
import { hasUnsavedStatus } from '../closing/save-steps';
import { AmountToPay } from '../tender/amount-to-pay';
import { Tender } from '../tender/tender';

/** What the pay page's buttons do to the current sale. */
@Injectable()
export class SalePayment {
  readonly #closer = inject(SaleCloser);
  readonly #lock = inject(LockHolds);
  readonly #state = inject(StateProvider);
  readonly #tender = inject(Tender);
  readonly #toasts = inject(ToastProvider);
  readonly #transact = inject(TransactService);
  #added?: ToastRef;

  readonly amountPayingNow = new AmountToPay(() => this.#state.currentTransaction?.amountOwing ?? 0);
  /** Tells the extra-data editors to show what they lack. */
  readonly validate = new Subject<void>();
  /** The sale was refused for one of them. */
  readonly fieldsMissing = new Subject<void>();

  get isBusy(): boolean {
    return this.#state.isSavingSale || this.#state.IsBusy;
  }

  /** The money has been taken but the sale is not stored: its save failed, or the window died before it. */
  get awaitsSave(): boolean {
    return this.amountPayingNow.due === 0 && !!this.#state.currentTransaction?.unsavedPayments.length;
  }

  /**
   * It only has to be saved: all was paid before the sale came into the cart, as with a booking that was paid online, or
   * it comes to nothing, as what is free and an even exchange do, or it is voided.
   */
  get isPaidUp(): boolean {
    const hasGoods = !!this.#state.currentTransaction?.TransactionDetails.length;
    return hasGoods && this.amountPayingNow.due === 0 && !this.awaitsSave;
  }

  paymentMethodClicked(paymentMethodId: string): Promise<void> {
    return this.#alone((sale) => (this.awaitsSave ? this.#close(sale, Status.PAID) : this.#pay(sale, paymentMethodId)));
  }

  laybyClicked(): Promise<void> {
    return this.#alone((sale) => this.#close(sale, Status.LAYBY));
  }

  onAccountClicked(): Promise<void> {
    return this.#alone((sale) => {
      const isPaidUp = this.isPaidUp && !hasUnsavedStatus(sale, Status.EDITED);
      return this.#close(sale, isPaidUp ? Status.PAID : Status.ONACCOUNT);
    });
  }

  addCustomer(): Promise<void> {
    return this.#transact.addCustomer();
  }

  async #pay(sale: Transaction, paymentMethodId: string): Promise<void> {
    const amount = this.amountPayingNow;
    amount.followDueIfEqual();
    const wasFull = amount.isFull;
    if (!amount.tendered || (wasFull && !this.#validateBeforeSubmit(sale))) return;
    if (!(await this.#closer.isUpToDate(sale)) || !(await this.#transact.mayPayOut(sale))) return;

    const mayProceed = () => wasFull || !amount.isFull || this.#validateBeforeSubmit(sale);
    const taken = await this.#tender.take({ sale, paymentMethodId, amount, mayProceed, persist: true });
    if (taken?.isFull) {
      if (sale.SubscriberId) sale.processSubscription(taken.tendered);
      await this.#closer.submitTransaction(sale, Status.PAID);
    } else if (taken?.rest) {
      amount.value = taken.rest;
      await this.#pay(sale, paymentMethodId);
    } else if (taken && amount.due) {
      const added = 'Payment added. Click another payment method to submit the transaction.';
      // At the foot of a phone it would lie on those buttons.
      this.#added = this.#toasts.toastUntilRead(added, { verticalPosition: 'top' });
    }
  }

  async #close(sale: Transaction, status: Status): Promise<void> {
    if (!this.#validateBeforeSubmit(sale)) return;
    if (creditsTooMuch(sale)) return void this.#toasts.toast(REFUSALS.overReturn);
    if (!(await this.#transact.mayPayOut(sale))) return;
    await this.#closer.submitTransaction(sale, status);
  }

  #validateBeforeSubmit(sale: Transaction): boolean {
    this.validate.next();
    const reason = reasonNotToSave(sale, this.#state.currentRegister, this.#state.Company?.ExtraFields);
    if (reason) this.#toasts.toast(reason);
    if (reason === FIELDS_MISSING) this.fieldsMissing.next();
    if (reason === CUSTOMER_MISSING) void this.addCustomer();
    return !reason;
  }

  async #alone(work: (sale: Transaction) => Promise<void>): Promise<void> {
    const sale = this.#state.currentTransaction;
    this.#toasts.withdraw(this.#added);
    // Locked out halfway, the cashier would find neither the summary nor its receipt.
    if (sale) await this.#transact.send(() => this.#lock.holdDuring(work(sale)));
  }
}
