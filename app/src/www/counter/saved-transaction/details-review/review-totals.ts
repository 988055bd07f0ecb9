import { ChangeDetectionStrategy, Component, input, signal } from '@angular/core';
import { sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { KIT } from '@shared/kit';
import { isHandedOver } from '@www/payments/gate/payment-verdict';

@Component({
  selector: 'review-totals',
  imports: [KIT],
  templateUrl: './review-totals.html',
  styleUrl: './review-totals.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'card', role: 'region', 'aria-label': 'Totals' },
})
export class ReviewTotals {
  readonly sale = input.required<Transaction>();
  readonly totalDueText = input.required<string>();
  /** The tax rows wait behind an arrow. */
  readonly foldsTaxes = input(false);

  protected readonly showPayments = signal(false);
  protected readonly showTaxes = signal(false);

  /** What the cashier has to know most: what to hand over, or else what is due. */
  protected get outcome(): { label: string; amount: number } {
    const { amountOwing, totalChangeDue } = this.sale();
    if (totalChangeDue) return { label: 'Change', amount: totalChangeDue };
    if (!amountOwing && this.#toGiveBack > 0) return { label: 'Give back', amount: this.#toGiveBack };
    return { label: this.totalDueText(), amount: amountOwing };
  }

  /**
   * After a return, or an edit that has lowered a sale. What went to a linked card or a balance is there already: as
   * cash, it would be given back twice.
   */
  get #toGiveBack(): number {
    const { Payments, TransactionStatuses } = this.sale();
    const edits = TransactionStatuses.filter(({ Status }) => Status === TransactionStatusCode.EDITED);
    const byHand = Payments.filter(
      ({ PaymentMethod: method, PaymentDateTime: paidAt }) =>
        method && isHandedOver(method) && !edits.some(({ StatusDateTime }) => paidAt.isBefore(StatusDateTime)),
    );
    return -sumOf(byHand, ({ Amount }) => Amount);
  }
}
