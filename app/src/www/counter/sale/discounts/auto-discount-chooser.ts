import { DecimalPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatRadioModule } from '@angular/material/radio';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import type { AutoDiscountOffer } from './auto-discount-offer';

export interface AutoDiscountChoice {
  transactionLabel?: SurchargeDiscountLabel;
  itemLabel?: SurchargeDiscountLabel;
}

@Component({
  selector: 'auto-discount-chooser',
  imports: [BackToolbar, DecimalPipe, MatButton, MatRadioModule, MoneyPipe],
  templateUrl: './auto-discount-chooser.html',
})
export class AutoDiscountChooser {
  protected readonly dialog = inject<MatDialogRef<AutoDiscountChooser, AutoDiscountChoice>>(MatDialogRef);
  protected readonly offer = inject<AutoDiscountOffer>(MAT_DIALOG_DATA);
  protected readonly choice: AutoDiscountChoice = {};
}
