/*
 * Turns the automatic adding of items on or off for a payment method and removes single items from
 * its list. The settings object is edited in place, while the on/off flag lives in the settings
 * service.
 */
import { Component, inject, input } from '@angular/core';
import { type MatCheckboxChange } from '@angular/material/checkbox';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { AutoAddItemSettings } from '@model/payment-method/payment-method';
import { KIT } from '@shared/kit';
import { ItemIdToNamePipe } from '@shared/pipes/item-pipes';
import { ItemSearchSelector } from '@www/counter/sale/item-search/item-search-selector';
import { PaymentMethodSettingsService } from '../payment-method-settings-service';

/** Picks the items, such as a card fee, that a payment with the method adds to the sale. */
@Component({
  selector: 'auto-add-items',
  imports: [ItemIdToNamePipe, ItemSearchSelector, KIT],
  templateUrl: './auto-add-items.html',
  host: { class: 'stack tight' },
})
export class AutoAddItems {
  readonly settings = input.required<AutoAddItemSettings>();

  protected readonly autoAddItems = inject(PaymentMethodSettingsService).autoAddItems;
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  protected autoAddItemsCheckChanged({ source: box }: MatCheckboxChange): void {
    // Runs for ticking and unticking alike, so switching on starts with an empty list and
    // switching off leaves no items behind.
    Object.assign(this.settings(), { ItemIds: [], Confirmation: false });
    // A store that is not loaded is treated like one without items, as there is nothing to pick in
    // either case.
    if (box.checked && !this.#state.Store?.Items.length) {
      this.#toasts.toastError('No items found. Create an item under "Settings -> Items" to continue.');
      // The checkbox itself must be reset. If the flag was already false, setting it to false
      // again notifies nobody and the tick would stay.
      box.checked = false;
    }
    this.autoAddItems.set(box.checked);
  }

  protected deleteItem(position: number): void {
    this.settings().ItemIds.splice(position, 1);
  }
}
