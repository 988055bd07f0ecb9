/*
 * Turns payments, stored cards and the link to a store's Stripe account into calls on the
 * back-end's StripePayment actions. Arguments travel in the query string, and #call reduces an
 * outcome to its reply, so its callers learn no reason when no reply came. The methods disconnect
 * and chargeExistingCustomer go to the HTTP service directly because they need the outcome itself.
 * Linking runs in two halves: connect stores what is needed to go on and leaves the application,
 * and setStripeUserId hands over the authorization code afterwards.
 */
import { DOCUMENT, inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import type { BackendCall } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import type { Contact, CreditCard } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { environment } from '@www/environments/environment';
import { settings } from '@www/environments/settings';
import { firstValueFrom, forkJoin, map, type Observable } from 'rxjs';
import { CARD_CALL, inCents, isTurnedDown, MONEY_CALL, pathWith } from '../charging/card-calls';

export const NOT_PROCESSED = 'Error processing the payment';

/** A payment into a store's connected account. */
export interface StripeOrder {
  transactionId?: string;
  invoiceId?: string;
  /** In currency units. */
  amount: number;
  currency?: string;
  description?: string;
  connectedAccountId: string;
  paymentMethodId?: string;
  customer?: Contact | null;
}

/** With "authentication_required" as its `error`, a charge can still be confirmed through `ClientSecret`. */
export interface StripeReply {
  Id?: string;
  ClientSecret?: string;
  /** The customer, once the back-end has made them a customer at Stripe. */
  Customer?: Row<Contact> | null;
  stripePaymentMethodId?: string;
  /**
   * The refusal may stand in either of the two spellings, so a reader has to look at both.
   */
  error?: string;
  Error?: string;
}

interface StripeCards {
  data?: { id: string; card: { brand: string; last4: string; exp_month: number; exp_year: number } }[];
}

/** The back-end's Stripe calls. Card numbers never pass through here. */
@Injectable({ providedIn: 'root' })
export class StripeProvider {
  readonly #document = inject(DOCUMENT);
  readonly #http = inject(HttpServiceProvider);
  readonly #localStore = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /**
   * The live client is used only in a production environment, the test client otherwise.
   */
  readonly clinetId = settings.stripe.clientId[environment.production ? 'live' : 'test'];

  /** Delivers the address of the page on which the owner links the method. */
  connectStart(paymentMethodId: string): Observable<{ url?: string } | null> {
    const query = { paymentMethodId, clientId: this.clinetId };
    // A relative address is resolved against the host, while an absolute one stays as it is. A
    // reply without an address is passed on unchanged.
    return this.#call<{ url?: string }>('ConnectStart', query, { method: 'GET' }).pipe(
      map((reply) => (reply?.url ? { url: new URL(reply.url, this.#state.host).href } : reply)),
    );
  }

  connectionStatus(paymentMethodId: string): Observable<{ connected: boolean; stripeUserId?: string } | null> {
    return this.#call(
      'ConnectionStatus',
      { paymentMethodId },
      { method: 'GET', retryOnFailure: false, logRequest: false },
    );
  }

  /** Links the method by leaving the application; Stripe sends the window back to the connect return page. */
  connect(paymentMethodId: string): void {
    this.#log.log('Connecting to Stripe');
    const query = { response_type: 'code', client_id: this.clinetId, scope: 'read_write' };
    // forkJoin emits once all three writes have completed, so the window leaves only after that;
    // leaving earlier could cut them short.
    forkJoin([
      this.#localStore.setItem(LocalKey.CurrentUserId, this.#state.currentStoreUser?.UserId),
      this.#localStore.setItem(LocalKey.RedirectPath, `${this.#state.appRoot}settings/paymentmethods`),
      this.#localStore.setItem(LocalKey.StripePaymentMethodId, paymentMethodId),
    ]).subscribe(() => this.#document.location.assign(pathWith(settings.stripe.authorizeUrl, query)));
  }

  setStripeUserId(
    authorizationCode: string,
    paymentMethodId: string | undefined,
  ): Observable<{ stripe_user_id?: string; error?: string; error_description?: string } | null> {
    return this.#call('Connect', { clientId: this.clinetId, authorizationCode, paymentMethodId });
  }

  /** False unless the back-end has confirmed it. */
  async disconnect(method: PaymentMethod): Promise<boolean> {
    this.#log.log('Disconnecting from Stripe');
    const query = {
      clientId: this.clinetId,
      stripeUserId: method.StripeUserId,
      paymentMethodId: method.PaymentMethodId,
    };
    const path = pathWith('StripePayment/Disconnect', query);
    const { kind, reply } = await firstValueFrom(this.#http.send({ method: 'POST', path }));
    // An empty reply counts as confirmed; only an explicit false or a call that was not answered
    // is a failure. StripeUserId is cleared after this check, so a failure leaves the method
    // linked here.
    if (kind !== 'answered' || reply === false) return false;
    method.StripeUserId = null;
    return true;
  }

  getIntent(order: StripeOrder, saveCard: boolean, stripePaymentMethodId = ''): Observable<StripeReply | null> {
    return this.#call('GetIntent', queryOf(order, { saveCard, stripePaymentMethodId }), CARD_CALL);
  }

  cancelIntent(intentId: string, connectedAccountId: string): void {
    // Nobody waits for the result, so the subscription is made here and the caller does not hear
    // of a refusal.
    this.#call('CancelIntent', { intentId, connectedAccountId }, CARD_CALL).subscribe();
  }

  /** Null when no answer came, so that the card may have been charged. */
  chargeExistingCustomer(order: StripeOrder, stripePaymentMethodId: string): Observable<StripeReply | null> {
    const path = pathWith('StripePayment/ChargeExistingCustomer', queryOf(order, { stripePaymentMethodId }));
    // Sent without #call, which would drop the difference between a charge that was turned down
    // and one whose answer was lost. The first gives an error, the second null.
    return this.#http
      .send<StripeReply>({ method: 'POST', path, ...MONEY_CALL, body: {} })
      .pipe(map((outcome) => outcome.reply ?? (isTurnedDown(outcome) ? { error: NOT_PROCESSED } : null)));
  }

  getAllCards(stripeCustomerId: string, connectedAccountId: string): Observable<StripeCards | null> {
    return this.#call('GetAllCards', { stripeCustomerId, connectedAccountId }, CARD_CALL);
  }

  /** Delivers something when the card is gone. */
  deleteCard(card: CreditCard, connectedAccountId: string): Observable<unknown> {
    // PayLoad is the card's id at Stripe, whereas paymentMethodId in the order calls is the
    // store's own payment method.
    return this.#call('DeleteCard', { paymentMethodId: card.PayLoad, connectedAccountId });
  }

  #call<T>(
    action: string,
    query: Parameters<typeof pathWith>[1],
    call: Partial<BackendCall> = {},
  ): Observable<T | null> {
    const path = pathWith(`StripePayment/${action}`, query);
    // The spread comes last, so a caller can replace POST by GET.
    return this.#http.send<T>({ method: 'POST', path, ...call }).pipe(map(({ reply }) => reply));
  }
}

function queryOf(order: StripeOrder, card: { saveCard?: boolean; stripePaymentMethodId: string }) {
  const { transactionId, invoiceId, currency, description, connectedAccountId, paymentMethodId, customer } = order;
  // The amount changes its unit here: an order for 12.5 goes out as 1250 cents. Callers must pass
  // currency units, or the charge is a hundred times too large.
  const payment = { transactionId, invoiceId, amount: inCents(order.amount), currency, description };
  return { ...payment, connectedAccountId, paymentMethodId, ...card, contactId: customer?.ContactId };
}
