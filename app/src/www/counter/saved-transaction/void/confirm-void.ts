/*
 * Asks the user how to go about a void, showing the refund on offer and the sums to give back by
 * hand. The opener supplies the question as dialog data, and the template does the rest.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogActions, MatDialogContent, MatDialogTitle } from '@angular/material/dialog';
import { KIT } from '@shared/kit';

export interface VoidQuestion {
  transactionIds: string;
  offerRefund: boolean;
  refundAmount: number;
  unrefundedMethods: string;
  wayToRefund: string;
  /** What was paid by methods that no terminal knows of, as texts: "$12.00 by Card". */
  toGiveBack: string[];
}

export type VoidChoice = 'refund' | 'voidOnly' | '';

@Component({
  selector: 'confirm-void',
  imports: [KIT, MatDialogActions, MatDialogContent, MatDialogTitle],
  templateUrl: './confirm-void.html',
  styles: 'mat-dialog-actions { gap: var(--space-2) 0; padding: var(--space-5); }',
})
export class ConfirmVoid {
  /**
   * The type is not checked at run time, so whoever opens the dialog must fill in the whole
   * question.
   */
  protected readonly question = inject<VoidQuestion>(MAT_DIALOG_DATA);
}
