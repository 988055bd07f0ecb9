/*
 * Presents one transaction with its lines and totals, with inputs that switch parts of the display
 * on or off. The host's classes follow from the inputs and the view size, while the helpers for
 * line texts are handed to the template as one object. The single change made here is the removal
 * of a line, which works directly on the transaction passed in and keeps its group intact.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { lineBlocks } from '../lines/line-blocks';
import { isRepriced, memberText, quantityText, variantText } from '../lines/line-texts';
import { ReviewTotals } from './review-totals';

/** One transaction at a glance: its lines, its totals, and what is still due or the change. */
@Component({
  selector: 'transaction-details-review',
  imports: [KIT, ReviewTotals, TransactionTypePipe],
  templateUrl: './transaction-details-review.html',
  styleUrl: './transaction-details-review.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[class.fill]': 'fillHeight() ?? !isPhone', '[class.minimal]': 'minimal()' },
})
export class TransactionDetailsReview {
  readonly currentTransaction = input<Transaction>();
  /** By default the transaction's type and "summary". */
  readonly title = input('');
  readonly totalDueText = input('Total due');
  /**
   * With booleanAttribute the bare attribute counts as true and the text "false" as false, so a
   * parent can write the flag without a binding.
   */
  readonly showEdit = input(false, { transform: booleanAttribute });
  /**
   * Starts as true, unlike the other flags here, so a parent has to pass false to hide prices.
   */
  readonly showPrice = input(true, { transform: booleanAttribute });
  readonly showCustomer = input(false, { transform: booleanAttribute });
  readonly hideTotal = input(false, { transform: booleanAttribute });
  readonly hideItems = input(false, { transform: booleanAttribute });
  readonly minimal = input(false, { transform: booleanAttribute });
  /** The lines scroll within the height given. By default they do so everywhere but on a phone. */
  readonly fillHeight = input<boolean>();
  readonly canChangeTransactionDate = input(false, { transform: booleanAttribute });
  readonly canRemove = input(false, { transform: booleanAttribute });
  readonly editable = input(false, { transform: booleanAttribute });
  readonly onEditTransaction = output();

  protected readonly state = inject(StateProvider);
  /**
   * Templates reach members of the class but not imports, hence this object.
   */
  protected readonly rows = { isRepriced, lineBlocks, memberText, quantityText, variantText };

  protected get isPhone(): boolean {
    return this.state.currentViewSize === ViewSize.XS;
  }

  /**
   * The line goes first, so the search for an heir can't find it again. If the removed line headed
   * its group (IsGrouped false), the next line with the same GroupId becomes the head; otherwise
   * the group would be left with grouped lines alone. Removing a grouped line changes no other.
   */
  protected removeTask(sale: Transaction, line: TransactionDetail): void {
    sale.removeTransactionDetail(line);
    const heir = sale.TransactionDetails.find(({ GroupId }) => GroupId === line.GroupId);
    if (heir && !line.IsGrouped) heir.IsGrouped = false;
  }
}
