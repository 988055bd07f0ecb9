/*
 * Runs a card payment as a dialog and turns what the dialog closes with into a PaymentResult. Both
 * kinds of payment go through #enterCard, so nothing opens before somebody subscribes, and
 * dropping the subscription closes the dialog. A refund needs no card entry: it looks for one
 * earlier payment that can bear the whole amount and passes it to the processor service. Refusals
 * arrive as results, not as errors of the observable.
 */
import type { ComponentType } from '@angular/cdk/portal';
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Contact } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { delay, map, type Observable, of } from 'rxjs';
import { VendaroPayComponent } from '../own-pay/vendaro-pay/vendaro-pay';
import { StripePayment } from '../stripe/stripe-payment/stripe-payment';
import { attemptDialog } from './attempt-dialog';
import { inCents } from './card-calls';
import { PaymentProcessorService } from './payment-processor-service';
import { PaymentResult, PaymentResultStatus } from './payment-result';
import { fullestOf, MORE_THAN_PAID, NOT_PAID_BY_METHOD, refundablePayments } from './refundable-payments';

/**
 * Keeps the message about too large a refund on screen for a while before the caller hears of the
 * refusal.
 */
const REFUSAL_DELAY_MS = 2500;

const { Success, Fail } = PaymentResultStatus;

interface CardEntry {
  paymentMethod: PaymentMethod;
  amount: number;
  /** Default the store's. */
  currencyCode?: string;
  currentCustomer?: Contact | null;
}

/** Payments by a card that is typed in or stored, and their refunds. */
@Injectable({ providedIn: 'root' })
export class OnlinePayments {
  readonly #dialogs = inject(DialogProvider);
  readonly #processor = inject(PaymentProcessorService);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  payByStripe(entry: CardEntry & { description: string; transaction?: Transaction }): Observable<PaymentResult> {
    return this.#enterCard(StripePayment, entry).pipe(
      map(({ answer }) => PaymentResult.create(answer === Success ? Success : Fail)),
    );
  }

  /** An authorised card is paid, even when the cashier did not wait for the notice that carries its reference. */
  payByOwnPay(
    entry: CardEntry & { paymentReference: string; useOnPaymentCompleteEvent?: boolean },
  ): Observable<PaymentResult> {
    return this.#enterCard(VendaroPayComponent, entry).pipe(
      map(({ answer, component }) => {
        // The entry closes with the processor's reference as a string; any other value counts as
        // none. Then isAuthorised() decides, so closing after the authorisation is Success and
        // closing before it is Fail.
        const reference = typeof answer === 'string' ? answer : '';
        return PaymentResult.create(reference || component.isAuthorised() ? Success : Fail, '', reference);
      }),
    );
  }

  /** A processor refunds against one payment, so several smaller ones do not add up. */
  refund(transaction: Transaction, method: PaymentMethod, amount: number): Observable<PaymentResult> {
    const payments = refundablePayments(method, transaction, this.#state.returnOrRefundingTransaction);
    const { payment, left } = fullestOf(payments);
    // The processor finds the payment by its ProcessorRef, so one without it is treated as if
    // there were none.
    if (!payment?.ProcessorRef) {
      this.#toasts.toast(NOT_PAID_BY_METHOD);
      return of(PaymentResult.refused(NOT_PAID_BY_METHOD));
    }
    // Cents keep floating-point remainders out of the comparison: 0.3 - 0.1 leaves
    // 0.19999999999999998, which would refuse a refund of 0.2. With payments of 30 and 20, a
    // refund of 40 is refused.
    if (inCents(amount) <= inCents(left)) {
      return this.#processor.processEcommerceRefund(transaction.TransactionId, method, amount, payment.ProcessorRef);
    }
    if (payments.length > 1) this.#explainMismatch(left);
    else this.#toasts.toast(MORE_THAN_PAID);
    return of(PaymentResult.refused(MORE_THAN_PAID)).pipe(delay(REFUSAL_DELAY_MS));
  }

  #explainMismatch(largest: number): void {
    this.#dialogs.showMessage(
      'Amount mismatch',
      'There are multiple payments which need to be refunded indivisually.<br>' +
        `Enter an amount less than the largest amount paid in a single payment which is: ${this.#utilities.formatCurrency(largest, true)}.`,
      'OK',
    );
  }

  #enterCard<T>(component: ComponentType<T>, entry: CardEntry) {
    return attemptDialog(() => {
      const { CurrencyCode: currencyCode, CurrencyDisplay: currencyDisplay } = this.#state.Store ?? {};
      // The entry is spread last, so its currencyCode wins over the store's. Its keys all become
      // inputs, so each must be the name of an input of the component.
      const inputs = { payColor: 'accent', notExternalPage: true, currencyCode, currencyDisplay, ...entry };
      // Going back in the browser must not tear down an entry whose card may be in the middle of a
      // charge.
      const dialog = this.#dialogs.openFullScreenNarrowVarHeight(component, { closeOnNavigation: false });
      for (const [name, value] of Object.entries(inputs)) dialog.componentRef?.setInput(name, value);
      return dialog;
    });
  }
}
