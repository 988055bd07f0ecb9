/*
 * Shows one layout of the catalogue at a time and turns what is tapped there into selections for
 * the host. The offered layout ids lead to a selected id, that id to a layout, and the layout's
 * priced items to tiles cut into rows. Single items, group members, items picked elsewhere and
 * requests to add into a line all go through one ItemPicks, which calls back here for the variant
 * dialog and for the output. The constructor's effects connect the inputs to these steps, and
 * changeLayout moves the selected id, the active tab and the scroll position together.
 */
import { CdkVirtualScrollViewport, ScrollingModule } from '@angular/cdk/scrolling';
import { Component, computed, effect, inject, input, output, signal, untracked, viewChild } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Item } from '@model/catalogue/item';
import type { Layout } from '@model/catalogue/layout';
import type { PriceBook } from '@model/catalogue/price-book';
import type { Transaction } from '@model/transaction/transaction';
import { ArrowKeys } from '@shared/directives/arrow-keys';
import { KIT } from '@shared/kit';
import { ItemInfoPipe } from '@shared/pipes/item-pipes';
import { delay, type Observable, tap } from 'rxjs';
import { PickerDialogs } from '../variants/picker-dialogs';
import type { PriceLine } from './confirm-add-ons';
import { FollowSize } from './follow-size';
import { GroupItemsPipe, LayoutIdToLayoutPipe, PriceBookPipe } from './grid-pipes';
import { GroupItemSelector } from './group-item-selector';
import { GroupTile } from './group-tile';
import { ItemList } from './item-list';
import { type AddIntoMode, type AddIntoRequest, ItemPicks, type Selection } from './item-picks';
import { ItemTile } from './item-tile';
import { columnsFor, type Display, inRows, pictureOf, tilesOf } from './tiles';

/** The register's item panel. It hands the lines of each pick to its host, which adds them to the sale. */
@Component({
  selector: 'transaction-details-selector',
  imports: [
    ArrowKeys,
    FollowSize,
    GroupTile,
    ItemInfoPipe,
    ItemList,
    ItemTile,
    KIT,
    LayoutIdToLayoutPipe,
    ScrollingModule,
  ],
  templateUrl: './transaction-details-selector.html',
  styleUrl: './transaction-details-selector.scss',
  host: { class: 'page' },
})
export class TransactionDetailsSelector {
  readonly display = input<Display>('grid');
  readonly isLoading = input<boolean>();
  readonly layoutIds = input<readonly string[]>([]);
  readonly priceBook = input<PriceBook | null>();
  readonly currentTransaction = input<Transaction>();
  readonly addInto = input<Observable<AddIntoRequest>>();
  /** An item picked elsewhere; setting it acts as a tap. */
  readonly selectedItem = input<Item | null>();
  readonly showPrice = input(true);
  readonly showDuration = input(true);
  readonly isCustomerApp = input(false);
  /** Prices an add-on confirmed by quantity, the one kind of line that does not pass through the host. */
  readonly priceLine = input<PriceLine>();
  readonly onTransactionDetailSelected = output<Selection>();

  readonly #dialogs = inject(PickerDialogs);
  readonly #groupItems = inject(GroupItemsPipe);
  readonly #layouts = inject(LayoutIdToLayoutPipe);
  readonly #log = inject(LogProvider);
  readonly #priced = inject(PriceBookPipe);
  readonly #state = inject(StateProvider);

