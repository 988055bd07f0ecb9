/*
 * Makes sure that the cart has a sale, both on entry and whenever the window gets the focus back.
 * A sale that was left unfinished comes first, then a blank one, and after that the usual customer
 * is welcomed. Later arrivals at the cart and emptied carts look for unfinished sales again, but
 * wait for the first start to end. Since most of this is asynchronous, whether the cart is free is
 * checked before the search and once more before a sale is put into it.
 */
import { Component, DestroyRef, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { changePageUnasked } from '@core/device/double-tap-guard';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StandingCustomers } from '@core/session/standing-customers';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { PriceBook } from '@model/catalogue/price-book';
import { ModelFactory } from '@model/model-factory';
import { Scans } from '@shared/finder/scans';
import { KIT } from '@shared/kit';
import { environment } from '@www/environments/environment';
import { filter, firstValueFrom, merge } from 'rxjs';
import { DroppedSales } from '../payments/dropped-sales';
import { TransactService } from '../transact-service';
import { openedFor, takeUnfinishedSale } from './unfinished-sales';

const FOCUS_CHECK_DELAY_MS = 300;
const WAS_SAVED = 'Its window closed, but this was saved. Hand out nothing that the customer has received already.';
const WAS_SAVED_TOAST_MS = 10_000;
const MAY_BE_SAVED =
  'The window closed while this was being saved, and without a connection nobody can tell whether it was. Finish it here, where it is stored only once. Do not enter it again, and give no money back twice.';

/** The frame of the cart, pay and summary pages. It sees to it that there is a sale to work on. */
@Component({
  selector: 'transact-component',
  imports: [KIT, RouterOutlet],
  template: `
    @if (state.IsBusy || state.isSavingSale) {
      <mat-progress-bar mode="indeterminate" aria-label="Working" />
    }
    <router-outlet />
  `,
  styles: `
    :host {
      // These pages see to it themselves that Pay stays in reach.
      --least-page: 0px;

      position: relative;
    }

    mat-progress-bar {
      position: absolute;
      z-index: 2;
      inset-block-start: 0;
    }
  `,
  host: { class: 'page', '(window:focus)': 'onFocus()' },
})
export class TransactComponent {
  protected readonly state = inject(StateProvider);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #dropped = inject(DroppedSales);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #transact = inject(TransactService);

