/*
 * Keeps the selected item in step with the address and leads the user through adding and
 * duplicating items. The address is the source of truth: an effect selects the item it names, and
 * opening an item means navigating to it. Without a usable id the page goes to the first active
 * item instead. The selection itself lives in the shared settings service, where the editor and
 * the menu for all items find it too.
 */
import { AsyncPipe } from '@angular/common';
import { Component, computed, effect, inject, linkedSignal, signal, untracked, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { routedId } from '@core/routing/routed-id';
import { stillHere } from '@core/routing/still-here';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { newGuid } from '@core/utilities/guid';
import type { Item } from '@model/catalogue/item';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { waiting } from '@shared/records/record-fields';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import type { BundleReturn } from '@www/counter/sale/cart/bundle-return';
import { firstValueFrom } from 'rxjs';
import { BundleEditing } from '../bundles/bundle-editing';
import { HeldItems } from '../held-items';
import { ItemDetails } from '../item-editor/item-details';
import { ItemWriter } from '../item-editor/item-writer';
import { ItemSettingsService } from '../item-settings-service';
import { AddNewItem, ItemType, type NewItem } from '../new-item/add-new-item';
import { DuplicateItem } from '../new-item/duplicate-item';
import { AllItemsMenu } from './all-items-menu';
import { ITEM_TYPE_FILTERS, type ItemTypeFilter } from './item-filters';
import { ItemsFilterPipe, ItemsLengthPipe, itemUrl } from './items-filter-pipe';

/** The store's top-level items beside the editor of the one that the address names. */
@Component({
  selector: 'items-list',
  imports: [AllItemsMenu, AsyncPipe, ItemDetails, ItemsFilterPipe, ItemsLengthPipe, KIT, MatPaginator, SidenavSelector],
  templateUrl: './items-list.html',
  styleUrl: './items-list.scss',
  host: { class: 'page' },
})
export class ItemsList {
  protected readonly held = inject(HeldItems);
  protected readonly itemSettingsService = inject(ItemSettingsService);
  protected readonly state = inject(StateProvider);
  readonly #bundles = inject(BundleEditing);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #isStillHere = stillHere();
  readonly #router = inject(Router);
  readonly #writer = inject(ItemWriter);

  protected readonly typeFilters = ITEM_TYPE_FILTERS;
  protected readonly itemTypeFilter = signal<ItemTypeFilter>('All types');
  protected readonly filtersOpen = signal(false);
  protected readonly pageSize = signal(50);
  /**
   * The source gives a new array whenever one of the three filters changes, so the index falls
   * back to 0 each time. On page 3 a new search would otherwise look past the end of a shorter
   * list. Between such changes the paginator sets the index freely.
   */
  protected readonly pageIndex = linkedSignal({
    source: () => [this.itemSettingsService.searchTxt(), this.itemSettingsService.activeOnly(), this.itemTypeFilter()],
    computation: () => 0,
  });
  /**
   * A size not yet known counts as the smallest.
   */
  protected readonly isWide = computed(() => (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.LG);
  /**
   * The choice of page size shows on the smallest and on the wide views, but not on those between.
   */
  protected readonly hidePageSize = computed(() => !this.isWide() && this.state.currentViewSize !== ViewSize.XS);
  private readonly editor = viewChild(ItemDetails);

  constructor() {
    this.held.refresh();
    const addressedId = toSignal(routedId());
    // As a yes or no this changes only when the first items arrive or the last one goes. Reading
    // the list itself in the effect would run the selection again at every change of an item.
    const hasItems = computed(() => this.held.all().length > 0);
    effect(() => {
      // An address without an id gives 0 or NaN here, and #follow treats both as no id.
      const id = Number(addressedId());
      if (hasItems()) untracked(() => this.#follow(id));
    });
    // While the page is being opened its navigation is still the current one; if it has already
    // ended, the last successful one carries the same info.
    const navigation = this.#router.currentNavigation() ?? this.#router.lastSuccessfulNavigation();
    this.#welcomeBundle(navigation?.extras.info as BundleReturn | undefined);
  }

  protected pageChanged({ pageSize, pageIndex }: PageEvent): void {
    this.pageSize.set(pageSize);
    this.pageIndex.set(pageIndex);
  }

  /**
   * Does nothing while no editor is on the page.
   */
  protected saveItemDetail(): void {
    void this.editor()?.saveItem();
  }

  /** After a failed save the dialog opens again, with what was typed. The item keeps its key, lest it be stored twice. */
  protected async addNewItem(last?: NewItem, ItemId = newGuid()): Promise<void> {
    const dialog = this.#dialogs.openDialog<AddNewItem, NewItem>(AddNewItem);
    const answer = await firstValueFrom(resultOf(dialog, { last }));
    if (!answer) return;
    // A bundle is not stored here: the bundle editing takes over with just the name.
    if (answer.type === ItemType.Bundle) return this.#bundles.start(answer.name);

    await this.#bundles.abandon();
    const fields = { ItemId, Name: answer.name, IsAddOn: answer.type === ItemType.AddOn };
    // Set up before the save and asked after it, so that the new item is opened only if the editor
    // is still waiting by then.
    const isWaiting = waiting(this.itemSettingsService.editingItem);
    const item = await this.#writer.save(Object.assign(this.#factory.createItem(), fields));
    // Each round passes on the same ItemId with the last answer, until a save succeeds or the
    // dialog is closed without an answer.
    if (!item) return this.addNewItem(answer, ItemId);
    if (isWaiting()) await this.#openNew(item);
  }

  protected async duplicateClicked(item: Item): Promise<void> {
    const dialog = this.#dialogs.openMediumSize<DuplicateItem, string>(DuplicateItem);
    // The dialog works on a copy, so what is typed there does not reach the item being duplicated.
    dialog.componentRef?.setInput('item', this.#writer.copyOf(item));
    const copyId = await firstValueFrom(dialog.afterClosed());
    await this.#openNew(this.state.Store?.getItem(copyId));
  }

  /** Selects the item with this `Id`, or else leads to the first one. */
  #follow(id: number): void {
    const items = this.held.all();
    const addressed = id ? items.find(({ Id }) => Id === id) : undefined;
    // For a variant's address the parent is selected. A top-level item has no parent to find and
    // is selected itself.
    if (addressed)
      this.itemSettingsService.selectedItem.set(this.state.Store?.getItem(addressed.ParentItemId) ?? addressed);
    else void this.#navigateToFirstItem();
  }

  async #navigateToFirstItem(): Promise<void> {
    // The user may have gone elsewhere in the meantime, and a late redirect would pull them back.
    if (!(await this.#isStillHere())) return;
    // Disabled items and variants are passed over. If nothing is left, the address stays as it is.
    const first = this.held.all().find(({ Disable, ParentItemId }) => !Disable && !ParentItemId);
    // Replacing the history entry keeps the Back button from returning to an address that would
    // redirect here again.
    if (first) await this.#router.navigateByUrl(itemUrl(this.state.appRoot, first), { replaceUrl: true });
  }

  async #openNew(item: Item | undefined): Promise<void> {
    // A duplicate dialog closed without a copy ends here, as does a save that finishes after the
    // user has left.
    if (!item || !(await this.#isStillHere())) return;
    await this.#router.navigateByUrl(itemUrl(this.state.appRoot, item));
    this.itemSettingsService.itemsListSideNavOpen.set(false);
    await this.itemSettingsService.addToLayout(item);
  }

  #welcomeBundle(saved: BundleReturn | undefined): void {
    const bundle = this.state.Store?.getItem(saved?.bundleId);
    if (!bundle) return;
    // The bundle is handed to the held items at once, so that it can be listed without waiting for
    // the refresh begun in the constructor.
    this.held.take([bundle]);
    this.itemSettingsService.itemsListSideNavOpen.set(false);
    // Only a new bundle is offered to the layout; an edited one just shows up in the list.
    if (saved?.isNew) void this.itemSettingsService.addToLayout(bundle);
  }
}
