/*
 * Runs the cart page and brings every way of picking an item to one place. Lines from the grid,
 * scanned items and items found earlier end in one private method, which prices the line, adds it
 * to the current sale and tells the line list through a Subject. An item chosen in the finder
 * first goes to the grid through a signal. On a phone one signal decides between grid and cart,
 * and a toast offers the way to the cart. The saves of a subscription or a bundle go through
 * TransactService.send and clear the cart once stored.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Location } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  Injector,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { ToastProvider, type ToastRef } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { BackSteps } from '@core/routing/back-steps';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Item } from '@model/catalogue/item';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { Subject } from 'rxjs';
import { hasLockedLine } from '../current-sale';
import { CartFooter } from '../footer/cart-footer';
import type { AddIntoRequest } from '../item-grid/item-picks';
import { TransactionDetailsSelector } from '../item-grid/transaction-details-selector';
import { TransactionDetailsListEdit } from '../line-list/transaction-details-list-edit';
import { SetupCard } from '../setup-card/setup-card';
import { TransactService } from '../transact-service';
import { addBundle } from './add-bundle';
import { CartToolbar } from './cart-toolbar';
import { FoundItems } from './found-items';
import { cartShare } from './pane-widths';
import { TemplateEditing } from './template-editing';

/** The cart page: the item grid beside the sale's lines, or one of the two on a phone. */
@Component({
  selector: 'transaction-step-one',
  imports: [CartFooter, CartToolbar, SetupCard, TransactionDetailsListEdit, TransactionDetailsSelector],
  templateUrl: './transaction-step-one.html',
  styleUrl: './transaction-step-one.scss',
  host: { class: 'page' },
})
export class TransactionStepOne {
  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
  readonly #announcer = inject(LiveAnnouncer);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #templates = inject(TemplateEditing);
  readonly #toasts = inject(ToastProvider);
  /**
   * The latest "View cart" toast, kept so that toggleCard can dismiss it.
   */
  #addedToast: ToastRef | undefined;

  /**
   * A Subject keeps nothing: a request sent while nobody is subscribed is lost.
   */
  protected readonly onAddInto = new Subject<AddIntoRequest>();
  /**
   * Emits what the sale returned from adding the line, not the line that was passed in.
   */
  protected readonly onItemAddedToList = new Subject<TransactionDetail>();
  /** Chosen in the finder; the grid takes it as a tap. */
  protected readonly selectedItem = signal<Item | undefined>(undefined);

  /**
   * Each change of this value, in either direction, resets showCart to false. A window that is
   * widened and then narrowed again therefore shows the grid.
   */
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  /** On a phone: the cart is shown instead of the grid. */
  protected readonly showCart = linkedSignal({ source: this.isPhone, computation: () => false });
  /**
   * In percent. A phone shows one pane at a time, so the card takes all 100; elsewhere cartShare
   * decides, reckoning with MD as long as the view size is unknown.
   */
  protected readonly cardWidthPercentage = computed(() =>
    this.isPhone() ? 100 : cartShare(this.state.currentViewSize ?? ViewSize.MD, !!this.state.showHelp),
  );

  constructor() {
    // A register that is already chosen stays; otherwise the store's first one is taken, or none
    // while there is no store.
    this.state.currentRegister ??= this.state.Store?.Registers[0];
    this.transactService.isSearchMode.set(false);
    this.#followShowCartParameter();
    this.#takeFoundItems();
    // A sale that was cancelled or parked leaves an empty cart, and the next one begins with the items.
    this.state.transactionCancelled.pipe(takeUntilDestroyed()).subscribe(() => this.toggleCard(false));
    inject(BackSteps).closeFirst({ isOpen: this.showCart, close: () => this.toggleCard(false) }, inject(DestroyRef));
    // Runs again when the current transaction changes. Without untracked, signals read while the
    // preference is applied would also set it off.
    effect(() => {
      if (this.state.currentTransaction) untracked(this.transactService.applyPreferenceForCurrentTransaction);
    });
  }

  /**
   * Needs a register with at least one layout, and items. While items are loading an empty list
   * still counts: one layout and 0 items give true during loading and false after it.
   */
  protected get isSetUp(): boolean {
    const { currentRegister, IsLoadingItemsAndImages, Store } = this.state;
    return !!currentRegister?.RegisterLayouts.length && (IsLoadingItemsAndImages || !!Store?.Items.length);
  }

