/*
 * Keeps the selections and editing copies of the item settings tabs, and does the work on prices,
 * layouts and price books that those tabs share. Choosing a record sets a selection signal, from
 * which an editing copy follows. Work that needs an answer from the user opens a dialog first,
 * then calls the back-end, and changes what this device holds only after a good reply. Price book
 * exports are built from the editing copy and the store's items, without a call to the back-end.
 */
import { computed, inject, Injectable, linkedSignal, signal, untracked } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { unknownWhether } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { formatMoney } from '@core/utilities/money';
import { roundTo } from '@core/utilities/numbers';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { RecordWriter } from '@shared/records/record-writer';
import { ItemIdToNamePipe } from '@shared/pipes/item-pipes';
import { defer, firstValueFrom, type Observable, Subject } from 'rxjs';
import { AddToLayout } from './add-to-layout/add-to-layout';
import { CatalogueList } from './catalogue-list';
import { HeldItems } from './held-items';
import { readEntries } from './layouts/arrangement';
import { AddItems } from './price-change/add-items';
import { changedPrice, type PriceChange } from './price-change/price-change';

/**
 * The import dialog is loaded on demand, so its code stays out of the first download.
 */
const loadPriceBookImport = loadOnce(() => import('./price-books/import/pricebook-import-dialog'));

/** A price of 12.375 must come back as one. */
const decimalsOf = (price: number) => String(roundTo(price, 4)).split('.').at(1)?.length ?? 0;
/**
 * These repeat headings from preparePriceBookExport, so a heading renamed there has to be renamed
 * here as well.
 */
const PRICE_NUMBERS = ['Original price', 'Price', 'Duration (minutes)'];

/** What the tabs of the item settings share: their selections, and the work that more than one of them does. */
@Injectable({ providedIn: 'root' })
export class ItemSettingsService {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #files = inject(FileExportProvider);
  readonly #held = inject(HeldItems);
  readonly #http = inject(HttpServiceProvider);
  readonly #itemNames = inject(ItemIdToNamePipe);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /** On a phone, whether a tab shows its list and not its editor. */
  readonly itemsListSideNavOpen = signal(true);
  readonly activeOnly = signal(true);
  readonly searchTxt = signal('');
  /** The price book that an import has made or changed. */
  readonly priceBooksUpdated = new Subject<PriceBook>();

  /**
   * Each CatalogueList is told where its records are in a store and how one of them looks as a
   * row. It brings its own selection and editing copy, which are passed on further down.
   */
  readonly layouts = new CatalogueList({
    listIn: (store) => store.Layouts,
    rowOf: ({ Name }) => ({ icon: 'dashboard', title: Name }),
  });
  readonly taxes = new CatalogueList({
    listIn: (store) => store.Taxes,
    rowOf: ({ Name }) => ({ icon: 'note', title: Name }),
  });
  readonly categories = new CatalogueList({
    listIn: (store) => store.Categories,
    rowOf: ({ Name, Prefix }) => ({ icon: 'category', title: Name, subTitle: Prefix ? `Prefix: ${Prefix}` : '' }),
  });
  readonly attributes = new CatalogueList({
    listIn: (store) => store.Attributes,
    rowOf: ({ Name }) => ({ icon: 'note', title: Name }),
  });
  readonly priceBooks = new CatalogueList({
    listIn: (store) => store.PriceBooks,
    rowOf: ({ Name }) => ({ icon: 'note', title: Name }),
  });

