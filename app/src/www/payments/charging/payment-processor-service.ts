/*
 * Sends requests about card payments to the back-end as POST calls, with the payment method as the
 * body and the rest in the query. Charges and refunds keep a refusal apart from silence: a refusal
 * becomes a failed result, while silence stays null for the caller or, in an online refund, is put
 * to the user as a question. The other calls pass on the bare reply. Nearly all terminal calls
 * describe their attempt through #attempt, with the same reference and requestRef.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { BackendCall } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { delay, map, type Observable, of, switchMap } from 'rxjs';
import { encodeAppInfo } from './app-info';
import { inCents, isTurnedDown, MONEY_CALL, pathWith } from './card-calls';
import { PaymentResult, PaymentResultStatus, type ProcessorPaymentReply } from './payment-result';
import { UnansweredCard } from './unanswered-card';

/**
 * Rules out an automatic resend but, unlike CARD_CALL, leaves checkToken at its default.
 */
const SENT_ONCE = { retryOnFailure: false };
const TIME_TO_READ_MS = 2000;

type Query = Record<string, string | number>;
type Reply = Observable<ProcessorPaymentReply | null>;

interface OnlineRefundReply {
  status?: string;
  message?: string;
  pspReference?: string;
}

/** The back-end's card processor API. Terminals take amounts in currency units, online refunds in cents. */
@Injectable({ providedIn: 'root' })
export class PaymentProcessorService {
  readonly #busy = inject(Busy);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #unanswered = inject(UnansweredCard);

  /**
   * Emits null when no answer came. The card may have been charged then, so null must not be read
   * as a refusal.
   */
  processPayment(reference: string, method: PaymentMethod, amount: number, requestRef = ''): Reply {
    return this.#moveMoney(
      'ProcessPayment',
      this.#paymentQuery(reference, method, amount, requestRef),
      method,
      MONEY_CALL,
    );
  }

  getPaymentResult(reference: string, method: PaymentMethod, amount: number, requestRef: string): Reply {
    return this.#post('GetPaymentResult', this.#paymentQuery(reference, method, amount, requestRef), method, SENT_ONCE);
  }

  cancelPayment(reference: string, method: PaymentMethod, requestRef: string): Reply {
    const query = { transactionId: reference, ...this.#attempt(reference, method, requestRef) };
    return this.#post('CancelPayment', query, method, SENT_ONCE);
  }

  processRefund(
    reference: string,
    method: PaymentMethod,
    amount: number,
    refundedId: string,
    requestRef: string,
  ): Reply {
    // Without a refundedId, the refund's own reference also stands in for the payment that is
    // refunded.
    const query = {
      amount,
      transactionId: reference,
      xTransactionId: refundedId || reference,
      ...this.#attempt(reference, method, requestRef),
    };
    return this.#moveMoney('ProcessRefund', query, method, { ...SENT_ONCE, waitsForAnswer: true });
  }

  /**
   * Sends neither appInfo nor requestRef, so the transaction reference alone ties the button to
   * its payment.
   */
  processButton(reference: string, method: PaymentMethod, amount: number, button: string): Reply {
    return this.#post('ButtonClick', { amount, transactionId: reference, button }, method, { waitsForAnswer: true });
  }

  processEcommerceRefund(
    transactionId: string,
    method: PaymentMethod,
    amount: number,
    previousReference: string,
  ): Observable<PaymentResult> {
    // 19.99 * 100 is 1998.9999999999998 in floating point; inCents makes it 1999.
    const query = { amount: inCents(amount), reference: `Refund: ${transactionId}`, previousReference };
    return this.#send<OnlineRefundReply>('ProcessEcommerceRefund', query, method, MONEY_CALL).pipe(
      this.#busy.untilReply(),
      switchMap((outcome) => {
        const { reply } = outcome;
        // No reply and no refusal means that the money may already have gone back, so the user has
        // to find out. A refusal without a body goes on and ends as Fail.
        if (!reply && !isTurnedDown(outcome)) return this.#askAboutRefund();
        const isAccepted = reply?.status === 'received';
        const status = isAccepted ? PaymentResultStatus.Success : PaymentResultStatus.Fail;
        const result = of(PaymentResult.create(status, '', reply?.pspReference));
        // Only a failure with a message is held back, so that the toast can be read before the
        // caller reacts.
        if (isAccepted || !reply?.message) return result;
        this.#toasts.toast(reply.message);
        return result.pipe(delay(TIME_TO_READ_MS));
      }),
    );
  }

  /**
   * Turns the user's answer into a final result. It has no processor reference, as none was
   * received.
   */
  async #askAboutRefund(): Promise<PaymentResult> {
    const isRefunded = await this.#unanswered.ask('refund');
    return PaymentResult.create(isRefunded ? PaymentResultStatus.Success : PaymentResultStatus.Fail);
  }

  #paymentQuery(reference: string, method: PaymentMethod, amount: number, requestRef: string) {
    const attempt = this.#attempt(reference, method, requestRef);
    return { amount, transactionId: reference, ...attempt, softwareVersion: this.#state.version };
  }

  /**
   * The requestRef travels twice, inside the encoded appInfo and openly in the query. A method
   * without EnableTipping counts as one that asks for no tip.
   */
  #attempt(reference: string, method: PaymentMethod, requestRef: string) {
    const { appName, version } = this.#state;
    const asksForTip = !!method.EnableTipping;
    return { appInfo: encodeAppInfo({ appName, version, reference, requestRef, asksForTip }), requestRef };
  }

  /** Silence can count as paid, so a request that was turned down, or never sent, must not pass for silence. */
  #moveMoney(action: string, query: Query, method: PaymentMethod, flags: Partial<BackendCall>): Reply {
    // The reply is spread after the Fail, so a Status of its own wins and its other fields are
    // kept. Spreading null adds nothing, which leaves a plain Fail.
    return this.#send<ProcessorPaymentReply>(action, query, method, flags).pipe(
      map((outcome) =>
        isTurnedDown(outcome) ? { Status: PaymentResultStatus.Fail, ...outcome.reply } : outcome.reply,
      ),
    );
  }

  /**
   * Drops all of the outcome but the reply, so a caller that gets null cannot tell why.
   */
  #post<T = ProcessorPaymentReply>(
    action: string,
    query: Query,
    method: PaymentMethod,
    flags: Partial<BackendCall> = {},
  ): Observable<T | null> {
    return this.#send<T>(action, query, method, flags).pipe(map(({ reply }) => reply));
  }

  /**
   * Hands back the whole outcome, since isTurnedDown needs its kind and not just the reply.
   */
  #send<T>(action: string, query: Query, body: PaymentMethod, flags: Partial<BackendCall>) {
    return this.#http.send<T>({
      method: 'POST',
      path: pathWith(`PaymentProcessors/${action}/`, query),
      body,
      ...flags,
    });
  }
}
