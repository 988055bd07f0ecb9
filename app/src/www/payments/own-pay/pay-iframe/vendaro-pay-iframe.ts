/*
 * Shows the checkout's card form alone on a page and reports its progress to the window that
 * frames it. The order and the look come from the query parameters, read once when the component
 * is made. After the first render the page is made transparent and the session is started. From
 * then on the checkout's stage is posted to the parent as it changes, and a completed payment is
 * also announced over the realtime service if the address asks for that.
 */
import { afterNextRender, Component, DOCUMENT, effect, type ElementRef, inject, input, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { RealtimeServiceProvider } from '@core/realtime/realtime-service-provider';
import { Themes } from '@core/session/themes';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { PayButton } from '../../charging/pay-button';
import { OwnPayCheckout, type OwnPayOrder } from '../own-pay-checkout';

/** The bare card form that the installed apps show in a frame. It has no session: all it knows is in its address. */
@Component({
  selector: 'vendaro-pay-iframe',
  imports: [KIT, PayButton],
  providers: [OwnPayCheckout],
  templateUrl: './vendaro-pay-iframe.html',
  styles: ':host { margin: var(--space-2) 0; }',
  host: { class: 'stack', role: 'main' },
})
export class VendaroPayIframe {
  readonly payColor = input('accent');

  protected readonly checkout = inject(OwnPayCheckout);
  protected readonly query = inject(ActivatedRoute).snapshot.queryParams as Partial<Record<string, string>>;
  protected readonly order = orderOf(this.query);

  private readonly cardBox = viewChild.required<ElementRef<HTMLElement>>('cardBox');
  readonly #document = inject(DOCUMENT);
  readonly #realtime = inject(RealtimeServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #themes = inject(Themes);

  constructor() {
    // The card form is mounted into `cardBox`, an element that exists only after rendering.
    afterNextRender(() => {
      this.#blendIn();
      void this.start();
    });
    // The opener is a local file, which has no origin to name. The stage is no secret.
    effect(() => window.parent.postMessage({ checkoutStage: this.checkout.stage() }, '*'));
    // Query values are text, so the flag is compared with the word `true`; a plain truth test
    // would also accept `false`.
    this.checkout.completed.pipe(takeUntilDestroyed()).subscribe(() => {
      if (this.query['useOnPaymentCompleteEvent'] === 'true') this.#postNotice();
    });
  }

  protected start(): Promise<void> {
    return this.checkout.start(this.cardBox().nativeElement, this.order);
  }

  #blendIn(): void {
    for (const layer of this.#document.querySelectorAll<HTMLElement>('html, body, #appcontainer')) {
      layer.style.background = 'transparent';
    }
    const { currentTheme = '', currentThemeType } = this.query;
    // Only letters, digits, underscores and hyphens pass as a theme name from the address. An
    // empty or different name gives the default theme.
    const theme = /^[\w-]+$/.test(currentTheme) ? currentTheme : this.#state.defaultTheme;
    this.#themes.setTheme(theme, currentThemeType === 'Dark' ? 'Dark' : 'Light');
  }

  #postNotice(): void {
    const { paymentReference, requestRef } = this.order;
    // A reference of exactly two words is cut to its second: `Invoice 1042` gives `1042`, while
    // `1042` and `A B 7` stay whole.
    const words = paymentReference.split(' ');
    const paymentRef = words.length === 2 ? words[1] : paymentReference;
    const notice = { paymentRef, success: true, requestRef, softwareVersion: this.#state.version };
    this.#realtime.iframPaymentSuccessful(this.query['companyId']?.toUpperCase() ?? '', JSON.stringify(notice));
  }
}

/**
 * The defaults fill only what the address lacks. A missing `amount` gives 100, but an empty one
 * becomes 0 and a word becomes NaN, and the checkout refuses to start with either.
 */
function orderOf(query: Partial<Record<string, string>>): OwnPayOrder {
  const { paymentMethodId = '', contactId = '', paymentReference = '', email = '', requestRef = '' } = query;
  const { amount = 100, shopperInteraction = 'Ecommerce', recurringProcessingModel = 'UnscheduledCardOnFile' } = query;
  return {
    paymentMethodId,
    contactId,
    paymentReference,
    email,
    amount: Number(amount),
    shopperInteraction,
    recurringProcessingModel,
    requestRef,
  };
}