  protected readonly list = viewChild(ItemList);
  protected readonly viewport = viewChild(CdkVirtualScrollViewport);
  protected readonly activeLink = signal(0);
  /**
   * The layout shown last while loading, whether it was tapped or came up as the first. A change
   * of layout after loading clears it, so it settles the tab only once.
   */
  #pickedWhileLoading?: string;
  /**
   * Setting the same id again must still notify: when the items arrive, the first tab is often the
   * one already selected, and its layout has to be looked up again.
   */
  readonly #selectedLayoutId = signal<string | undefined>(undefined, { equal: () => false });
  /** Always republished: a layout gains its entries in place when the items arrive. */
  protected readonly selectedLayout = computed(() => this.#layouts.transform(this.#selectedLayoutId()), {
    equal: () => false,
  });
  protected readonly pictureOf = pictureOf;
  protected readonly picks: ItemPicks = new ItemPicks({
    sale: this.currentTransaction,
    // The input is read at each call, because it has no value yet when this field is set up.
    // Without a bound function the result is undefined.
    priceLine: (line) => this.priceLine()?.(line),
    emit: (selection) => this.onTransactionDetailSelected.emit(selection),
    chooseVariant: (head, mode) => this.#showAttributeSelectorDialog(head, mode),
  });

  protected readonly layoutsPage = `${this.#state.appRoot}settings/itemsettings/layouts`;
  protected readonly mayFillLayout = computed(
    () => !this.priceBook() && this.#state.currentStoreUser?.checkAccess('settings/itemsettings/items', false),
  );

  /**
   * An undefined view size counts as the smallest, XS.
   */
  protected readonly columns = computed(() => {
    const { currentViewSize = ViewSize.XS, showHelp, showLeftSideNav } = this.#state;
    return columnsFor(currentViewSize, { help: !!showHelp, sideNav: showLeftSideNav });
  });

  /** Rows are made anew when prices change. A tile that is being tapped must stay the same element. */
  protected readonly byPosition = (index: number) => index;
  /**
   * Entries added to the layout in place show up because selectedLayout notifies even for the same
   * object. A new price book or column count rebuilds the rows as well.
   */
  protected readonly rows = computed(() => {
    const filter = { priceBook: this.priceBook(), includeParent: true };
    return inRows(tilesOf(this.#priced.transform(this.selectedLayout()?.ItemsCollection, filter)), this.columns());
  });

  /** The register is renewed while the grid is open, which must not change the tiles under somebody's finger. */
  readonly #offeredIds = computed(
    () => (this.isLoading() === false ? (this.#state.currentRegister?.RegisterLayouts ?? []) : this.layoutIds()),
    { equal: (before, now) => before.join() === now.join() },
  );

  constructor() {
    effect(() => {
      // Read only to depend on it: a switch between grid and list runs the effect again, which
      // shows a tab afresh and scrolls to its start.
      this.display();
      const layoutIds = this.#offeredIds();
      // changeLayout reads the loading flag, the viewport and the list. If these were tracked,
      // each of them coming or going would throw the user back to the first tab.
      untracked(() => this.#showFirst(layoutIds));
    });
    effect(() => {
      const item = this.selectedItem();
      // Setting the same item object twice in a row does not run this again, so a repeated pick
      // needs null or another item in between.
      if (item) untracked(() => this.#pickedElsewhere(item));
    });
    // Each new observable replaces the one before, whose subscription ends in the cleanup, as it
    // does when the component is destroyed. The zero delay handles a request in a later task,
    // after the click that sent it has been dealt with. Requests without a line are dropped.
    effect((onCleanup) => {
      const requests = this.addInto()
        ?.pipe(
          tap(() => this.#log.log('add into clicked. TransactionDetail: ')),
          delay(0),
        )
        .subscribe(({ transactionDetail, mode }) => transactionDetail && this.picks.addInto(transactionDetail, mode));
      onCleanup(() => requests?.unsubscribe());
    });
  }

  protected changeLayout(layoutId: string, index: number): void {
    this.#pickedWhileLoading = this.isLoading() ? layoutId : undefined;
    this.#selectedLayoutId.set(layoutId);
    this.activeLink.set(index);
    if (this.display() === 'grid') this.#log.log(`Selected layout Id: ${layoutId}`);
    // The viewport and the list are view queries and give undefined while not rendered, so each
    // call acts only on what is there.
    this.viewport()?.scrollToOffset(0);
    this.list()?.scrollTo(layoutId, index);
  }

  protected groupSelected(layout: Layout, groupItem: Item): void {
    const members = this.#groupItems.transform(groupItem, layout, this.priceBook(), Infinity);
    const dialog = this.#dialogs.open<GroupItemSelector, Item>(GroupItemSelector);
    // Members are swapped for the store's items before the dialog sees them, so that it works with
    // current stock. Closing it without a choice picks nothing; a choice takes the same way as a
    // tapped tile.
    dialog.componentInstance.items.set(members.map((item) => this.#current(item)));
    dialog.componentInstance.selectedLayout.set(layout);
    dialog.componentInstance.priceBook.set(this.priceBook());
    dialog.afterClosed().subscribe((item) => item && this.picks.itemSelected(item));
  }

  /**
   * Undefined means that there is no stock to show: the item is not tracked, or it has attributes.
   * A tracked item without a figure counts as 0, so Stock 3 gives 3 and a missing Stock gives 0.
   */
  protected stockOf(item: Item): number | undefined {
    return item.StockTracking && !item.ItemAttributes.length ? (this.#current(item).Stock ?? 0) : undefined;
  }

  /** Who has picked another tab before the items came stays there. */
  #showFirst(layoutIds: readonly string[]): void {
    // With ids a, b, c and b remembered, the position is 1. An id that is no longer offered gives
    // -1, which becomes 0, the first tab.
    const position = Math.max(0, layoutIds.indexOf(this.#pickedWhileLoading ?? ''));
    // With no layouts on offer, the present selection stays as it is.
    if (layoutIds.length) this.changeLayout(layoutIds[position], position);
  }

  /** Sales move the stock of the store's item, not that of a layout's copy. */
  #current(item: Item): Item {
    return this.#state.Store?.getItem(item.ItemId) ?? item;
  }

  #pickedElsewhere(item: Item): void {
    this.#log.log(`Setting selected item: ${item.Name}`);
    this.picks.itemSelected(item);
  }

  #showAttributeSelectorDialog(head: Item, mode?: AddIntoMode) {
    // In the customer app the layout is left out, so the inputs decide on price and duration.
    // Elsewhere the layout's own setting wins, even when it is false, and the inputs only fill in
    // for a missing one.
    const layout = this.isCustomerApp() ? undefined : this.selectedLayout();
    return this.#dialogs.chooseVariant(head, {
      line: this.picks.transactionDetailToAddInto,
      showAddOns: mode === 'add-on',
      showPrice: layout?.ShowPrice ?? this.showPrice(),
      showDuration: layout?.ShowDuration ?? this.showDuration(),
      priceBook: this.priceBook(),
      display: this.display(),
    });
  }
}
