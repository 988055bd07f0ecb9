/*
 * Edits an item's record for one store in a dialog that closes with the record or with the word
 * `delete`. Deleting is only confirmed here, and carrying it out is up to the opener.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Item } from '@model/catalogue/item';
import type { StoreItem } from '@model/catalogue/store-item';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { fullNameOf } from '../item-editor/family-rules';
import { PriceFields } from '../item-form/price-fields';
import { StockField } from '../item-form/stock-field';
import { TaxChips } from '../item-form/tax-chips';

/**
 * The opener has to tell the two answers apart, and a dialog closed without an answer gives
 * undefined.
 */
export type StoreItemAnswer = StoreItem | 'delete';

/** Edits a copy of an item's record in one store. */
@Component({
  selector: 'newedit-store-item',
  imports: [KIT, PriceFields, StockField, StoreIdToNamePipe, TaxChips],
  templateUrl: './newedit-store-item.html',
})
export class NewEditStoreItem {
  readonly item = input.required<Item>();
  readonly storeItem = input.required<StoreItem>();
  protected readonly dialog = inject<MatDialogRef<NewEditStoreItem, StoreItemAnswer>>(MatDialogRef);
  /**
   * Read once when the dialog is created, and empty when no store is loaded.
   */
  protected readonly categories = inject(StateProvider).Store?.Categories ?? [];
  protected readonly fullName = computed(() => fullNameOf(this.item()));
  readonly #dialogs = inject(DialogProvider);

  protected async deleteStoreItem(): Promise<void> {
    // A name can contain characters such as `<`, which are escaped so that they appear as text in
    // the message.
    const text = `Are you sure you want to delete ${escapeHtml(this.fullName())}`;
    // A refused confirmation leaves this dialog open with its edits.
    if (await this.#dialogs.confirm({ title: 'Delete store item', text, yes: 'Yes, delete' }))
      this.dialog.close('delete');
  }
}
