import { Component, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { Finder } from '@shared/finder/finder';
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
  protected readonly storeId = searchableStoreId(inject(StateProvider));
}