  /**
   * Lasts as long as the component, so the price book is asked about at most once per stay.
   */
  #alreadyMessaged = false;
  #focusCheck: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // The summary reads no codes: what is scanned there waits for the next cart.
    inject(Scans).offerTo({ host: inject<ElementRef<Element>>(ElementRef).nativeElement, read: () => false });
    // Otherwise a check that is still waiting would run for a page that is gone.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.#focusCheck));
    inject(StandingCustomers)
      .usualKnown.pipe(takeUntilDestroyed())
      .subscribe((customer) => this.#transact.welcomeUsual(customer, { isLate: true }));
    // The promise is kept so that the subscription below can wait for it. Without that, the first
    // navigation could search for an unfinished sale while the start is doing the same.
    const started = this.#init({ isEntry: true });
    const router = inject(Router);
    const opened = router.events.pipe(filter((event) => event instanceof NavigationEnd));
    // Whoever is just leaving the cart gets no sale.
    const emptied = this.state.transactionCancelled.pipe(filter(() => !router.currentNavigation()));
    // Both streams pass the same filter on the address, so the pay and summary pages do not pull
    // in another sale.
    merge(opened, emptied)
      .pipe(
        filter(() => router.url.includes('transact/cart')),
        takeUntilDestroyed(),
      )
      .subscribe(() => void started.then(() => this.#resumeUnfinishedSale()));
  }

  protected onFocus(): void {
    if (environment.isMobileApp) return;
    // Focus events in quick succession end in one check, 300 ms after the last of them.
    clearTimeout(this.#focusCheck);
    this.#focusCheck = setTimeout(() => void this.#init({ isEntry: false }), FOCUS_CHECK_DELAY_MS);
  }

  async #init({ isEntry }: { isEntry: boolean }): Promise<void> {
    this.#log.log('transact init...');
    if (isEntry) this.#transact.resumePricing();
    // On entry the book is left undefined, which skips the question; it is asked when the window
    // gets the focus back.
    const priceBook = isEntry ? undefined : this.#transact.selectedPriceBook();
    // Once asked, a focus with a book still selected ends here, before the steps that look for a
    // sale.
    if (priceBook && this.#alreadyMessaged) return;
    // Not awaited, so the sale is prepared while the question is still open.
    if (priceBook) void this.#confirmPriceBook(priceBook);

    if (!this.state.currentTransaction) await this.#resumeUnfinishedSale();
    // Runs only if the search above left the cart without a sale.
    if (!this.state.currentTransaction) this.state.putInHand({ currentTransaction: this.#factory.createTransaction() });
    const isWelcome = this.#transact.welcomeUsual(this.state.currentRegister?.DefaultCustomer);
    if (isEntry && !isWelcome) this.#transact.applyPreferenceForCurrentTransaction();
  }

  async #confirmPriceBook(priceBook: PriceBook): Promise<void> {
    // Set before the answer is awaited, or another focus would open a second dialog over the
    // first.
    this.#alreadyMessaged = true;
    const text = `Price book "${escapeHtml(priceBook.Name)}" is selected, so the prices shown here may differ from the usual rates.`;
    const keep = this.#dialogs.showYesNo(
      'Price book selected',
      text,
      'Keep price book selected',
      'Unselect price book',
    );
    // Only a plain no unselects the book. A dialog that closes without an answer keeps it.
    const isKept = (await firstValueFrom(keep)) !== false;
    // The usual customer, who may have come onto the sale meanwhile, brings their own.
    this.#transact.selectedPriceBook.set(isKept ? priceBook : undefined);
  }

  /** A sale that was left takes the place of an empty cart. */
  async #resumeUnfinishedSale(): Promise<void> {
    if (!this.#isCartFree()) return;
    // Taken before the awaits below, and handed to putInHand so that it can refuse if the cart has
    // changed since.
    const inHand = this.state.inHand();
    const sale = await takeUnfinishedSale(this.#factory, this.state).catch((error: unknown) =>
      this.#log.handleError(error),
    );
    if (!sale) return;
    // Three outcomes: an object if the sale was stored after all, another truthy value such as
    // 'unknown' if that cannot be told, and a falsy one if it was not stored. A failed lookup
    // counts as 'unknown', so that nobody is told to enter the sale again.
    const saved = await this.#busy.during(this.#dropped.arrivalOf(sale)).catch(() => 'unknown' as const);
    // A saved order gets back the reason it was opened for: if the last status not yet sent is
    // CONVERTED this is 'Convert', and the sale is also set as the one being converted. A new sale
    // has no edit action.
    const editAction = sale.isExisting ? openedFor(sale) : undefined;
    const convertingTransaction = editAction === 'Convert' ? sale : undefined;
    const next = { currentTransaction: sale, editAction, convertingTransaction };
    // While the lookups ran, the user may have begun another sale, which must not be replaced.
    if (!this.#isCartFree() || !this.state.putInHand(next, inHand)) return;
    this.state.currentTransactionType = sale.TransactionType;
    // Has to come before the plain check for truth below, since an object would pass that too and
    // bring the warning.
    if (typeof saved === 'object') {
      this.#toasts.toast(WAS_SAVED, '', WAS_SAVED_TOAST_MS);
      return changePageUnasked(() => this.#transact.finishSaved(sale, saved));
    }
    if (saved) return void this.#dialogs.showWarning('Transaction may be saved', MAY_BE_SAVED);
    const payment = sale.HasUnsavedCardPayment ? 'has a card payment and ' : '';
    this.#toasts.toast(`The sale in the cart ${payment}was not saved. Please finish it.`);
  }

  #isCartFree(): boolean {
    const { currentBundleItem, currentSubscriber, currentTransaction, editAction } = this.state;
    // A slot in the calendar was chosen for the next customer.
    const isBegun = this.state.inHand().content || currentTransaction?.BookingDateTime;
    // An open edit, bundle or subscription also keeps the cart, even while it has no content.
    return !isBegun && !currentBundleItem && !currentSubscriber && !editAction;
  }
}
