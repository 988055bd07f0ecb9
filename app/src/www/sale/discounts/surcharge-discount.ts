/*
 * Lets the user set one surcharge or discount for the whole sale, as an amount or as a percentage.
 * The dialog data fills both fields, and switching the type moves the number across so that the
 * field left behind holds zero. Nothing here touches the sale: the result leaves through the
 * dialog's close, and applying it is up to the opener.
 */
import { DecimalPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatInputModule } from '@angular/material/input';
import { MatTooltip } from '@angular/material/tooltip';
import { StateProvider } from '@core/state/state-provider';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { CurrencySymbol } from '@shared/currency-symbol/currency-symbol';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import type { SurchargeDiscountChoice } from './apply-label';
import { RegisterDiscounts } from './register-discounts';
import { SurchargeDiscountSearchPipe } from './surcharge-discount-search-pipe';

/**
 * Seven labels still go without a search field; the eighth brings it.
 */
const MOST_LABELS_WITHOUT_SEARCH = 7;

/** Opens on the whole sale's present values, and closes with the choice. */
@Component({
  selector: 'surcharge-discount',
  imports: [
    BackToolbar,
    CurrencySymbol,
    DecimalPipe,
    FocusOnInit,
    FormsModule,
    MatButtonToggleModule,
    MatIcon,
    MatIconButton,
    MatInputModule,
    MatTooltip,
    MoneyPipe,
    SurchargeDiscountSearchPipe,
  ],
  templateUrl: './surcharge-discount.html',
  styleUrl: './surcharge-discount.scss',
})
export class SurchargeDiscount {
  protected readonly dialog = inject<MatDialogRef<SurchargeDiscount, SurchargeDiscountChoice>>(MatDialogRef);
  readonly #discounts = inject(RegisterDiscounts);
  readonly #present = inject<{ amount: number; percentage: number }>(MAT_DIALOG_DATA);
  readonly #surchargeDiscountLabels = this.#discounts.labels();

  protected readonly labels = this.#surchargeDiscountLabels.filter((label) => label.EntireTransaction);
  protected readonly showSearch = this.#surchargeDiscountLabels.length > MOST_LABELS_WITHOUT_SEARCH;
  /**
   * Read once when the dialog opens, so a later change of user does not alter it.
   */
  protected readonly mayEnter = !!inject(StateProvider).currentStoreUser?.Role?.canManuallyEnterSurchargeDiscount;

  protected readonly searchText = signal('');
  protected readonly amount = signal<number | null>(this.#present.amount);
  protected readonly percentage = signal<number | null>(this.#present.percentage);
  /**
   * An amount other than zero decides the type; with none, the dialog starts on the percentage.
   */
  protected readonly surchargeDiscountType = signal(this.#present.amount ? 'Amount' : 'Percentage');

  /**
   * A text is the reason why the label's rule refuses it, and null means that there is none. The
   * context is fetched at each call, so the answer follows the register's present state.
   */
  protected ruleReason(label: SurchargeDiscountLabel): string | null {
    return DiscountRules.evaluate(label, this.#discounts.ruleContext());
  }

  /** The typed number moves to the field that is shown now. */
  protected surchargeDiscountTypeChanged(type: string): void {
    // With 10 percent and no amount, a switch to "Amount" gives an amount of 10 and a percentage
    // of 0. The fallback uses || because a zero in the field now shown must give way too, while a
    // number already there is kept.
    const [shown, hidden] = type === 'Amount' ? [this.amount, this.percentage] : [this.percentage, this.amount];
    shown.set(shown() || hidden());
    hidden.set(0);
    this.surchargeDiscountType.set(type);
  }

  protected applySurchargeDiscount(): void {
    // An emptied field holds null and counts as zero.
    const entry = { Amount: this.amount() ?? 0, Percentage: this.percentage() ?? 0, SurchargeDiscountLabelId: null };
    // As a hand entry a label's values would lose their id, and a one-time discount would go uncounted.
    this.dialog.close(this.mayEnter ? entry : undefined);
  }

  protected removeSurchargeDiscount(): void {
    // Closes with zeros instead of nothing, so the opener can tell a removal from a dialog that
    // was left. It does not ask for the right to type.
    this.dialog.close({ Amount: 0, Percentage: 0, SurchargeDiscountLabelId: null });
  }
}
