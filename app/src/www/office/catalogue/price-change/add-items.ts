/*
 * Collects a percentage and a way of rounding, and closes its dialog with them as one price
 * change. Nothing is calculated here.
 */
import { Component, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { KIT } from '@shared/kit';
import type { PriceChange } from './price-change';

/** Asks by how much many prices change at once, and how they are rounded. */
@Component({
  selector: 'add-items',
  imports: [KIT],
  templateUrl: './add-items.html',
})
export class AddItems {
  /**
   * Public and writable, so whoever opens the dialog can give the button another text.
   */
  readonly actionButtonLabel = signal('Add all items');
  protected readonly percentage = signal(0);
  /**
   * With the starting values of 0 for both, a price change neither shifts nor rounds a price.
   */
  protected readonly rounding = signal(0);
  protected readonly roundingDirection = signal(false);
  protected readonly dialog = inject<MatDialogRef<AddItems, PriceChange>>(MatDialogRef);

  protected confirm(): void {
    this.dialog.close({
      percentage: this.percentage(),
      rounding: this.rounding(),
      direction: this.roundingDirection(),
    });
  }
}
