/*
 * Lets the user set one surcharge or discount for the whole sale, as an amount or as a percentage.
 * The present values are copied into signals, and the sale itself is not changed here: whoever
 * opened the dialog applies the choice it closes with. Closing with undefined stands for no
 * change, whereas zeros stand for removal.
 */
import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import type { SurchargeDiscountChoice } from '@model/transaction/offers';
import { KIT } from '@shared/kit';
import { LabelList } from './label-list';
import { RegisterDiscounts } from './register-discounts';
import { SurchargeDiscountSearchPipe } from './surcharge-discount-search-pipe';

/** Opens on the whole sale's present values, and closes with the choice. */
@Component({
  selector: 'surcharge-discount',
  imports: [KIT, LabelList, SurchargeDiscountSearchPipe],
  templateUrl: './surcharge-discount.html',
  styleUrl: './surcharge-discount.scss',
})
export class SurchargeDiscount {
  protected readonly dialog = inject<MatDialogRef<SurchargeDiscount, SurchargeDiscountChoice>>(MatDialogRef);
  readonly #discounts = inject(RegisterDiscounts);
  readonly #present = inject<{ amount: number; percentage: number }>(MAT_DIALOG_DATA);
  readonly #state = inject(StateProvider);

  protected readonly labels = this.#discounts.labels().filter((label) => label.EntireTransaction);
  /**
   * Counts the register's labels before the filter above, so eight labels of which two are for
   * entire sales still bring the search.
   */
  protected readonly showSearch = this.#discounts.needSearch();
  protected readonly labelId = this.#state.currentTransaction?.SurchargeDiscountLabelId;
  protected readonly mayEnter = !!this.#state.currentStoreUser?.Role?.canManuallyEnterSurchargeDiscount;

  protected readonly searchText = signal('');
  protected readonly amount = signal<number | null>(this.#present.amount);
  protected readonly percentage = signal<number | null>(this.#present.percentage);
  /**
   * An amount other than 0 decides: 5 and 0 open on Amount, 0 and 10 on Percentage.
   */
  protected readonly surchargeDiscountType = signal(this.#present.amount ? 'Amount' : 'Percentage');

  /** The typed number moves to the field that is shown now. */
  protected surchargeDiscountTypeChanged(type: string): void {
    // With 0 and 10 percent, a change to Amount leaves an amount of 10 and 0 percent. A number
    // already in the shown field stays, and the hidden one is dropped, so the two are not applied
    // together.
    const [shown, hidden] = type === 'Amount' ? [this.amount, this.percentage] : [this.percentage, this.amount];
    shown.set(shown() || hidden());
    hidden.set(0);
    this.surchargeDiscountType.set(type);
  }

  protected applySurchargeDiscount(): void {
    // A field that was cleared holds null and counts as 0.
    const entry = { Amount: this.amount() ?? 0, Percentage: this.percentage() ?? 0, SurchargeDiscountLabelId: null };
    // As a hand entry a label's values would lose their id, and a one-time discount would go uncounted.
    this.dialog.close(this.mayEnter ? entry : undefined);
  }

  protected removeSurchargeDiscount(): void {
    this.dialog.close({ Amount: 0, Percentage: 0, SurchargeDiscountLabelId: null });
  }
}
