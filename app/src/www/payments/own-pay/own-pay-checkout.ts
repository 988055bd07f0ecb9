/*
 * Runs one card payment from its session to its result and publishes the progress as signals.
 * `start` asks the back-end for a session and mounts the kit's card form; a payment then goes out
 * through that form or, for a stored card, straight to the back-end. Both ways pass through
 * `#begin`, which takes the payment guard and moves `stage` to `submitted`, and the outcome is
 * settled in `#takeResult`, `#takeSilence` or `refuse`. The stage can also be set from outside, by
 * a host that hears of the charge another way.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { CreditCard } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { type CheckoutCard, CheckoutKit, type CheckoutSession } from '@www/integrations/card-kits/checkout-kit';
import { firstValueFrom, Subject } from 'rxjs';
import { CARD_CALL, inCents, MONEY_CALL, pathWith } from '../charging/card-calls';
import { PaymentGuard } from '../charging/payment-guard';
import { UnansweredCard } from '../charging/unanswered-card';

const NOT_STARTED = 'Could not start card entry. ';
const REFUSED = 'Payment refused. Please check the card details.';
const NETWORK_ERROR = 'NETWORK_ERROR';
const KIT_ERRORS: Partial<Record<string, string>> = {
  [NETWORK_ERROR]: 'Network error. Please check your Internet connection.',
  ERROR: 'Something went wrong. Please try again.',
};

/**
 * `authorised` is final: the card has been charged, and no other may be tried. After `unanswered` another may, but this one
 * can have been charged.
 */
export type CheckoutStage = 'idle' | 'submitted' | 'unanswered' | 'authorised';

export interface OwnPayOrder {
  /** In currency units. */
  amount: number;
  email: string;
  paymentMethodId: string;
  paymentReference: string;
  contactId: string;
  shopperInteraction: string;
  recurringProcessingModel: string;
  /**
   * Comes back in the realtime notice, by which the host knows the notice as its own.
   */
  requestRef: string;
}

type SessionReply = Partial<CheckoutSession> & { reference?: string };

/** One payment at the own pay service's checkout. The card entry and the pay frame each provide their own. */
@Injectable()
export class OwnPayCheckout {
  readonly #destroyRef = inject(DestroyRef);
  readonly #guard = inject(PaymentGuard);
  readonly #http = inject(HttpServiceProvider);
  readonly #kit = inject(CheckoutKit);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #unanswered = inject(UnansweredCard);
  readonly #isStarting = signal(false);

