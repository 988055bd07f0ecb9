import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { MatDialogRef } from '@angular/material/dialog';
import { MatInputModule } from '@angular/material/input';
import { MatRadioModule } from '@angular/material/radio';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { NumberField } from '@shared/directives/number-field';
import type { PriceChange } from './price-change';

/** Asks by how much many prices change at once, and how they are rounded. */
@Component({
  selector: 'add-items',
  imports: [
    BackToolbar,
    FocusOnInit,
    FormsModule,
    MatButton,
    MatButtonToggleModule,
    MatInputModule,
    MatRadioModule,
    NumberField,
  ],
  templateUrl: './add-items.html',
})
export class AddItems {
  readonly actionButtonLabel = signal('Add all items');
  protected readonly percentage = signal(0);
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
