import { Component, computed, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import { compareStatuses } from '@model/transaction/statuses/status-order';
import type { Transaction } from '@model/transaction/transaction';
import { type TransactionStatus, TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { KIT } from '@shared/kit';
import { StatusPipe } from '@shared/pipes/lookup-pipes';
import { SavedTransactions } from '../actions/saved-transactions';

/** What has given the money back is a transaction of its own. */
const STAYS: Partial<Record<Status, string>> = { [Status.RETURNED]: 'return', [Status.VOIDED]: 'void' };

/** A transaction's history, oldest first. */
@Component({
  selector: 'transaction-statuses',
  imports: [KIT, StatusPipe, UserIdToDisplayNamePipe],
  templateUrl: './transaction-statuses.html',
  styles: '.dialog-body { min-inline-size: 300px; max-block-size: 70dvh; }',
})
export class TransactionStatuses {
  readonly currentTransaction = input.required<Transaction>();

  readonly #dialogs = inject(DialogProvider);
  readonly #saved = inject(SavedTransactions);
  protected readonly state = inject(StateProvider);
  protected readonly dialog = inject(MatDialogRef);
  protected readonly statuses = computed(() => {
    this.#saved.changes();
    return this.currentTransaction().TransactionStatuses.toSorted(compareStatuses);
  });

  /** There is no reload first: a copy that is out of date meets the version conflict, and keeps its row. */
  protected async delete(status: TransactionStatus): Promise<void> {
    if (!(await this.#mayDelete(status))) return;
    const shown = this.currentTransaction();
    const TransactionStatuses = shown.TransactionStatuses.filter((row) => row !== status);
    const working = await this.#saved.open({ ...shown, TransactionStatuses });
    // What had come back is there again, and may still have to be done or handed over.
    if (status.Status === Status.RETURNED) working.normaliseStatuses();
    await this.#saved.saveCopy(shown, working);
    if (!shown.TransactionStatuses.length) this.dialog.close();
  }

  async #mayDelete({ Status: code }: TransactionStatus): Promise<boolean> {
    const reversal = code && STAYS[code];
    if (!reversal) return true;
    return this.#dialogs.confirm({
      title: `Is the ${reversal} itself deleted?`,
      text: `This deletes the status alone. As long as the ${reversal} is in the books, the same money could be given back again.`,
      yes: 'Delete status',
    });
  }
}
