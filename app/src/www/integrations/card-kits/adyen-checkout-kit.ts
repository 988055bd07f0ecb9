/*
 * Mounts Adyen's card form for a session and passes its events to the caller's handlers. The style
 * sheet is linked first, then the kit is imported on demand. Completed and failed payments both
 * end in onCompleted with a result code, while onError gets an error's name.
 */
import { Injectable } from '@angular/core';
import { environment } from '@www/environments/environment';
import { settings } from '@www/environments/settings';
import type { CheckoutCard, CheckoutHandlers, CheckoutKit, CheckoutSession } from './checkout-kit';

/** Copied from the kit's package by the build. */
const STYLE_SHEET = 'assets/adyen/adyen.css';

@Injectable()
export class AdyenCheckoutKit implements CheckoutKit {
  async mountCard(host: HTMLElement, session: CheckoutSession, handlers: CheckoutHandlers): Promise<CheckoutCard> {
    addStyleSheet();
    const { AdyenCheckout, Card } = await import('@adyen/adyen-web');
    // The stage picks the client key as well, so the two cannot disagree.
    const stage = environment.production ? 'live' : 'test';
    const checkout = await AdyenCheckout({
      environment: stage,
      clientKey: settings.ownPay.clientKey[stage],
      analytics: { enabled: stage === 'live' },
      session,
      onPaymentCompleted: ({ resultCode }) => handlers.onCompleted(resultCode),
      onPaymentFailed: (result) => handlers.onCompleted(result?.resultCode ?? 'Error'),
      onError: ({ name }) => handlers.onError(name),
      onChange: ({ isValid }) => handlers.onChange(isValid),
      onEnterKeyPressed: () => handlers.onEnter(),
    });
    // Without a pay button in the form, the caller has to start the payment through the returned
    // card's submit.
    return new Card(checkout, { showPayButton: false }).mount(host);
  }
}

function addStyleSheet(): void {
  // A second mount finds the link already there and adds no other.
  if (document.querySelector(`link[href="${STYLE_SHEET}"]`)) return;
  document.head.append(Object.assign(document.createElement('link'), { rel: 'stylesheet', href: STYLE_SHEET }));
}
