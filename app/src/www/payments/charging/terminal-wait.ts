import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { LockHolds } from '@core/access/lock-holds';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { PaymentAuthorizationMessage } from '@core/state/state-records';
import { errorMessage } from '@core/utilities/error-message';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import {
  catchError,
  defer,
  EMPTY,
  expand,
  filter,
  finalize,
  interval,
  map,
  merge,
  mergeMap,
  type Observable,
  of,
  share,
  switchMap,
  take,
  takeWhile,
  timeout,
} from 'rxjs';
import { PaymentProcessorService } from './payment-processor-service';
import { PaymentReports } from './payment-reports';
import {
  isFinal,
  isQuestion,
  isUnpaid,
  PaymentResult,
  PaymentResultStatus,
  type ProcessorPaymentReply,
} from './payment-result';
import { ProcessorReceipts } from './processor-receipts';
import { receiptOf } from './receipt-text';
import { TerminalDialogs } from './terminal-dialogs';

const vPayCheckFrequency = 20_000;
const BUTTON_TIME_LIMIT_MS = 300_000;
const FURTHER_CHECKS = 3;

const { Success, Fail, InProgress } = PaymentResultStatus;

/** One payment or refund on a terminal. */
export interface TerminalAttempt {
  /** A `TransactionId`, "Inv-S: " and an `InvoiceId`, or "Batch payment". */
  reference: string;
  method: PaymentMethod;
  /** Negative for a refund. */
  amount: number;
  requestRef: string;
  /** Only the own pay service can be cancelled and asked for a result. */
  isOwnPay: boolean;
  /** Takes the processor's reference and receipt. Without one the result carries them, and no prompt is shown. */
  transaction?: Transaction;
}

