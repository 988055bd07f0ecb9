/*
 * Leads the user through the attributes of a family's head, one level at a time. The values chosen
 * form a queue whose length is the current level: `next` adds to it, `back` shortens it, and both
 * then rebuild the tiles in `#updateSelectionList`, which closes the dialog with the first fitting
 * variant once no level remains. `init` builds the first tiles, so the price book must be set
 * before it. Where the line allows add-ons, the same dialog can offer those, with their counts
 * kept on the store's items.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { Utilities } from '@core/utilities/utilities';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Category } from '@model/catalogue/category';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { ItemTile } from '../item-grid/item-tile';
import { type Display, pictureOf } from '../item-grid/tiles';
import { AddOnTiles } from './add-on-tiles';
import { ItemSearchPipe } from './item-search-pipe';
import { offeredAddOns, readAddOnQuantities } from './offered-add-ons';
import { attributeLevelsOf, candidatesOf, type ChosenValue, type VariantTile, variantTiles } from './variant-levels';

const SINGLE_TILE_DELAY_MS = 50;

/** Without an item, add-on quantities were confirmed; they stand in the store items' `addOnQuantity`. */
export interface VariantResult {
  item?: Item;
  /**
   * 0 when the dialog was opened without a line.
   */
  groupId: number;
}

/** Picks one variant of a family, level by level, or add-ons for a line. Open it through `PickerDialogs`. */
@Component({
  selector: 'attribute-selector',
  imports: [AddOnTiles, ItemTile, KIT],
  templateUrl: './attribute-selector.html',
  styleUrl: './attribute-selector.scss',
})
export class AttributeSelector {
  readonly display = signal<Display>('grid');
  readonly showPrice = signal(false);
  readonly showDuration = signal(false);
  /**
   * Read when the tiles are rebuilt, not followed: setting it after `init` leaves the tiles
   * already built as they were.
   */
  readonly priceBook = signal<PriceBook | null | undefined>(undefined);
  readonly showAddOns = signal(false);

  readonly #dialog = inject<MatDialogRef<unknown, VariantResult | null>>(MatDialogRef);
  readonly #log = inject(LogProvider);
  readonly #search = inject(ItemSearchPipe);
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #selectedGroupItems = signal<readonly Item[]>([]);
  readonly #selectionQueue = signal<readonly ChosenValue[]>([]);
  readonly #selectionList = signal<readonly VariantTile[]>([]);
  readonly #attributeLevels = computed(() => attributeLevelsOf(this.head(), this.#state.Store?.Attributes ?? []));
  #currentTransactionDetail: TransactionDetail | undefined;
  #singleTilePass: ReturnType<typeof setTimeout> | undefined;

  protected readonly addOns = signal<readonly Item[]>([]);
  protected readonly currentCategory = signal<Category | undefined>(undefined);
  protected readonly searchText = signal('');
  protected readonly showSearch = signal(false);
  protected readonly showSwitchButton = signal(false);
  protected readonly showConfirm = signal(false);
  protected readonly pictureOf = pictureOf;

