import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import {
  MAT_DIALOG_DATA,
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogTitle,
} from '@angular/material/dialog';
import { MoneyPipe } from '@shared/pipes/money-pipe';

export interface VoidQuestion {
  transactionIds: string;
  offerRefund: boolean;
  refundAmount: number;
  unrefundedMethods: string;
  /** What was paid by methods that no terminal knows of, as texts: "$12.00 by Card". */
  toGiveBack: string[];
}

export type VoidChoice = 'refund' | 'voidOnly' | '';

@Component({
  selector: 'confirm-void',
  imports: [MatButton, MatDialogActions, MatDialogClose, MatDialogContent, MatDialogTitle, MoneyPipe],
  templateUrl: './confirm-void.html',
  styles: 'mat-dialog-actions { gap: var(--space-2) 0; padding: var(--space-5); }',
})
export class ConfirmVoid {
  protected readonly question = inject<VoidQuestion>(MAT_DIALOG_DATA);
}