  protected toggleCard(showCart: boolean): void {
    // On a wider screen a request for the cart still stores false, since showCart has a meaning on
    // a phone alone.
    this.showCart.set(showCart && this.isPhone());
    // Runs whichever pane is asked for, so an old "View cart" offer does not outlive the switch.
    this.#addedToast?.dismiss();
  }

  /** Takes one line, the lines of a bundle, or nothing when the grid had nothing to add. */
  protected addTdsToTransaction(picked: TransactionDetail | TransactionDetail[] | null | undefined): void {
    if (Array.isArray(picked)) addBundle(picked, (line) => this.#addTransactionDetailToTransaction(line));
    else if (picked) this.#addTransactionDetailToTransaction(picked);
  }

  /**
   * Makes the line directly from the item, without passing through the grid. The lock is checked
   * here, before a line is made.
   */
  protected itemScanned(item: Item): void {
    const sale = this.state.currentTransaction;
    if (sale && hasLockedLine(sale)) this.#toasts.toast('Cannot add items to the transaction.');
    else this.addTdsToTransaction(item.makeTransactionDetail());
  }

  protected selectItem(item: Item): void {
    // A signal that is set to the value it already holds notifies nobody, so choosing the same
    // item twice works only through the reset below. The reset waits for a render because the grid
    // would not see the item otherwise. The injector is passed because this runs outside an
    // injection context.
    this.selectedItem.set(item);
    // Also when the grid refuses the item, so that it can be chosen again.
    afterNextRender(() => this.selectedItem.set(undefined), { injector: this.#injector });
    this.transactService.isSearchMode.set(false);
  }

  protected addInto(request: AddIntoRequest): void {
    this.#log.log('addInto called from transaction step one component');
    this.onAddInto.next(request);
  }

  /**
   * The cart is cleared only after a stored save; after a failed one the composed lines stay for
   * another try.
   */
  protected saveSubscription(): Promise<void> {
    return this.transactService.send(async () => {
      if (await this.#templates.saveSubscription()) await this.transactService.cancelTransaction();
    });
  }

  /**
   * By the time the cart is cleared, the navigation to the item's page has already been started by
   * the save.
   */
  protected saveBundle(): Promise<void> {
    return this.transactService.send(async () => {
      if (await this.#templates.saveBundle()) await this.transactService.cancelTransaction(false);
    });
  }

  /**
   * Every added line ends here. Without a current sale the line is dropped silently.
   */
  #addTransactionDetailToTransaction(line: TransactionDetail): void {
    const sale = this.state.currentTransaction;
    if (!sale) return;
    this.#log.log('Adding item to transaction from addTransactionDetailToTransaction');
    // Comes before the line joins the sale, so that the sale receives it already priced.
    this.transactService.priceLine(line);
    const added = sale.addTransactionDetail(line);
    this.#log.log(['Adding a new transaction detail: ', line]);

    // On a phone showing the grid the new line is out of sight, so a toast offers the cart. In the
    // other cases the addition is announced to screen readers.
    if (this.isPhone() && !this.showCart()) this.#offerCart();
    else void this.#announcer.announce(`${line.Item.Name} added`);
    this.onItemAddedToList.next(added);
  }

  #offerCart(): void {
    // At the bottom, "View cart" would come up on the tile that is being tapped.
    this.#addedToast = this.#toasts.toast('Item added to the cart', 'View cart', undefined, 'top');
    // Showing the cart also dismisses this toast, through toggleCard.
    this.#addedToast.onAction().subscribe(() => {
      this.#log.log('Showing the cart');
      this.toggleCard(true);
    });
  }

  /**
   * Has to be called from the constructor, as inject and afterNextRender without an injector need
   * an injection context. The items are taken after the first render, when the page's child
   * components exist.
   */
  #takeFoundItems(): void {
    const items = inject(FoundItems);
    afterNextRender(() => {
      for (const { itemScanned, itemSelected } of items.take()) {
        if (itemScanned) this.itemScanned(itemScanned);
        if (itemSelected) this.selectItem(itemSelected);
      }
    });
  }

  /** The parameter is taken out of the address, so that it counts once. */
  #followShowCartParameter(): void {
    const location = inject(Location);
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe((parameters) => {
        // "?showcart=true" opens the cart on a phone. Any other value, or none, leads to the grid.
        this.toggleCard(parameters.get('showcart') === 'true');
        // With no query parameters there is nothing to take out of the address.
        if (!parameters.keys.length) return;
        // Rewrites the current history entry and keeps its state, without a router navigation. All
        // query parameters go, not just showcart.
        location.replaceState(joinRoute(this.state.appRoot, 'transact/cart'), '', location.getState());
      });
  }
}
