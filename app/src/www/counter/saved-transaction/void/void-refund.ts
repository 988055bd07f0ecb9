/*
 * Refunds a card payment as a payment of the negative total, and reports the reference and receipt
 * that a void can then record. The payment runs on a copy of the reloaded transaction, and its
 * first result, an error or the time limit settles the outcome. Anything but a success ends in
 * null and a toast, so a caller must take null as "do not void". After a success the reloaded
 * transaction takes over the copy's revision.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Transaction } from '@model/transaction/transaction';
import { type PaymentResult, PaymentResultStatus } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { catchError, firstValueFrom, of, takeUntil, timer } from 'rxjs';
import { SavedTransactions } from '../actions/saved-transactions';
import type { RefundOffer } from './refund-offer';

const FAILURE_TOAST_MS = 8000;

export interface Refund extends RefundOffer {
  reference: string;
  receipt: string;
}

/** Gives the card money back on the terminal, before anything is voided. */
@Injectable({ providedIn: 'root' })
export class VoidRefund {
  readonly #payments = inject(PaymentService);
  readonly #saved = inject(SavedTransactions);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);

  /** Null when the refund is not known to have gone through; the user has then been told. */
  async refundBeforeVoid(reloaded: Transaction, offer: RefundOffer, timeLimitMs: number): Promise<Refund | null> {
    // The payment service writes the refund's reference on what it is given; the sale keeps that of its payment.
    const subject = this.#saved.copyOf(reloaded);
    // Cleared so that a reference found here afterwards can only come from the refund, and not
    // from the payment being refunded.
    subject.ProcessorRef = subject.ProcessorReceipt = undefined;
    // The sign makes it a refund: an offer with a total of 25 is processed as -25.
    const results = this.#payments
      .processTransactionPayment(subject, offer.method, -offer.total, subject.TransactionId)
      .pipe(
        takeUntil(timer(timeLimitMs)),
        catchError((error: unknown) => {
          this.#log.handleError(error);
          return of(null);
        }),
      );
    // The time limit completes the stream without a value, which would reject here without the
    // default. Only the first result counts, so one that is still in progress is treated as no
    // success.
    const result = await firstValueFrom(results, { defaultValue: null });

    if (result?.Status !== PaymentResultStatus.Success) {
      this.#log.log('Card refund before void was not successful. Void aborted.');
      this.#toasts.toastError(failureText(result), '', FAILURE_TOAST_MS);
      return null;
    }
    const { ProcessorRef, ProcessorReceipt: receipt = '', Revision } = subject;
    // The payment may have moved the copy to a newer revision, and the caller goes on with the
    // reloaded transaction.
    reloaded.Revision = Revision;
    // An empty reference is passed over as well: '' on the copy and 'R7' in the result give 'R7',
    // and neither gives ''.
    const reference = [ProcessorRef, result.Ref].find(Boolean) ?? '';
    this.#log.log(`Card refunded before void. Reference: ${reference}`);
    return { ...offer, reference, receipt };
  }
}

function failureText(result: PaymentResult | null): string {
  switch (result?.Status) {
    // No status means that the time ran out or the call threw, so the money may or may not have
    // been returned.
    case undefined:
    case PaymentResultStatus.InProgress:
      return 'The card refund did not return a result. The transaction has not been voided - check the payment terminal before trying again.';
    case PaymentResultStatus.OffLineFail:
      return 'Cannot refund a card payment while offline. The transaction has not been voided.';
    default:
      return `${result?.Reason ?? 'The card refund was not successful.'} The transaction has not been voided.`;
  }
}