  readonly stage = signal<CheckoutStage>('idle');
  readonly error = signal('');
  readonly card = signal<CheckoutCard | undefined>(undefined);
  readonly cardValid = signal(false);
  readonly takesCard = computed(() => this.stage() === 'idle' || this.stage() === 'unanswered');
  /**
   * Also true once the card has been charged, since `authorised` takes no card. `canPay` then
   * stays false for good.
   */
  readonly isLoading = computed(() => this.#isStarting() || !this.takesCard());
  readonly canPay = computed(() => this.cardValid() && !this.isLoading() && !this.#state.IsBusy);
  /** The kit has reported a new card authorised. Carries the session's reference. */
  readonly completed = new Subject<string>();

  constructor() {
    this.#destroyRef.onDestroy(() => this.#removeCard());
  }

  /** Makes a session and shows its card form in `host`. */
  async start(host: HTMLElement, order: OwnPayOrder): Promise<void> {
    this.#removeCard();
    // Zero, a negative amount and NaN all fail this comparison, so no session is requested for
    // them.
    this.error.set(order.amount > 0 ? '' : 'There is nothing to pay.');
    if (this.error()) return;
    this.#isStarting.set(true);
    try {
      const reply = await this.#createSession(order);
      // A text reply is a message and has no fields to read, and null has none either. Both become
      // an empty object here and so fail the check for `id` and `sessionData`.
      const { id, sessionData, reference }: SessionReply = typeof reply === 'string' ? {} : (reply ?? {});
      // The session's own reference goes before the order's, and `completed` later passes on
      // whichever was chosen.
      if (id && sessionData) await this.#mountCard(host, { id, sessionData }, reference ?? order.paymentReference);
      else if (reply && typeof reply === 'string') this.error.set(NOT_STARTED + reply);
      else this.error.set(`${NOT_STARTED}Please check the connection and try again.`);
    } catch (error) {
      this.#log.handleError(error);
      this.error.set(`${NOT_STARTED}Please try again.`);
    } finally {
      this.#isStarting.set(false);
    }
  }

  /**
   * Returns before there is a result, which the kit reports later through the callbacks given in
   * `#mountCard`. The Enter key in the form comes here as well, so these checks cannot be left to
   * a disabled button.
   */
  payWithNewCard(): void {
    this.error.set('');
    if (!this.cardValid()) this.card()?.showValidation();
    else if (this.canPay() && this.#begin()) this.card()?.submit();
  }

  /**
   * Works without the kit's form: the back-end gets the stored card's id from `PayLoad`, and the
   * result code is in its reply. `completed` is not emitted, so a host learns of the charge from
   * `stage` or from a notice. If another payment holds the guard, nothing is sent.
   */
  async payWithStoredCard(card: CreditCard, order: OwnPayOrder, method: PaymentMethod | undefined): Promise<void> {
    if (!this.#begin()) return;
    // The two fixed values follow the spread, and so replace those that the order carries for a
    // new card.
    const path = pathWith('PaymentProcessors/PayByToken/', {
      amount: inCents(order.amount),
      shopperEmail: order.email,
      ...this.#shopperQuery({
        ...order,
        recurringProcessingModel: 'UnscheduledCardOnFile',
        shopperInteraction: 'ContAuth',
      }),
      storedPaymentMethodId: card.PayLoad,
      requestRef: order.requestRef,
      softwareVersion: this.#state.version,
    });
    const call = this.#http.send<{ resultCode?: string }>({ method: 'POST', path, body: method, ...MONEY_CALL });
    const { kind, reply } = await firstValueFrom(call);
    // Only `notReached` leaves the charge in doubt. Every other kind is judged by its result code.
    if (kind === 'notReached') this.#takeSilence();
    else this.#takeResult(reply?.resultCode);
  }

  /** Makes ready for another card, unless this one has been charged. */
  refuse(reason: string, stage: CheckoutStage = 'idle'): void {
    // A late failure cannot undo a charge, and after destruction neither the signals nor the guard
    // are touched.
    if (this.stage() === 'authorised' || this.#destroyRef.destroyed) return;
    this.stage.set(stage);
    this.error.set(reason);
    this.#guard.release();
  }

  /**
   * The stage is checked before the guard, so a call that comes at the wrong stage never leaves
   * the guard taken. Whoever gets true must see the payment settled: `refuse` releases the guard,
   * while a charge leaves it held until the host releases it.
   */
  #begin(): boolean {
    if (!this.takesCard() || !this.#guard.tryAcquire()) return false;
    this.stage.set('submitted');
    this.error.set('');
    return true;
  }

  /** A notice may have come first, and has then told what became of the card. */
  #takeSilence(): void {
    if (this.stage() === 'submitted') this.refuse(this.#unanswered.advice, 'unanswered');
  }

  /**
   * Only the exact code `Authorised` counts as paid; any other code, or none, goes to `refuse`.
   * That call changes nothing if a notice has already set `authorised`.
   */
  #takeResult(resultCode: string | undefined): void {
    if (resultCode === 'Authorised') this.stage.set('authorised');
    // A notice that came first has said why.
    else this.refuse(this.error() || REFUSED);
  }

  async #createSession(order: OwnPayOrder): Promise<SessionReply | string | null> {
    const path = pathWith('PaymentProcessors/CreateAdyenPaymentSession', {
      amount: inCents(order.amount),
      shopperEmail: order.email,
      paymentMethodId: order.paymentMethodId,
      ...this.#shopperQuery(order),
      requestRef: order.requestRef,
      softwareVersion: this.#state.version,
    });
    // The pay frame makes this call too and has no session, hence `withAuth: false`.
    const call = this.#http.send<SessionReply | string>({ method: 'POST', path, withAuth: false, ...CARD_CALL });
    return (await firstValueFrom(call)).reply;
  }

  /**
   * The part of the query that both kinds of payment share. The contact's id goes out as
   * `shopperReference`, under which `CardWallet` later asks for the stored cards. With the name
   * `Shop` and version `2.1`, `applicationInfo` is `Shop:2.1`.
   */
  #shopperQuery({ paymentReference, recurringProcessingModel, contactId, shopperInteraction }: OwnPayOrder) {
    const applicationInfo = `${this.#state.appName}:${this.#state.version}`;
    return {
      reference: paymentReference,
      applicationInfo,
      recurringProcessingModel,
      shopperReference: contactId,
      shopperInteraction,
    };
  }

  async #mountCard(host: HTMLElement, session: CheckoutSession, reference: string): Promise<void> {
    const card = await this.#kit.mountCard(host, session, {
      onCompleted: (resultCode) => {
        // The stage moves first, so a subscriber to `completed` already finds `authorised`.
        this.#takeResult(resultCode);
        if (resultCode === 'Authorised') this.completed.next(reference);
      },
      onError: (name) => {
        // A connection lost after submission leaves the charge unknown, so it is treated as
        // silence. Other errors make the form ready again, and a name that `KIT_ERRORS` lacks
        // shows no message.
        if (name === NETWORK_ERROR && this.stage() === 'submitted') this.#takeSilence();
        else this.refuse(KIT_ERRORS[name] ?? '');
      },
      onChange: (isValid) => {
        this.error.set('');
        this.cardValid.set(isValid);
      },
      onEnter: () => this.payWithNewCard(),
    });
    // The host may be gone before the kit has finished mounting. The destroy hook has then already
    // run without finding this card, so it must be unmounted here.
    if (this.#destroyRef.destroyed) card.unmount();
    else this.card.set(card);
  }

  #removeCard(): void {
    this.card()?.unmount();
    this.card.set(undefined);
    this.cardValid.set(false);
  }
}
