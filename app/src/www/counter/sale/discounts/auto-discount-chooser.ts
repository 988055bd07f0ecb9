/*
 * Asks the cashier which of the competing automatic labels to apply; the offer arrives as the
 * dialog's data and the picks are its typed result.
 */
import { DecimalPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { KIT } from '@shared/kit';
import type { AutoDiscountOffer } from './auto-discount-offer';

/**
 * The two picks are independent, and a missing one gives nothing new at that level.
 */
export interface AutoDiscountChoice {
  transactionLabel?: SurchargeDiscountLabel;
  itemLabel?: SurchargeDiscountLabel;
}

@Component({
  selector: 'auto-discount-chooser',
  imports: [DecimalPipe, KIT],
  templateUrl: './auto-discount-chooser.html',
})
export class AutoDiscountChooser {
  protected readonly dialog = inject<MatDialogRef<AutoDiscountChooser, AutoDiscountChoice>>(MatDialogRef);
  protected readonly offer = inject<AutoDiscountOffer>(MAT_DIALOG_DATA);
  protected readonly choice: AutoDiscountChoice = {};
}
