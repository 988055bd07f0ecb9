/*
 * Changes the percentage and label of one sale line in place, and can copy them to other lines of
 * the sale. Typing, choosing a label and removing all write to the line first and then go through
 * #show, which updates the field and tells the parent. Copying goes through #copyTo instead, which
 * checks each target line and has the sale recalculated once at the end.
 */
import { DecimalPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, model, output, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDivider } from '@angular/material/divider';
import { MatIcon } from '@angular/material/icon';
import { MatInputModule } from '@angular/material/input';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { StateProvider } from '@core/state/state-provider';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { applyToLine } from '../discounts/apply-label';
import { RegisterDiscounts } from '../discounts/register-discounts';
import { SurchargeDiscountSearchPipe } from '../discounts/surcharge-discount-search-pipe';

const MOST_LABELS_WITHOUT_SEARCH = 7;

/** The surcharge or discount of the line being edited: typed, or taken from the register's labels. */
@Component({
  selector: 'line-discount',
  imports: [
    DecimalPipe,
    FormsModule,
    MatButton,
    MatDivider,
    MatIcon,
    MatInputModule,
    MatMenuModule,
    MatTooltip,
    SurchargeDiscountSearchPipe,
  ],
  templateUrl: './line-discount.html',
  styleUrl: './line-discount.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'stack' },
})
export class LineDiscount {
  readonly line = input.required<TransactionDetail>();
  /** What the field shows. */
  readonly percentage = model.required<number | null>();
  readonly priceChanged = output();

  readonly #discounts = inject(RegisterDiscounts);
  readonly #state = inject(StateProvider);

  protected readonly searchText = signal('');
  protected readonly surchargeDiscountLabels = this.#discounts.labels();
  /**
   * Labels with a fixed amount are left out, which leaves those that work by percentage.
   */
  protected readonly percentageLabels = this.surchargeDiscountLabels.filter(({ Amount }) => !Amount);
  protected readonly showSearch = this.surchargeDiscountLabels.length > MOST_LABELS_WITHOUT_SEARCH;
  protected readonly canType = computed(
    () => this.line().isEditable && !!this.#state.currentStoreUser?.Role?.canManuallyEnterSurchargeDiscount,
  );

  /**
   * Adds the line to the register's context, so a rule can look at it. The default is the line
   * being edited; #copyTo passes each target line instead.
   */
  protected ruleReason(label: SurchargeDiscountLabel, transactionDetail = this.line()): string | null {
    return DiscountRules.evaluate(label, { ...this.#discounts.ruleContext(), transactionDetail });
  }

  /**
   * An emptied field stores 0 in the line but stays empty on screen, because #show gets the null
   * itself. A typed 5 also drops the label's id, since the value no longer comes from that label.
   */
  protected updateSurchargeDiscount(typed: number | null): void {
    const line = this.line();
    line.SurchargeDiscountPercentage = typed ?? 0;
    if (typed) line.SurchargeDiscountLabelId = null;
    this.#show(typed);
  }

  protected applySurchargeDiscount(label: SurchargeDiscountLabel): void {
    // The rule is asked again at the moment of choice, and a refused label leaves the line as it
    // was.
    if (this.ruleReason(label)) return;
    applyToLine(this.line(), label);
    // Shows what the line holds after applyToLine, not what the label says.
    this.#show(this.line().SurchargeDiscountPercentage);
  }

  protected removeSurchargeDiscount(): void {
    applyToLine(this.line(), { Amount: 0, Percentage: 0, SurchargeDiscountLabelId: null });
    this.#show(0);
  }

  protected applyToCurrentSubItems(): void {
    const { GroupId } = this.line();
    // A GroupId of 0 must match nothing, or every line that also has 0 would be taken for a
    // sub-item. With 3, the lines of group 3 are taken, including the edited one.
    this.#copyTo((line) => GroupId !== 0 && line.GroupId === GroupId);
  }

  protected applyToAll(): void {
    // Wants every line, yet #copyTo still passes over those that are not editable or that the
    // label's rule refuses.
    this.#copyTo(() => true);
  }

  /**
   * Copies the percentage and the label id with an amount of 0. Without a current sale nothing
   * happens.
   */
  #copyTo(isWanted: (line: TransactionDetail) => boolean): void {
    const { currentTransaction: sale, Store } = this.#state;
    const { SurchargeDiscountLabelId = null, SurchargeDiscountPercentage: Percentage } = this.line();
    // When no label is found, as after a typed percentage, no rule is asked and being editable is
    // enough.
    const label = Store?.SurchargeDiscountLabels.find(
      (each) => each.SurchargeDiscountLabelId === SurchargeDiscountLabelId,
    );
    // All are judged first: each discounted line lowers the total that a rule may ask for.
    const lines = sale?.TransactionDetails.filter(
      (line) => isWanted(line) && line.isEditable && !(label && this.ruleReason(label, line)),
    );
    lines?.forEach((line) => applyToLine(line, { Amount: 0, Percentage, SurchargeDiscountLabelId }));
    // Runs once, after the last line has changed, so the totals take in all the copies together.
    sale?.refreshCalculations();
  }

  #show(percentage: number | null): void {
    // Set before the event, so a listener already finds the new percentage.
    this.percentage.set(percentage);
    this.priceChanged.emit();
  }
}
