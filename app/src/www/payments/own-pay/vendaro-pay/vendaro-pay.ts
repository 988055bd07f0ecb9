/*
 * Takes a payment by new card, stored card or framed pay page, under one request reference. After
 * the first render it starts the checkout in its own card box or, if there is none, builds the
 * frame's address. A charge can be reported by a realtime notice, by the checkout's completion if
 * the input allows it, or by the user's answer after silence. All of these meet in
 * `#finishAsPaid`, which lets only the first through. The framed page's stages are copied into
 * this component's checkout, so the same signals serve both forms.
 */
import {
  afterNextRender,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  model,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { PaymentAuthorizationMessage } from '@core/state/state-records';
import { Utilities } from '@core/utilities/utilities';
import type { CreditCard } from '@model/contact/contact';
import { KIT } from '@shared/kit';
import { environment } from '@www/environments/environment';
import { catchError, filter, firstValueFrom, of, timeout } from 'rxjs';
import { pathWith } from '../../charging/card-calls';
import { CardEntry } from '../../charging/card-entry';
import { PayButton } from '../../charging/pay-button';
import { UnansweredCard } from '../../charging/unanswered-card';
import { SavedCards } from '../../saved-cards/saved-cards';
import { type CheckoutStage, OwnPayCheckout, type OwnPayOrder } from '../own-pay-checkout';

const THEME_WAIT_MS = 2000;

/**
 * Takes one online payment through the own pay service, and ends on the realtime notice that carries its request
 * reference. The installed apps have no web origin that the checkout would accept, so they frame the brand's pay page.
 */
@Component({
  selector: 'vendaro-pay',
  imports: [KIT, PayButton, SavedCards],
  providers: [OwnPayCheckout],
  templateUrl: './vendaro-pay.html',
  styleUrl: './vendaro-pay.scss',
  host: { '[class.dialog]': 'dialog()', '(window:message)': 'followFrame($event)' },
})
export class VendaroPayComponent extends CardEntry {
  readonly amount = input(100);
  readonly email = input('');
  readonly paymentReference = input('ref');
  readonly shopperInteraction = input('Ecommerce');
  readonly recurringProcessingModel = input('UnscheduledCardOnFile');
  /** The checkout's own word ends the payment, for purchases about which the back-end sends no notice. */
  readonly useOnPaymentCompleteEvent = input(false);
  readonly useSavedCard = model(false);
  readonly paymentSuccess = output<string>();

  protected readonly checkout = inject(OwnPayCheckout);
  readonly error = this.checkout.error.asReadonly();
  /** The card has been charged, whether or not the notice has come. */
  readonly isAuthorised = computed(() => this.checkout.stage() === 'authorised');
  protected readonly isPending = computed(() => this.checkout.stage() === 'submitted');
  protected readonly useIFrame = environment.isDesktopApp || environment.isMobileApp;
  protected readonly iframe = signal<SafeResourceUrl | undefined>(undefined);
  protected readonly isFrameLoading = signal(this.useIFrame);
  /** The frame has a payment guard of its own, which knows nothing of ours. */
  protected readonly isFrameLocked = computed(() => this.#isChargingStoredCard() || this.isAuthorised());

  private readonly cardBox = viewChild<ElementRef<HTMLElement>>('cardBox');
  private readonly frame = viewChild<ElementRef<HTMLIFrameElement>>('frame');
  readonly #databases = inject(IndexedDbProvider);
  readonly #sanitizer = inject(DomSanitizer);
  readonly #toasts = inject(ToastProvider);
  readonly #unanswered = inject(UnansweredCard);
  /**
   * Made once per component, so every attempt within it shares the reference, and a late notice of
   * an earlier attempt is still recognised.
   */
  readonly #requestRef = Utilities.createRandomId();
  readonly #isChargingStoredCard = signal(false);
  #isFinished = false;

  constructor() {
    super();
    afterNextRender(() => void this.#start());
    // Only the stage may trigger the question. Without `untracked`, signals read on the way, such
    // as `notExternalPage`, could make the effect run and ask again.
    effect(() => {
      if (this.checkout.stage() === 'unanswered') untracked(() => void this.#askWhetherPaid());
    });
    // Subscribed in the constructor, before the checkout starts, so that a notice finds its
    // listener in place.
    this.state.PaymentAuthorization.pipe(
      filter(({ requestRef }) => requestRef === this.#requestRef),
      takeUntilDestroyed(),
    ).subscribe((notice) => this.#takeNotice(notice));
    this.checkout.completed
      .pipe(
        filter(() => this.useOnPaymentCompleteEvent()),
        takeUntilDestroyed(),
      )
      .subscribe((reference) => this.#finishAsPaid(reference));
  }

  protected async payWithStoredCard(card: CreditCard): Promise<void> {
    // Locks the frame while this charge runs, and makes `followFrame` ignore what the frame
    // reports meanwhile.
    this.#isChargingStoredCard.set(true);
    await this.checkout.payWithStoredCard(card, this.#order(), this.paymentMethod());
    this.#isChargingStoredCard.set(false);
  }

  /** The framed page says how far its card has come, so that the dialog is not dismissed on a charge. */
  protected followFrame({ source, origin, data }: MessageEvent<{ checkoutStage?: CheckoutStage } | null>): void {
    // Any window may post a message here, so the sender must be our own frame. The test of
    // `source` matters because a frame without a window has a null `contentWindow`, which a
    // message without a source would match.
    const isOurs = !!source && source === this.frame()?.nativeElement.contentWindow;
    // While the frame is locked, an `idle` from its form must not overwrite the stage of a stored
    // card's charge or of a finished payment.
    if (!isOurs || origin !== new URL(Utilities.getBaseUrl()).origin || this.isFrameLocked()) return;
    // A framed `unanswered` leads to the same question as one of our own, through the effect in
    // the constructor.
    if (data?.checkoutStage) this.checkout.stage.set(data.checkoutStage);
  }

  /** For a new, a stored and a framed card. The notice can still come first, and then ends the payment under the question. */
  async #askWhetherPaid(): Promise<void> {
    // Only a yes ends the payment. After a no the stage stays `unanswered`, in which another card
    // may be tried. The user's word brings no processor reference, so an empty one is passed on.
    if (this.notExternalPage() && (await this.#unanswered.ask('payment'))) this.#finishAsPaid('');
  }

  async #start(): Promise<void> {
    this.state.requestRef = this.#requestRef;
    const cardBox = this.cardBox();
    if (!this.paymentMethod()) {
      // No frame will be loaded without a payment method, so the loading state must end here.
      this.isFrameLoading.set(false);
      this.#toasts.toastError(
        `Cannot find a payment method linked to ${this.state.appName} Pay. Please connect your payment method under "Settings -> Payment methods"`,
      );
    } else if (cardBox) {
      await this.checkout.start(cardBox.nativeElement, this.#order());
    } else {
      // The address is our own, and every value in it is encoded.
      this.iframe.set(this.#sanitizer.bypassSecurityTrustResourceUrl(await this.#frameAddress()));
    }
  }

  /**
   * The parameter names are a contract with the framed page, which reads its order, theme and
   * company back from them. Because it gets our `requestRef`, the notice of its charge passes the
   * filter in the constructor.
   */
  async #frameAddress(): Promise<string> {
    const { requestRef, ...order } = this.#order();
    return pathWith(`${Utilities.getBaseUrl()}/payiframe`, {
      ...order,
      currencyCode: this.currencyCode(),
      ...(await this.#theme()),
      companyId: this.state.Company?.CompanyId,
      currencyDisplay: this.currencyDisplay(),
      requestRef,
      softwareVersion: this.state.version,
      useOnPaymentCompleteEvent: this.useOnPaymentCompleteEvent(),
    });
  }

  /**
   * The selection in the state goes first, then the theme remembered for the store, then the
   * default. Name and type are decided separately: with a theme selected but no type, the name
   * comes from the state and the type from the store's record.
   */
  async #theme() {
    const { Store, selectedTheme, selectedThemeType, defaultTheme, defaultThemeType } = this.state;
    // A slow or failing database gives null, after `THEME_WAIT_MS` at the latest, so it cannot
    // hold the card form back. Nothing is read until the stream is subscribed below, and that
    // happens only if the name or the type is not selected.
    const remembered = this.#databases.getCurrentTheme(Store?.StoreId ?? '').pipe(
      timeout(THEME_WAIT_MS),
      catchError(() => of(null)),
    );
    const stored = selectedTheme && selectedThemeType ? null : await firstValueFrom(remembered);
    return {
      currentTheme: selectedTheme ?? stored?.Theme ?? defaultTheme,
      currentThemeType: selectedThemeType ?? stored?.ThemeType ?? defaultThemeType,
    };
  }

  /**
   * Reads the inputs anew at each call. A stored card is therefore charged by their present
   * values, while a session keeps those it was started with.
   */
  #order(): OwnPayOrder {
    return {
      paymentMethodId: this.paymentMethod()?.PaymentMethodId ?? '',
      contactId: this.currentCustomer()?.ContactId ?? '',
      paymentReference: this.paymentReference(),
      email: this.email(),
      amount: this.amount(),
      shopperInteraction: this.shopperInteraction(),
      recurringProcessingModel: this.recurringProcessingModel(),
      requestRef: this.#requestRef,
    };
  }

  /**
   * A success is accepted at any stage, even after a refusal or an unanswered call. A failure goes
   * through `refuse`, which ignores it once the card has been charged.
   */
  #takeNotice({ success, pspReference, reason }: PaymentAuthorizationMessage): void {
    if (success) this.#finishAsPaid(pspReference ?? '');
    else this.checkout.refuse(`Error: ${reason ?? ''}`);
  }

  #finishAsPaid(reference: string): void {
    // The notice and the checkout's completion can both report the same charge. The later one is
    // dropped, so the host gets a single `paymentSuccess`.
    if (this.#isFinished) return;
    this.#isFinished = true;
    // A notice or the user's word can arrive while the stage is still `submitted` or `unanswered`.
    // Once it is `authorised`, a late refusal has no effect.
    this.checkout.stage.set('authorised');
    this.guard.release();
    // The two receivers can get different values: with the completion event in use, `closeAsPaid`
    // is given a fixed text, while `paymentSuccess` still carries the reference.
    this.closeAsPaid(this.useOnPaymentCompleteEvent() ? 'Vendaro payment' : reference);
    this.paymentSuccess.emit(reference);
  }
}
