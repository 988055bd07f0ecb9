/*
 * Holds the form for a manual credit: amount, reason and notes are signals, and one computed value
 * decides whether they can be applied. The dialog closes with an entry only when that value is
 * true.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { Utilities } from '@core/utilities/utilities';
import {
  formatCreditReason,
  isCreditReasonValid,
  LARGEST_BALANCE,
  ManualCreditReasons,
} from '@model/transaction/ledger';
import { KIT } from '@shared/kit';

/**
 * What the dialog closes with. The amount is above zero and at most LARGEST_BALANCE; notes holds
 * the formatted reason, not the bare text typed.
 */
export interface CreditEntry {
  amount: number;
  notes: string;
}

/** Asks how much credit to give, and why. */
@Component({
  selector: 'add-in-store-credit',
  imports: [KIT],
  templateUrl: './add-in-store-credit.html',
})
export class AddInStoreCredit {
  readonly #dialog = inject<MatDialogRef<AddInStoreCredit, CreditEntry>>(MatDialogRef);

  protected readonly reasons = ManualCreditReasons;
  protected readonly otherReason = 'Other';
  /** An amount above zero: the look-ahead asks for a digit other than 0. */
  protected readonly currencyPattern = new RegExp(`^(?=.*[1-9])${Utilities.currencyOnlyRegX}$`);

  protected readonly amount = signal('');
  protected readonly reason = signal('');
  protected readonly notes = signal('');
  protected readonly notesRequired = computed(() => this.reason() === this.otherReason);
  /**
   * The pattern is tested on the typed text before it becomes a number. "0.00" fails for want of a
   * digit from 1 to 9, and an empty field fails too, although Number would turn it into 0.
   */
  protected readonly canApply = computed(
    () =>
      this.currencyPattern.test(this.amount()) &&
      Number(this.amount()) <= LARGEST_BALANCE &&
      isCreditReasonValid(this.reason(), this.notes()),
  );

  protected apply(): void {
    // Checked here as well, so that no call of apply can close the dialog with an entry that
    // breaks the rules.
    if (!this.canApply()) return;
    this.#dialog.close({
      amount: Number(this.amount()),
      notes: formatCreditReason(this.reason(), this.notes()),
    });
  }
}
