import { Component, inject, model } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { AmountField } from './amount-field';
import { QuantityField } from './quantity-field';

/** A dialog that closes with a line's new quantity, or with its amount when it is sold by measure. */
@Component({
  selector: 'quantity-picker',
  imports: [AmountField, KIT, QuantityField],
  templateUrl: './quantity-picker.html',
  styles: 'form { inline-size: 320px; max-inline-size: 100% }',
})
export class QuantityPicker {
  /** A copy of the line; it is edited in place. */
  readonly transactionDetail = model.required<TransactionDetail>();
  readonly editable = model(true);

  protected readonly dialog = inject<MatDialogRef<unknown, number | null>>(MatDialogRef);

  protected set(): void {
    const line = this.transactionDetail();
    this.dialog.close(line.Item.SoldBy ? line.Amount : line.Quantity);
  }
}