  // Each selection makes a fresh editing copy, so that nothing unsaved reaches the lists or the sale screen.
  readonly selectedItem = linkedSignal<unknown, Item | undefined>({
    source: computed(() => this.#state.Store),
    // Runs again when the store changes, so an item of the previous store does not stay selected.
    computation: () => undefined,
    // Selecting the same item again must count as a change too, otherwise no fresh editing copy
    // would be made and the old edits would remain.
    equal: () => false,
  });
  readonly editingItem = linkedSignal(() => {
    const item = this.selectedItem();
    // Opened untracked, so that only a selection makes a new copy. A signal read inside open would
    // otherwise replace the copy, and the unsaved edits with it.
    return item && untracked(() => this.#writer.open(item));
  });
  /**
   * These are the lists' own signals under other names, not copies, so a selection made through
   * either name is seen through both.
   */
  readonly selectedLayout = this.layouts.selected;
  readonly editingLayout = this.layouts.editing;
  readonly selectedTax = this.taxes.selected;
  readonly editingTax = this.taxes.editing;
  readonly selectedCategory = this.categories.selected;
  readonly editingCategory = this.categories.editing;
  readonly selectedAttribute = this.attributes.selected;
  readonly editingAttribute = this.attributes.editing;
  readonly selectedPriceBook = this.priceBooks.selected;
  readonly editingPriceBook = this.priceBooks.editing;

  askForPriceChange(actionButtonLabel?: string): Promise<PriceChange | undefined> {
    const dialog = this.#dialogs.openNarrowVarHeight<AddItems, PriceChange>(AddItems);
    if (actionButtonLabel) dialog.componentInstance.actionButtonLabel.set(actionButtonLabel);
    return firstValueFrom(dialog.afterClosed());
  }

  /** Gives nothing when dismissed, false when declined, and otherwise the back-end's reply. */
  increaseAllPrices(): Observable<unknown> {
    // Deferred, so the dialog opens on subscription and not on the call. Each further subscription
    // would ask again.
    return defer(async () => {
      const change = await this.askForPriceChange('Update all prices');
      if (!change) return undefined;
      return (await this.#confirmPriceChange(change)) ? this.#changeAllPrices(change) : false;
    });
  }

  /**
   * Without a storeId the deletion covers all stores. ItemWriter takes a null reply as a failure
   * and any other falsy one as an item still used in a transaction, so the reply is passed on
   * untouched.
   */
  deleteItemWithVariants({ ItemId }: Item, fromAllStores: boolean): Observable<unknown> {
    const query = fromAllStores ? '' : `?storeId=${this.#state.Store?.StoreId}`;
    return this.#http.delete('Items/DeleteWithVariants', ItemId + query);
  }

  /**
   * Add-ons are not offered for a layout, and without layouts there is nothing to choose from, so
   * both cases end silently.
   */
  async addToLayout(item: Item): Promise<void> {
    if (item.IsAddOn || !this.#state.Store?.Layouts.length) return;
    const layoutId = await firstValueFrom(this.#dialogs.openNarrowVarHeight(AddToLayout).afterClosed());
    // The store is read again because it may have changed while the dialog was open. A dismissed
    // dialog gives an id that matches no layout, and nothing is stored.
    const layout = this.#state.Store?.Layouts.find(({ LayoutId }) => LayoutId === layoutId);
    if (!layout) return;

    // From the stored text, which may name items that were made elsewhere since this device loaded its own.
    const Items = Utilities.stringify([...readEntries(layout.Items), { ItemId: item.ItemId, GroupName: null }]);
    await this.layouts.change(layout, { Items });
  }

  exportPriceBook(format: string): void {
    const priceBook = this.editingPriceBook();
    if (!priceBook) return;
    // Any format other than csv gives an Excel file.
    const isCsv = format === 'csv';
    const rows = this.preparePriceBookExport(priceBook);
    if (isCsv) this.#files.exportDataToCsv(rows, 'pricebook_export', PRICE_NUMBERS);
    else this.#files.exportDataToExcel(rows, 'pricebook_export', PRICE_NUMBERS);
  }

  async importPriceBook(): Promise<void> {
    const code = await loadPriceBookImport();
    if (!code) return;
    // With disableClose, neither Escape nor a click beside the dialog can end an import halfway.
    // The dialog has to close itself, and it gives a price book only when there is one to
    // announce.
    const dialog = this.#dialogs.openMediumSizeVariableHeight<unknown, PriceBook>(code.PricebookImportDialog, {
      disableClose: true,
    });
    const imported = await firstValueFrom(dialog.afterClosed());
    if (imported) this.priceBooksUpdated.next(imported);
  }

  /**
   * Gives a table of text with the headings as its first row. An item that the store does not hold
   * keeps its row, with an empty original price.
   */
  preparePriceBookExport(priceBook: PriceBook): string[][] {
    const { Store: store, enableProgressTracking } = this.#state;
    // Shows at least two decimals and at most four, as the price needs: 12.5 has one and becomes
    // 12.50, while 12.375 has three and keeps them.
    const money = (amount: number) => formatMoney(amount, store ?? {}, Math.max(2, decimalsOf(amount)));
    const rows = priceBook.PriceBookItems.map(({ ItemId, Price, Duration }) => {
      const item = store?.getItem(ItemId);
      const name = this.#itemNames.transform(ItemId, true);
      return [ItemId, name, item ? money(item.RetailPrice) : '', money(Price), String(Duration ?? '')];
    });
    const table = [['ItemId', 'Item', 'Original price', 'Price', 'Duration (minutes)'], ...rows];
    // Cuts off the last cell of each row, headings included, so the duration must stay the last
    // column.
    return enableProgressTracking ? table : table.map((row) => row.slice(0, -1));
  }

  #confirmPriceChange({ percentage }: PriceChange): Promise<boolean> {
    // The sign of the percentage picks the word: 10 asks to increase, -10 to decrease.
    const verb = percentage > 0 ? 'Increase' : 'Decrease';
    const text = `Are you sure you want to ${verb.toLowerCase()} all prices?`;
    return this.#dialogs.confirm({ title: `${verb} all prices?`, text, yes: 'Yes, proceed' });
  }

  /**
   * Sends the change as one request for the back-end to carry out, and mirrors it here with prices
   * worked out on this device. The order matters: compute, send, then apply.
   */
  async #changeAllPrices(change: PriceChange): Promise<unknown> {
    const query = `percentage=${change.percentage}&rounding=${change.rounding}&direction=${change.direction}`;
    // Worked out first: the back-end's notice of the new prices may arrive before its reply.
    const prices = new Map(
      this.#state.Store?.Items.map((item) => [item.ItemId, changedPrice(item.RetailPrice, change)]),
    );
    // Never sent again: a repeat would raise the raised prices.
    const path = `items/IncreasePrices?${query}`;
    const call = this.#http.send({ method: 'POST', path, retryOnFailure: false, waitsForAnswer: true });
    const outcome = await this.#busy.during(call);
    // Only an answered call has a reply. Every other outcome becomes null, which callers can tell
    // from the undefined of a dismissed dialog and the false of a declined one.
    const reply = outcome?.kind === 'answered' ? outcome.reply : null;
    // Sets prices computed before the call instead of raising the current ones, so an item that
    // the notice has already renewed is not raised twice. With 10 percent, a price of 20 becomes
    // 22 either way, before any rounding. An item that was not in the store at the start keeps its
    // price.
    if (reply) this.#held.changeEach((item) => (item.RetailPrice = prices.get(item.ItemId) ?? item.RetailPrice));
    else if (outcome?.kind === 'notReached')
      this.#toasts.toastError(unknownWhether('the prices were changed', 'them'), 'OK', 0);
    else this.#toasts.toastError('Error updating the prices. Please try again.');
    return reply;
  }
}
