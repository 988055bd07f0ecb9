import { Injectable } from '@angular/core';
import { environment } from '@www/environments/environment';
import { settings } from '@www/environments/settings';
import type { StripeCard, StripeKit } from './stripe-kit';

@Injectable()
export class StripeJsKit implements StripeKit {
  async mountCard(host: HTMLElement, account: string, onChange: (problem: string) => void): Promise<StripeCard> {
    // The pure entry fetches Stripe's script only now, and not as a side effect of being imported.
    const { loadStripe } = await import('@stripe/stripe-js/pure');
    const stripe = await loadStripe(publishableKey(), { stripeAccount: account });
    if (!stripe) throw new Error('Stripe did not load');

    // The element is drawn in Stripe's frame, which the theme's tokens do not reach.
    const { color, caretColor: errorColor } = getComputedStyle(host);
    const card = stripe.elements().create('card', {
      style: {
        base: { color, fontFamily: '"Open Sans", sans-serif', fontSize: '16px' },
        invalid: { color: errorColor },
      },
    });
    card.on('change', ({ error }) => onChange(error?.message ?? ''));
    card.mount(host);

    return {
      confirmNewCard: (clientSecret, { billingName, futureUse }) =>
        stripe.confirmCardPayment(clientSecret, {
          payment_method: { card, billing_details: { name: billingName } },
          setup_future_usage: futureUse,
        }),
      confirmStoredCard: (clientSecret, storedCardId) =>
        stripe.confirmCardPayment(clientSecret, { payment_method: storedCardId }),
      isPaid: async (clientSecret) => {
        const status = (await stripe.retrievePaymentIntent(clientSecret)).paymentIntent?.status;
        return status && status !== 'processing' ? status === 'succeeded' : undefined;
      },
      destroy: () => card.off('change').destroy(),
    };
  }
}

function publishableKey(): string {
  const { live, test } = settings.stripe.publishableKey;
  // The mobile host serves the application from "localhost" too.
  return environment.isMobileApp || !location.href.includes('localhost') ? live : test;
}
