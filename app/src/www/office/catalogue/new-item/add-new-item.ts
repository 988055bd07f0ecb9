/*
 * Collects a name and a type for a new item and closes its dialog with both. The form's state
 * derives from the `last` input, so a repeated question starts from the earlier answer, and a
 * first one from an empty name and the first type.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { KIT } from '@shared/kit';

/**
 * The members are numbered from 0, so `Product` is falsy. Look for a missing type with a
 * comparison to undefined, not by truthiness.
 */
export enum ItemType {
  Product,
  AddOn,
  Bundle,
}

export interface NewItem {
  name: string;
  type: ItemType;
}

const ITEM_TYPES = [
  { value: ItemType.Product, title: 'Product / Service', description: 'Product or service, used in a transaction.' },
  {
    value: ItemType.AddOn,
    title: 'Add-on',
    description:
      'Add-ons can be added to any existing product or service having "Allow adding add-ons" option checked. Add-ons can be used to add an option (like color) or a surcharge to a product or service.',
  },
  {
    value: ItemType.Bundle,
    title: 'Bundle',
    description:
      'Bundle multiple products or services to create an easy to select product or service. Bundles can be used to increased spent value per customer or easy selection of multiple product or services.',
  },
];

/** Asks for a new item's name and type. */
@Component({
  selector: 'add-new-item',
  imports: [KIT],
  templateUrl: './add-new-item.html',
})
export class AddNewItem {
  protected readonly dialog = inject<MatDialogRef<AddNewItem, NewItem>>(MatDialogRef);
  protected readonly itemTypes = ITEM_TYPES;
  /** What was asked for before, when it could not be stored. */
  readonly last = input<NewItem>();
  /**
   * Holds the whole list entry, the same object as in `itemTypes`, so the two can be compared by
   * identity. The user's choice lasts until `last` changes.
   */
  protected readonly itemType = linkedSignal(
    () => ITEM_TYPES.find(({ value }) => value === this.last()?.type) ?? ITEM_TYPES[0],
  );
  protected readonly name = linkedSignal(() => this.last()?.name ?? '');

  protected saveItem(): void {
    this.dialog.close({ name: this.name(), type: this.itemType().value });
  }
}
