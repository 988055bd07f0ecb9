/*
 * Composes head, lines and totals into a dialog for reading, with the same parts as the full
 * dialog but without its menu, bookings or check of the viewing right.
 */
import { Component, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { SavedTransactions } from '../actions/saved-transactions';
import { TransactionLines } from '../lines/transaction-lines';
import { TransactionHead } from './transaction-head';
import { TransactionTotals } from './transaction-totals';

/** A transaction without its actions: for a customer, or as an earlier copy from the edit history. */
@Component({
  selector: 'transaction-view',
  imports: [KIT, TransactionHead, TransactionLines, TransactionTotals],
  templateUrl: './transaction-view.html',
})
export class TransactionView {
  readonly transaction = input.required<Transaction>();
  readonly customerApp = input(false);

  /**
   * Required: outside a Material dialog there is no MatDialogRef to inject, and creating the
   * component would fail.
   */
  protected readonly dialog = inject(MatDialogRef);
  protected readonly saved = inject(SavedTransactions);
}
