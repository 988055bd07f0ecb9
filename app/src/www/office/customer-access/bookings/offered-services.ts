/*
 * Keeps two checkboxes and a list of items in step with the booking settings. Ticking a box needs
 * something to choose from: a price book or an item in the current store. Without one the box is
 * cleared again and a toast tells where to create it. The settings object is changed and never
 * replaced, so its owner sees the edits and has to store them.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { type MatCheckboxChange } from '@angular/material/checkbox';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { BookingSettings } from '@model/settings/booking-settings';
import { ChipMultiSelect } from '@shared/chip-multi-select/chip-multi-select';
import { KIT } from '@shared/kit';
import { ItemIdToNamePipe } from '@shared/pipes/item-pipes';
import { ItemSearchSelector } from '@www/counter/sale/item-search/item-search-selector';

/** Edits in place what customers can book: the layouts, their prices, and the items that every booking gets. */
@Component({
  selector: 'offered-services',
  imports: [ChipMultiSelect, ItemIdToNamePipe, ItemSearchSelector, KIT],
  templateUrl: './offered-services.html',
  styleUrl: '../frame/steps.scss',
  host: { class: 'stack' },
})
export class OfferedServices {
  readonly settings = input.required<BookingSettings>();
  /** What the layouts are added to. */
  readonly subject = input.required<string>();

  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);
  /**
   * Follows the settings when another object comes in, yet can be set by hand, so the box can be
   * ticked while the list is still empty. Removing the last item in place does not untick it.
   */
  protected readonly autoAddItems = linkedSignal(() => this.settings().AutoAddItems.length > 0);

  protected priceBookCheckChanged({ checked, source }: MatCheckboxChange): void {
    // Ticking picks the store's first price book; unticking leaves undefined, which is stored as
    // null.
    const first = checked ? this.state.Store?.PriceBooks.at(0) : undefined;
    this.settings().SelectedPriceBookId = first?.PriceBookId ?? null;
    if (!checked || first) return;
    // The box has already ticked itself when the event arrives, so it has to be set back by hand.
    source.checked = false;
    this.#toasts.toastError(
      'No price book found. Create a price book under "Settings -> Items -> Price Books" to continue.',
    );
  }

  protected autoAddItemsCheckChanged({ checked, source }: MatCheckboxChange): void {
    const hasItems = !!this.state.Store?.Items.length;
    // Both directions empty the list: unticking drops the chosen items, and ticking starts afresh.
    this.settings().AutoAddItems = [];
    // The box and the signal get the same value, so ticking without items in the store leaves both
    // false.
    this.autoAddItems.set((source.checked = checked && hasItems));
    if (checked && !hasItems)
      this.#toasts.toastError('No items found. Create an item under "Settings -> Items" to continue.');
  }

  protected deleteItem(index: number): void {
    this.settings().AutoAddItems.splice(index, 1);
  }
}
