/*
 * Changes the percentage of one line, or copies that line's discount to others. Typing, applying a
 * label and removing all write to the line first and then go through #show, which updates the
 * field and tells the parent. The two copying methods share #copyTo, which writes to the lines of
 * the current sale at once, without waiting for the edited line to be applied.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, model, output, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { priceAtPercentage } from '@model/transaction/line-amounts';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { applyToLine } from '../discounts/apply-label';
import { LabelList } from '../discounts/label-list';
import { RegisterDiscounts } from '../discounts/register-discounts';
import { SurchargeDiscountSearchPipe } from '../discounts/surcharge-discount-search-pipe';

/** The surcharge or discount of the line being edited: typed, or taken from the register's labels. */
@Component({
  selector: 'line-discount',
  imports: [KIT, LabelList, SurchargeDiscountSearchPipe],
  templateUrl: './line-discount.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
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
  /**
   * Labels with a fixed amount are left out, as this field deals in percentages. The list is taken
   * once, when the component is created.
   */
  protected readonly percentageLabels = this.#discounts.labels().filter(({ Amount }) => !Amount);
  protected readonly showSearch = this.#discounts.needSearch();
  protected readonly canType = computed(
    () => this.line().isEditable && !!this.#state.currentStoreUser?.Role?.canManuallyEnterSurchargeDiscount,
  );

  protected updateSurchargeDiscount(typed: number | null): void {
    const line = this.line();
    // An emptied field stores 0 on the line but goes on showing nothing, since #show gets the
    // null.
    line.SurchargeDiscountPercentage = typed ?? 0;
    if (typed) line.SurchargeDiscountLabelId = null;
    this.#show(typed);
  }

  protected applySurchargeDiscount(label: SurchargeDiscountLabel): void {
    applyToLine(this.line(), label);
    // Read back from the line, because applyToLine decides what percentage results.
    this.#show(this.line().SurchargeDiscountPercentage);
  }

  protected removeSurchargeDiscount(): void {
    applyToLine(this.line(), { Amount: 0, Percentage: 0, SurchargeDiscountLabelId: null });
    this.#show(0);
  }

  protected applyToCurrentSubItems(): void {
    const { GroupId } = this.line();
    // Group 0 means no group. Without that test, an ungrouped line would pass its discount to all
    // other ungrouped lines.
    this.#copyTo((line) => GroupId !== 0 && line.GroupId === GroupId);
  }

  protected applyToAll(): void {
    this.#copyTo(() => true);
  }

  #copyTo(isWanted: (line: TransactionDetail) => boolean): void {
    const { currentTransaction: sale, Store } = this.#state;
    const line = this.line();
    const { SurchargeDiscountLabelId = null } = line;
    const label = Store?.SurchargeDiscountLabels.find(
      (each) => each.SurchargeDiscountLabelId === SurchargeDiscountLabelId,
    );
    // The line's own percentage is worked out from its price, which was rounded to cents.
    const isAsLabelled = label && line.Price === priceAtPercentage(line, label.Percentage);
    // A label of 10% off 0.99 gives 0.89, from which 10.1% would be worked out; copied to a line
    // of 100.00, that would be wrong by 10 cents. So the label's figure is used as long as the
    // price still matches it, and otherwise what the field shows, with 0 for an empty field.
    const Percentage = (isAsLabelled ? label.Percentage : this.percentage()) ?? 0;
    // All are judged first: each discounted line lowers the total that a rule may ask for.
    const lines = sale?.TransactionDetails.filter(
      (other) => isWanted(other) && other.isEditable && !(label && this.#discounts.ruleReason(label, other)),
    );
    lines?.forEach((other) => applyToLine(other, { Amount: 0, Percentage, SurchargeDiscountLabelId }));
    // The totals are worked out once, after all lines have changed.
    sale?.refreshCalculations();
  }

  #show(percentage: number | null): void {
    this.percentage.set(percentage);
    this.priceChanged.emit();
  }
}
