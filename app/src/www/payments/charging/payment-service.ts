/*
 * Routes a payment or refund to the place that can carry it out: nowhere for cash or a balance,
 * the online payments for Stripe and e-commerce methods, or a payment terminal. Both
 * `process…Payment` entry points open an attempt with a fresh request reference, check the
 * connection and then pick the route. For a refund the terminal route also works out which sale
 * the money goes back against, and holds the own pay service to what was paid. Outcomes, refusals
 * included, are delivered as a `PaymentResult`, and the transaction's reference and receipt fields
 * carry the processor's data to the caller.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { createRandomId } from '@core/utilities/guid';
import type { Contact } from '@model/contact/contact';
import { isCardMethod, type PaymentMethod, spendsBalance } from '@model/payment-method/payment-method';
import { processorOf } from '@model/payment-method/payment-processor';
import { sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { defer, type Observable, of, tap } from 'rxjs';
import { AnnouncedRefunds } from './announced-refunds';
import { inCents } from './card-calls';
import { OnlinePayments } from './online-payments';
import { PaymentProcessorService } from './payment-processor-service';
import { PaymentResult, PaymentResultStatus } from './payment-result';
import { ProcessorReceipts } from './processor-receipts';
import { heldOf, MORE_THAN_PAID, NOT_PAID_BY_METHOD, refundablePayments } from './refundable-payments';
import { type TerminalAttempt, TerminalWait } from './terminal-wait';

/** The `Id` of the own pay service among the processors. */
export const OWN_PAY_SERVICE = 2;

const { Success, Fail, OffLineFail } = PaymentResultStatus;

/**
 * Takes one payment (a positive amount) or refund (a negative one) through a payment method. Each subscription is an
 * attempt of its own, and dropping it closes its dialogs. A stream that ends without a result was not successful.
 */
@Injectable({ providedIn: 'root' })
export class PaymentService {
  readonly #announced = inject(AnnouncedRefunds);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #online = inject(OnlinePayments);
  readonly #processor = inject(PaymentProcessorService);
  readonly #receipts = inject(ProcessorReceipts);
  readonly #state = inject(StateProvider);
  readonly #terminal = inject(TerminalWait);
  readonly #toasts = inject(ToastProvider);