  protected readonly head = computed(() => this.#selectedGroupItems().at(0));
  protected readonly currentStep = computed(() => this.#selectionQueue().length);
  protected readonly currentAttribute = computed(() => this.#attributeLevels().at(this.currentStep()));
  /**
   * Steps count from 0, so with two attributes on the head this is true at the first (1 < 2) and
   * false at the second (2 < 2).
   */
  protected readonly moreLevels = computed(() => this.currentStep() + 1 < (this.head()?.ItemAttributes.length ?? 0));

  /**
   * A head named Shirt with M and Red chosen reads "Shirt - M Red". Before the first choice the
   * empty part is dropped, so no dash is left hanging.
   */
  protected readonly breadcrumb = computed(() => {
    const values = this.#selectionQueue().map(({ value }) => value);
    return [this.head()?.Name, values.join(' ')].filter(Boolean).join(' - ');
  });

  protected readonly categories = computed(() => {
    const ids = new Set(this.#selectedGroupItems().map(({ CategoryId }) => CategoryId));
    return [...ids].flatMap((id) => this.#state.Store?.Categories.find(({ CategoryId }) => CategoryId === id) ?? []);
  });

  /**
   * The search gives back items, so the tiles are matched to them by identity. While a level is
   * open, the text is compared with its value and not with the item's name.
   */
  protected readonly tiles = computed(() => {
    const items = this.#selectionList().map(({ item }) => item);
    const found = this.#search.transform(items, this.searchText(), this.currentAttribute()?.attributeId);
    return this.#selectionList().filter(({ item }) => found.includes(item));
  });

  constructor() {
    // A pass that is still waiting would otherwise call `next` or `back` on a dialog that has
    // gone.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.#singleTilePass));
  }

  /** @param family the head, then its variants */
  init(line: TransactionDetail | undefined, family: readonly (Item | undefined)[]): void {
    const { Store, currentRegister, currentTransaction } = this.#state;
    // Must be set before `#restart`, which asks through `#offersAddOns` whether this line takes
    // add-ons.
    this.#currentTransactionDetail = line;
    this.addOns.set(offeredAddOns(Store, currentRegister));
    if (line && Store && currentTransaction) readAddOnQuantities(Store, currentTransaction, line.GroupId);

    this.#selectedGroupItems.set(family.filter((item) => !!item));
    this.#log.log(`Categories: ${this.categories().length}`);
    this.#restart();

    if (!this.#offersAddOns()) return;
    // With both variants and add-ons on offer, the user may switch between them; otherwise the
    // add-ons are shown at once.
    const hasVariants = !!line?.Item.AllowAddSubitems && this.#selectionList().length > 0;
    this.showSwitchButton.set(hasVariants);
    if (!hasVariants) this.showAddOns.set(true);
  }

  protected next(tile: VariantTile): void {
    const level = this.currentAttribute();
    // The second of two quick presses may still be on a tile of the level before.
    if (!level || !this.#selectionList().includes(tile)) return;
    this.closeSearch();
    this.#selectionQueue.update((chosen) => [...chosen, { ...level, value: tile.value }]);
    this.#updateSelectionList({ forward: true });
  }

  protected back(): void {
    this.closeSearch();
    if (this.currentStep() === 0) {
      // `null` says that nothing was chosen, whereas a result without an item means confirmed
      // add-ons.
      this.#dialog.close(null);
      return;
    }
    this.#selectionQueue.update((chosen) => chosen.slice(0, -1));
    this.#updateSelectionList({ forward: false });
  }

  /**
   * Choosing the current category again lifts the filter. The choices start over, since a value
   * chosen earlier may not occur in the new category.
   */
  protected setCategory(category: Category): void {
    this.currentCategory.update((current) => (current === category ? undefined : category));
    this.#restart();
  }

  protected closeSearch(): void {
    this.searchText.set('');
    this.showSearch.set(false);
  }

  protected addAddOn(item: Item): void {
    this.#close(item);
  }

  protected confirmSelectedAddOns(): void {
    this.#close();
  }

  /**
   * A tile carries the lowest price of its variants, so while further levels remain it is only a
   * starting price. The grid on the smallest view marks that with a plus.
   */
  protected priceText({ price }: VariantTile): string {
    const text = this.#utilities.formatCurrency(price, true);
    if (!this.moreLevels()) return text;
    return this.display() === 'grid' && this.#state.currentViewSize === ViewSize.XS ? `${text}+` : `From ${text}`;
  }

  protected durationText({ minutes }: VariantTile): string {
    return Utilities.getTimeFromMins(minutes) + (this.moreLevels() ? ' +' : '');
  }

  #offersAddOns(): boolean {
    return !!this.#currentTransactionDetail?.Item.AllowAddOns && this.addOns().length > 0;
  }

  #restart(): void {
    this.#selectionQueue.set([]);
    this.#updateSelectionList({ fromStart: true, forward: true });
  }

  #updateSelectionList({ fromStart = false, forward }: { fromStart?: boolean; forward: boolean }): void {
    this.#log.log('updateSelectionList called');
    // A pass still waiting belongs to the tiles that are being replaced.
    clearTimeout(this.#singleTilePass);
    const level = this.currentAttribute();
    const categoryId = this.currentCategory()?.CategoryId;
    const candidates = candidatesOf(this.#selectedGroupItems(), this.#selectionQueue(), categoryId);
    const tiles = level ? variantTiles(candidates, level.attributeId, this.priceBook()) : [];
    this.#selectionList.set(tiles);

    // A family without levels is finished on its first build and would close at once. If the line
    // can take add-ons it stays open then, so that they can be shown.
    const isFinished = !level && !(fromStart && this.#offersAddOns());
    if (isFinished && candidates[0]) this.#close(candidates[0]);

    const [only, second] = tiles;
    if (!only || second || this.#currentTransactionDetail?.Item.AllowAddOns) return;
    // A lone tile is passed in the direction of travel. After a step back, going forward from it
    // would return the user to the level just left, so `back` goes one further, and from the first
    // level it closes the dialog.
    this.#singleTilePass = setTimeout(() => {
      if (forward) this.next(only);
      else this.back();
      this.currentCategory.set(undefined);
    }, SINGLE_TILE_DELAY_MS);
  }

  #close(item?: Item): void {
    this.#dialog.close({ item, groupId: this.#currentTransactionDetail?.GroupId ?? 0 });
  }
}
