/*
 * Looks up a customer's stored cards at up to two processors and turns both replies into the same
 * `CreditCard` shape. The given method, or else the store's methods, decide which processors are
 * asked. The two streams are merged, so a caller has to add each list to those before it instead
 * of replacing them.
 */
import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact, CreditCard } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { OwnPayProcessorId } from '@model/payment-method/payment-processor';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { EMPTY, map, merge, type Observable } from 'rxjs';
import { CARD_CALL, pathWith } from '../charging/card-calls';
import { StripeProvider } from '../stripe/stripe-provider';

interface OwnPayCards {
  storedPaymentMethods?: { id: string; name: string; lastFour: string; expiryMonth: string; expiryYear: string }[];
}

/** Finds the cards that the processors keep for a customer. */
@Injectable({ providedIn: 'root' })
export class CardWallet {
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #stripe = inject(StripeProvider);

  /** Delivers each processor's cards as they arrive. Without a method, the store's own are asked. */
  cardsOf(customer: Contact, method?: PaymentMethod): Observable<CreditCard[]> {
    const methods = method ? [method] : ownPaymentMethods(this.#state.Store);
    // For each processor only the first method that fits is asked, even if the store has several.
    return merge(
      this.#atStripe(
        customer,
        methods.find(({ StripeUserId }) => StripeUserId),
      ),
      this.#atOwnPay(
        customer,
        methods.find(({ ProcessorSettings }) => ProcessorSettings?.PaymentProcessorId === OwnPayProcessorId),
      ),
    );
  }

  #atStripe(customer: Contact, method?: PaymentMethod): Observable<CreditCard[]> {
    const stripeCustomerId = customer.PaymentTokensDic['Stripe'];
    // `EMPTY` completes without delivering a list, so the merged stream simply goes on with the
    // other processor.
    if (!stripeCustomerId || !method?.StripeUserId) return EMPTY;
    // Month and year are joined as they come, without padding: 4 and 2030 give `4/2030`.
    return this.#stripe.getAllCards(stripeCustomerId, method.StripeUserId).pipe(
      map((reply) =>
        (reply?.data ?? []).map(({ id, card }) => ({
          Name: card.brand,
          Last4: card.last4,
          Expiry: `${card.exp_month}/${card.exp_year}`,
          PayLoad: id,
          Type: 'Stripe',
        })),
      ),
    );
  }

  #atOwnPay(customer: Contact, method?: PaymentMethod): Observable<CreditCard[]> {
    if (!method) return EMPTY;
    const path = pathWith('PaymentProcessors/GetPaymentMethods/', { shopperReference: customer.ContactId });
    // The card's id is kept in `PayLoad`, which `OwnPayCheckout` sends back as
    // `storedPaymentMethodId` when the card is charged. A reply without a list counts as no cards.
    return this.#http.send<OwnPayCards>({ method: 'POST', path, body: method, ...CARD_CALL }).pipe(
      map(({ reply }) =>
        (reply?.storedPaymentMethods ?? []).map((card) => ({
          Name: card.name,
          Last4: card.lastFour,
          Expiry: `${card.expiryMonth}/${card.expiryYear}`,
          PayLoad: card.id,
          Type: `${this.#state.appName} pay`,
        })),
      ),
    );
  }
}