  /** Leaves the processor's reference and receipt on the transaction, where `addPayment` finds them. */
  processTransactionPayment(
    transaction: Transaction,
    method: PaymentMethod,
    amount: number,
    refundedId?: string,
  ): Observable<PaymentResult> {
    // Clearing comes before the connection check, so even an attempt that ends at once leaves
    // nothing of an earlier one for `addPayment` to pick up.
    return this.#attempt((requestRef) => {
      transaction.ProcessorRef = '';
      transaction.ProcessorReceipt = '';
      if (this.#needsConnection(method)) return ended(OffLineFail);
      const attempt = () => this.#processTransaction(transaction, method, amount, requestRef, refundedId);
      // An explicit `refundedId` overrides the return that is in hand, and `paid` is then the
      // transaction itself.
      const returned = refundedId ? undefined : this.#state.returnOrRefundingTransaction;
      const paid = returned ?? transaction;
      const isAnnounced = isCardMethod(method) || this.#connection.IsOnline;
      // Only a refund of a sale that has an `Id` is announced. A card refund is announced whatever
      // the connection says, one by another method only when online.
      return amount < 0 && paid.Id && isAnnounced
        ? this.#announced.during({ sale: transaction, paid, amount, method }, attempt)
        : attempt();
    });
  }

  #processTransaction(
    transaction: Transaction,
    method: PaymentMethod,
    amount: number,
    requestRef: string,
    refundedId?: string,
  ): Observable<PaymentResult> {
    // It may still have the terminal of the card method that it was, which must not charge the card as well.
    if (spendsBalance(method) && !refundedId) return ended(Success);
    // Methods without an online account, cash included, take the terminal route, which ends at
    // once with success if they have no processor.
    if (!method.StripeUserId && !method.EcommerceRegisterId) {
      const payment = { reference: transaction.TransactionId, method, amount, requestRef, transaction };
      return this.#onTerminal(payment, refundedId);
    }
    return this.processEcommerceTransaction(transaction, method, amount).pipe(
      tap(({ Status, Ref }) => {
        // Written on success only, so a failed attempt leaves the blank set at its start.
        if (Status === Success) transaction.ProcessorRef = Ref;
      }),
    );
  }

  /** For money that belongs to no single transaction: "Batch payment", or "Inv-S: " and an `InvoiceId`. */
  processPayment(
    reference: string,
    method: PaymentMethod,
    amount: number,
    customer?: Contact | null,
  ): Observable<PaymentResult> {
    return this.#attempt((requestRef) => {
      if (this.#needsConnection(method)) return ended(OffLineFail);
      // Comes before the routes below for the same reason as in `#processTransaction`: the method
      // may still carry its old card settings.
      if (spendsBalance(method)) return ended(Success);
      if (method.StripeUserId) {
        return this.#online.payByStripe({
          description: reference,
          paymentMethod: method,
          amount,
          currentCustomer: customer,
        });
      }
      if (method.EcommerceRegisterId) return this.processEcommercePayment(reference, method, amount, customer);
      // There is no transaction here, so a negative amount on the own pay service ends as Fail in
      // `#onTerminal`.
      return this.#onTerminal({ reference, method, amount, requestRef });
    });
  }

  processEcommerceTransaction(
    transaction: Transaction,
    method: PaymentMethod,
    amount: number,
  ): Observable<PaymentResult> {
    // The online refund takes a positive amount. `defer` makes the call anew for each
    // subscription, since this method can be used without going through `#attempt`.
    if (amount < 0) return defer(() => this.#online.refund(transaction, method, -amount));
    if (!method.StripeUserId) {
      return this.processEcommercePayment(`T-S: ${transaction.TransactionId}`, method, amount, transaction.Customer);
    }
    const description = 'Payment for in-store transaction';
    return this.#online.payByStripe({ description, transaction, paymentMethod: method, amount });
  }

  processEcommercePayment(
    reference: string,
    method: PaymentMethod,
    amount: number,
    customer?: Contact | null,
    currencyCode = this.#state.Store?.CurrencyCode,
  ): Observable<PaymentResult> {
    return this.#online.payByOwnPay({
      paymentReference: reference,
      paymentMethod: method,
      amount,
      currentCustomer: customer,
      currencyCode,
    });
  }

  /**
   * Asks again about an attempt made earlier, so the caller passes that attempt's `requestRef` and
   * no new one is made.
   */
  verifyVPayPaymentResult(
    transaction: Transaction,
    method: PaymentMethod,
    amount: number,
    requestRef: string,
    checksLeft?: number,
  ): Observable<PaymentResult> {
    const attempt = { reference: transaction.TransactionId, method, amount, requestRef, isOwnPay: true, transaction };
    return this.#terminal.verify(attempt, checksLeft);
  }

  /**
   * Keeps the receipt already there when the new one is unreadable or comes out empty.
   */
  setTransactionReceipt(transaction: Transaction, receipt: string, width: number): void {
    this.#receipts.write(transaction, receipt, width);
  }

  /**
   * Gives an empty string, after reporting the error, for a receipt that cannot be read.
   */
  getReceipt(receipt: string, width: number): string {
    return this.#receipts.format(receipt, width);
  }

  #attempt(pay: (requestRef: string) => Observable<PaymentResult>): Observable<PaymentResult> {
    // `defer` draws a new id per subscription, so resubscribing never reuses a reference. The
    // state holds the latest one, while the attempt keeps its own through the parameter.
    return defer(() => pay((this.#state.requestRef = createRandomId())));
  }

  #needsConnection(method: PaymentMethod): boolean {
    return !this.#connection.IsOnline && !!(method.StripeUserId || method.Processor);
  }

  #onTerminal(payment: Omit<TerminalAttempt, 'isOwnPay'>, refundedId?: string): Observable<PaymentResult> {
    const { reference, method, amount, requestRef, transaction } = payment;
    // Nothing has to be asked of a processor, as with cash, so the payment counts as made.
    if (!method.Processor) return ended(Success);
    const processor = processorOf(method, this.#state.PaymentProcessors);
    if (!processor) return this.#refuse('Payment processor not found.');

    const isOwnPay = processor.Id === OWN_PAY_SERVICE;
    // What is taken in exchange can have been paid by card, too.
    const isOwn = transaction && -amount <= heldOf(refundablePayments(method, transaction));
    const returned = refundedId || isOwn ? undefined : this.#state.returnOrRefundingTransaction;
    if (isOwnPay && amount < 0) {
      // Without a transaction there are no payments to hold the refund against.
      if (!transaction) return ended(Fail);
      const payments = refundablePayments(method, transaction, returned);
      if (payments.length === 0) return this.#refuse(NOT_PAID_BY_METHOD);
      // Compared in cents because sums drift: 0.1 and 0.7 add up to just under 0.8, which would
      // refuse a full refund of 0.8.
      if (inCents(-amount) > inCents(sumOf(payments, (paid) => paid.Amount))) return this.#refuse(MORE_THAN_PAID);
    }

    // The returned sale comes first, then the id the caller named, and otherwise the payment's own
    // reference.
    const refunded = returned?.TransactionId ?? refundedId ?? reference;
    // The sign only picks the request, and both kinds send a positive amount. The terminal attempt
    // below keeps the signed one.
    const request =
      amount > 0
        ? this.#processor.processPayment(reference, method, amount, requestRef)
        : this.#processor.processRefund(reference, method, Math.abs(amount), refunded, requestRef);
    return this.#terminal.run({ ...payment, isOwnPay }, request);
  }

  /**
   * The toast appears on the call, not on subscription. Its callers run inside the `defer` of
   * `#attempt`, so merely building a payment stream shows nothing.
   */
  #refuse(reason: string): Observable<PaymentResult> {
    this.#toasts.toast(reason);
    return of(PaymentResult.refused(reason));
  }
}

function ended(status: PaymentResultStatus): Observable<PaymentResult> {
  return of(PaymentResult.create(status));
}