/** The wait for a terminal's result, for sales, settlements, batches and refunds. */
@Injectable({ providedIn: 'root' })
export class TerminalWait {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(TerminalDialogs);
  readonly #lock = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #processor = inject(PaymentProcessorService);
  readonly #receipts = inject(ProcessorReceipts);
  readonly #reports = inject(PaymentReports);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** Sends the request. The first outcome wins; the others' requests, timers and dialogs end with it. */
  run(attempt: TerminalAttempt, request: Observable<ProcessorPaymentReply | null>): Observable<PaymentResult> {
    const isFollowedUp = attempt.isOwnPay && attempt.amount > 0;
    const closed = this.#dialogs
      .wait({ canCancel: isFollowedUp })
      .pipe(switchMap(() => (attempt.isOwnPay ? this.#cancel(attempt) : this.#abandon())));
    const reports = isFollowedUp ? this.#followUp(attempt).pipe(share()) : EMPTY;
    const asked = reports.pipe(
      filter(isQuestion),
      take(1),
      switchMap((question) => this.#answerPrompt(attempt, question)),
    );
    const replied = request.pipe(
      switchMap((reply) => (reply ? this.#readReply(attempt, reply) : this.#withoutReply(attempt))),
      // A terminal that goes on may have a question later. One that the cashier is at is not asked again.
      expand(({ Status }) => (Status === InProgress ? asked : EMPTY)),
      filter(({ Status }) => !isFollowedUp || Status !== InProgress),
      catchError((error: unknown) => {
        this.#reports.unexpected(error, attempt.reference);
        return EMPTY;
      }),
    );

    const race = merge(closed, this.#conclude(attempt, reports), replied);

    // The inactivity lock would close the dialog while the terminal goes on and charges the card.
    return defer(() => race.pipe(finalize(this.#lock.hold()))).pipe(
      take(1),
      takeWhile((result) => result !== null),
      catchError((error: unknown) => {
        this.#log.log(`RACE ERROR: ${errorMessage(error)}`);
        return EMPTY;
      }),
    );
  }

  /** Asks the processor how the payment ended, and leaves it to the cashier when it cannot say. */
  verify(attempt: TerminalAttempt, checksLeft = FURTHER_CHECKS): Observable<PaymentResult> {
    return this.#query(attempt).pipe(
      switchMap((reply) => {
        if (isFinal(reply)) {
          const receipt = this.#keep(attempt, reply, triggerOf(reply));
          const isPaid = reply.Status === Success;
          return of(PaymentResult.create(isPaid ? Success : Fail, receipt, isPaid ? reply.ProcessorRef : ''));
        }
        return this.#dialogs
          .askToCheckAgain(attempt.amount < 0 ? 'refund' : 'payment', { mayCheck: checksLeft > 0 })
          .pipe(switchMap((again) => (again ? this.verify(attempt, checksLeft - 1) : of(PaymentResult.create(Fail)))));
      }),
    );
  }

  #readReply(attempt: TerminalAttempt, reply: ProcessorPaymentReply): Observable<PaymentResult> {
    const { transaction } = attempt;
    if (transaction) transaction.ProcessorRef = reply.ProcessorRef ?? '';
    if (transaction && isQuestion(reply)) return this.#answerPrompt(attempt, reply);
    const receipt = this.#keep(attempt, reply, triggerOf(reply));
    return of(PaymentResult.create(reply.Status, receipt, transaction ? '' : reply.ProcessorRef));
  }

  #withoutReply(attempt: TerminalAttempt): Observable<PaymentResult> {
    if (attempt.isOwnPay) return attempt.transaction ? this.verify(attempt) : EMPTY;
    // Other processors cannot be asked. Counting the payment as made spares the customer a second charge.
    this.#dialogs.warnUnconfirmed();
    this.#reports.unanswered();
    return of(PaymentResult.create(Success));
  }

  /** @param earlier the receipt that came with a question before this one */
  #answerPrompt(attempt: TerminalAttempt, question: ProcessorPaymentReply, earlier = ''): Observable<PaymentResult> {
    const { reference, method, amount } = attempt;
    const receipt = this.#keep(attempt, question, TriggerAction.PAYMENT_PROCESSOR_BUTTON_REQUEST) || earlier;
    return this.#dialogs.prompt(question).pipe(
      switchMap((choice) =>
        this.#processor
          .processButton(reference, method, amount, choice)
          .pipe(timeout({ first: BUTTON_TIME_LIMIT_MS, with: () => this.#query(attempt) }), this.#busy.untilReply()),
      ),
      switchMap((reply) => {
        // An answer that did not get through says nothing of the payment.
        if (reply?.Status === undefined) return this.verify(attempt);
        if (isQuestion(reply)) return this.#answerPrompt(attempt, reply, receipt);
        this.#keep(attempt, receipt ? reply : { ...reply, Receipt: '' }, TriggerAction.PAYMENT_PROCESSOR_BUTTON_RESULT);
        return of(PaymentResult.create(reply.Status, receipt));
      }),
    );
  }

  /** The card may have been charged before the cancel reached the terminal, so its answer decides nothing. */
  #cancel(attempt: TerminalAttempt): Observable<PaymentResult> {
    return this.#processor.cancelPayment(attempt.reference, attempt.method, attempt.requestRef).pipe(
      this.#busy.untilReply(),
      switchMap(() => this.verify(attempt)),
    );
  }

  /** Another processor's terminal cannot be called back. */
  #abandon(): Observable<null> {
    this.#dialogs.warnAbandoned();
    return of(null);
  }

  /** A notice proves nothing by itself: like the timer, it only prompts a query. */
  #followUp(attempt: TerminalAttempt): Observable<ProcessorPaymentReply | null> {
    const noticed = this.#state.PaymentAuthorization.pipe(
      filter((notice) => this.#concerns(attempt, notice)),
      mergeMap(() => this.#query(attempt)),
    );
    const polled = interval(vPayCheckFrequency).pipe(switchMap(() => this.#query(attempt)));
    return merge(noticed, polled);
  }

  #conclude(attempt: TerminalAttempt, reports: Observable<ProcessorPaymentReply | null>): Observable<PaymentResult> {
    // Without a sale there is no prompt, so a question ends the wait here as it does in the first reply.
    const ends = (reply: ProcessorPaymentReply | null): reply is ProcessorPaymentReply =>
      (!attempt.transaction && isQuestion(reply)) || isFinal(reply);
    return reports.pipe(
      filter(ends),
      map((reply) => {
        const receipt = this.#keep(attempt, reply, TriggerAction.PAYMENT_PROCESSOR_BUTTON_RESULT);
        return PaymentResult.create(reply.Status, receipt, reply.ProcessorRef);
      }),
    );
  }

  #concerns({ reference }: TerminalAttempt, { paymentRef, requestRef }: PaymentAuthorizationMessage): boolean {
    if (!paymentRef || requestRef !== this.#state.requestRef) return false;
    if (reference === paymentRef || reference === `Inv-S: ${paymentRef}`) return true;
    return paymentRef.startsWith('Batch payment') && !/(transaction|invoice)\/pay/.test(this.#router.url);
  }

  #query({ reference, method, amount, requestRef }: TerminalAttempt): Observable<ProcessorPaymentReply | null> {
    return this.#processor.getPaymentResult(reference, method, amount, requestRef).pipe(catchError(() => of(null)));
  }

  /** Writes what the reply holds on the transaction, and returns the receipt for the result. */
  #keep({ transaction }: TerminalAttempt, reply: ProcessorPaymentReply, trigger: TriggerAction | undefined): string {
    if (!transaction) return this.#receipts.format(receiptOf(reply), reply.ReceiptWidth);
    if (reply.Status === Success && reply.ProcessorRef) transaction.ProcessorRef = reply.ProcessorRef;
    this.#receipts.announce(transaction, reply, trigger);
    return receiptOf(reply);
  }
}

function triggerOf({ Status }: ProcessorPaymentReply): TriggerAction | undefined {
  if (Status === Success) return TriggerAction.PAYMENT_PROCESSOR_PAYMENT_SUCCESS;
  return isUnpaid(Status) ? TriggerAction.PAYMENT_PROCESSOR_PAYMENT_FAIL : undefined;
}
