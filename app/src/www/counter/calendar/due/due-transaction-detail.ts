/*
 * Adds to the shared card dialog a way into the transaction's own dialog, which is opened with the
 * calendar's list of transactions. Opening it does not close this one, whereas the marking steps
 * inherited from CardDialog do once they succeed.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import { InlineDateTimePicker } from '@shared/dates/inline-date-time-picker/inline-date-time-picker';
import { KIT } from '@shared/kit';
import { TransactionDialogs } from '@www/counter/saved-transaction/transaction-dialogs';
import { CardDialog } from '../card-dialog';
import { IconAction } from '../icon-action';

/** Moves a transaction's due date, or finishes the transaction. */
@Component({
  selector: 'due-transaction-detail',
  imports: [IconAction, InlineDateTimePicker, KIT],
  templateUrl: './due-transaction-detail.html',
  host: { class: 'dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DueTransactionDetail extends CardDialog<Transaction> {
  readonly transaction = input.required<Transaction>();
  /** The calendar's, which the transaction's own dialog keeps current. */
  readonly transactions = input<Transaction[]>([]);

  readonly #transactionDialogs = inject(TransactionDialogs);

  protected viewTransaction(transaction: Transaction): void {
    // True for a transaction of another store than the current one, and also while no store is
    // known.
    const customerApp = transaction.StoreId !== this.state.Store?.StoreId;
    void this.#transactionDialogs.open(transaction, { transactions: this.transactions(), customerApp });
  }
}
