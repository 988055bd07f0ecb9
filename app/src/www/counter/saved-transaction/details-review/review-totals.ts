import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { KIT } from '@shared/kit';
import { isHandedOver } from '@www/payments/gate/payment-verdict';

/** What was given back before the sale came into the cart again is over. */
const BEGIN_ANEW: (Status | undefined)[] = [Status.EDITED, Status.CONVERTED];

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
  readonly #state = inject(StateProvider);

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
   * After a return, or an edit that has lowered the sale in hand. What went to a linked card or a balance is there
   * already: as cash, it would be given back twice.
   */
  get #toGiveBack(): number {
    const { Payments, TransactionId, TransactionStatuses } = this.sale();
    if (this.#state.currentTransaction?.TransactionId !== TransactionId) return 0;
    const rounds = TransactionStatuses.filter((row) => BEGIN_ANEW.includes(row.Status));
    const byHand = Payments.filter(
      ({ PaymentMethod: method, PaymentDateTime: paidAt }) =>
        method && isHandedOver(method) && !rounds.some(({ StatusDateTime }) => paidAt.isBefore(StatusDateTime)),
    );
    return -sumOf(byHand, ({ Amount }) => Amount);
  }
}
