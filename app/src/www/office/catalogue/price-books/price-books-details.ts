/*
 * Shows the entries of the selected price book page by page and changes them. Each change builds a
 * new list of entries and hands it to `save`, which stores it together with the book. The
 * displayed list is computed from the book's stored text, so an entry is not edited in place.
 * Prices and durations come from prompts, where undefined means that nothing is to be changed.
 */
import { Component, computed, type ElementRef, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { PriceBook, PriceBookItem } from '@model/catalogue/price-book';
import { KIT } from '@shared/kit';
import { ItemIdToNamePipe } from '@shared/pipes/item-pipes';
import { PaginatorPipe } from '@shared/pipes/list-pipes';
import { AllStores } from '@shared/store-pickers/all-stores';
import { ItemSearchSelector } from '@www/counter/sale/item-search/item-search-selector';
import { ItemSettingsService } from '../item-settings-service';
import { changedPrice } from '../price-change/price-change';
import { entriesOf, entryFor, holding, mergeEntries, type PriceEntries } from './price-entries';
import { PricePrompts } from './price-prompts';

/** Edits the selected price book. A change of entries is saved at once, and shows only when it has been stored. */
@Component({
  selector: 'priceBooks-details',
  imports: [AllStores, ItemIdToNamePipe, ItemSearchSelector, KIT, MatPaginator, PaginatorPipe],
  templateUrl: './price-books-details.html',
  styleUrl: './price-books-details.scss',
  host: { class: 'stack' },
})
export class PriceBooksDetails {
  protected readonly state = inject(StateProvider);
  readonly #prompts = inject(PricePrompts);
  readonly #settings = inject(ItemSettingsService);
  readonly #toasts = inject(ToastProvider);
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  protected readonly priceBook = this.#settings.editingPriceBook;
  protected readonly entries = computed(() => entriesOf(this.priceBook()));
  protected readonly pageSizeOptions = [10, 25, 50, 100];
  protected readonly pageSize = signal(50);
  readonly #bookId = computed(() => this.priceBook()?.PriceBookId);
  /**
   * Follows the book's id and not the book itself, so choosing another book leads to the first
   * page while saving the same one keeps the page.
   */
  readonly #chosenPage = linkedSignal({ source: this.#bookId, computation: () => 0 });
  /** Removing the last page's only entry leads to the page before. */
  protected readonly pageIndex = computed(() =>
    Math.max(0, Math.min(this.#chosenPage(), Math.ceil(this.entries().length / this.pageSize()) - 1)),
  );

  /**
   * Called without entries, it stores the present ones along with the book's other fields. The
   * result is undefined when the name is blank or nothing was saved.
   */
  async save(entries: PriceEntries = this.entries()): Promise<PriceBook | undefined> {
    // This holds for changes of entries as well, since they all pass through here: without a name
    // no entry is added, edited or removed.
    if (!this.priceBook()?.Name?.trim()) return void this.#toasts.toast('Please enter the price book name');
    const saved = await this.#settings.priceBooks.save(holding(entries));
    if (saved) this.#toasts.toast('Price book saved successfully');
    return saved?.record;
  }

  protected async addItemToPriceBook(item: Item): Promise<void> {
    const price = await this.#prompts.ask('add', item.RetailPrice);
    if (price === undefined) return;
    // The first entry for the item is the one that `mergeEntries` replaces, so its other fields
    // are carried over. With a held duration of 30 and price 5, a new price of 8 gives duration 30
    // and price 8.
    const held = this.entries().find((entry) => entry?.ItemId === item.ItemId);
    await this.save(mergeEntries(this.entries(), [{ ...held, ...entryFor(item, price) }]));
  }

  /** Items that the book prices already keep their price. */
  protected async addAllToPricebook(): Promise<void> {
    // No answer means no change. Otherwise one answer applies to all added items: with 10 percent
    // and no rounding, a retail price of 20 is entered as 22.
    const change = await this.#settings.askForPriceChange();
    if (!change) return;
    const priced = new Set(this.entries().map((entry) => entry?.ItemId));
    // Disabled items are left out.
    const items = this.state.Store?.Items.filter(({ ItemId, Disable }) => !Disable && !priced.has(ItemId)) ?? [];
    await this.save([
      ...this.entries(),
      ...items.map((item) => entryFor(item, changedPrice(item.RetailPrice, change))),
    ]);
  }

  protected async editItem(entry: PriceBookItem): Promise<void> {
    // Compared with undefined because 0 is a valid price.
    const Price = await this.#prompts.ask('price', entry.Price);
    if (Price !== undefined) await this.#replace(entry, { ...entry, Price });
  }

  protected async editItemDuration(entry: PriceBookItem): Promise<void> {
    // A duration of 0 counts as none here, so the prompt offers the item's own turnaround time
    // instead.
    const Duration = await this.#prompts.ask('duration', entry.Duration || this.defaultDurationFor(entry));
    if (Duration !== undefined) await this.#replace(entry, { ...entry, Duration });
  }

  protected defaultDurationFor({ ItemId }: PriceBookItem): number {
    return this.state.Store?.getItem(ItemId)?.TurnaroundTimeMinutes ?? 0;
  }

  /** Without an id, the first empty entry goes. */
  protected async removeItem(itemId: string | undefined): Promise<void> {
    // Removes by position and not by id, so a second entry for the same item stays. If nothing is
    // found the position is -1, which filters out nothing.
    const position = this.entries().findIndex((entry) => entry?.ItemId === itemId);
    await this.save(this.entries().filter((_, index) => index !== position));
  }

  /**
   * Changes the book in memory only. Nothing is stored until a save.
   */
  protected availabilityChanged(book: PriceBook, onAllStores: boolean): void {
    book.CompanyId = onAllStores ? this.state.Company?.CompanyId : '';
  }

  /**
   * Like the availability, this is not stored by itself.
   */
  protected useDurationsChanged(book: PriceBook, useDurations: boolean): void {
    book.UseDurations = useDurations;
  }

  protected pageChanged({ pageIndex, pageSize }: PageEvent): void {
    this.pageSize.set(pageSize);
    // Kept as chosen, while `pageIndex` limits it to the pages there are. With 51 entries at 50 a
    // page, index 1 is valid. After one removal the limit is 0, and so it is for an empty book.
    this.#chosenPage.set(pageIndex);
    this.list()?.nativeElement.scrollIntoView();
  }

  /**
   * Compares by identity, so another entry for the same item is left alone. The entry has to come
   * from the current `entries()`, because an equal copy would match nothing.
   */
  async #replace(entry: PriceBookItem, changed: PriceBookItem): Promise<void> {
    await this.save(this.entries().map((other) => (other === entry ? changed : other)));
  }
}
