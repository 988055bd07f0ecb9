/*
 * Wraps the finder in a dialog for choosing the sale's customer. Three finder events close it with
 * their value: a contact selected, a contact found by its id, and the wish to add a new one. The
 * close button gives no value, which CustomerDialogs.find passes on as undefined.
 */
import { Component, inject, viewChild } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { Finder } from '@shared/finder/finder';
import { ItemCodes } from '@shared/finder/item-search';
import { KIT } from '@shared/kit';
import { searchableStoreId } from '@www/counter/contacts/searchable-store';

/** Closes with the chosen contact, or with the text typed for a new one. */
@Component({
  selector: 'customer-finder-dialog',
  imports: [Finder, KIT],
  template: `
    <back-toolbar backButtonIcon="close" (onBackButtonClick)="dialog.close()">Customer</back-toolbar>
    <div class="dialog-body">
      <finder
        label="Search / Add new contact"
        searchPlaceholderText=""
        canSearchByCustomer
        canSearchBySearchId
        showAddNewCustomer
        [focus]="true"
        [onHeader]="false"
        [readCode]="readCode"
        [storeId]="storeId"
        (onContactSelected)="dialog.close($event)"
        (onFoundBySearchableId)="dialog.close($event)"
        (addNewClick)="dialog.close($event)"
      />
    </div>
  `,
})
export class CustomerFinderDialog {
  protected readonly dialog = inject(MatDialogRef);
  /**
   * Asked first by readCode: a code that belongs to an item gives false, and no contact is looked
   * up for it.
   */
  readonly #itemCodes = inject(ItemCodes);
  /**
   * Has no value until the view exists, so readCode reads it when a code arrives and not while the
   * class is being set up.
   */
  private readonly finder = viewChild.required(Finder);
  /** Goods wait for the sale. */
  protected readonly readCode = (code: string) => !this.#itemCodes.isItem(code) && this.finder().lookUp(code);
  protected readonly storeId = searchableStoreId(inject(StateProvider));
}
