/*
 * Gathers the actions that the calendar's dialogs can take on a transaction and hands them to the
 * services that carry them out. Refusals are checked before a dialog is asked or closed, and a
 * dismissed question ends the action without saving.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { Transaction } from '@model/transaction/transaction';
import { Refusals } from '@www/counter/saved-transaction/actions/refusals';
import { Settling } from '@www/counter/saved-transaction/actions/settling';
import type { ProcessDialogResult } from '@www/counter/saved-transaction/actions/work-recorder';
import { TransactionDialogs } from '@www/counter/saved-transaction/transaction-dialogs';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { WorkDialogs } from '@www/counter/saved-transaction/work-dialogs/work-dialogs';
import { firstValueFrom } from 'rxjs';

/** What the dialogs of the cards and the stops do to their transaction. It is updated in place with what was saved. */
@Injectable({ providedIn: 'root' })
export class OrderWork {
  readonly #dialogs = inject(DialogProvider);
  readonly #refusals = inject(Refusals);
  readonly #settling = inject(Settling);
  readonly #transactionDialogs = inject(TransactionDialogs);
  readonly #transactions = inject(TransactionsListService);
  readonly #workDialogs = inject(WorkDialogs);

  viewTransaction(transaction: Transaction): void {
    void this.#transactionDialogs.view(transaction, { customerApp: true });
  }

  convertToInvoice(transaction: Transaction): void {
    // Checked before the dialogs are closed, so a refusal leaves the user where they were.
    if (this.#refusals.isClosedToUser(transaction)) return;
    this.#dialogs.closeAll();
    this.#transactions.edit(transaction, 'Convert');
  }

  askProcess(): Promise<ProcessDialogResult | undefined> {
    // A dialog that closes without an answer would otherwise make firstValueFrom reject with an
    // EmptyError.
    return firstValueFrom(this.#workDialogs.askProcess(), { defaultValue: undefined });
  }

  /** Whether the work was saved. */
  async markAllDone(transaction: Transaction): Promise<boolean> {
    // Without the permission the question is not asked and step is false; after a dismissal it is
    // undefined. Both count as not saved.
    const step = !this.#refusals.lacks('canMarkAllDone') && (await this.askProcess());
    if (!step) return false;
    // Completion without a value becomes null and so false, while an error still rejects to the
    // caller.
    return !!(await firstValueFrom(this.#transactions.processTransaction(transaction, step), { defaultValue: null }));
  }

  markCollected(transaction: Transaction) {
    return this.#settling.settle(transaction, { mode: 'collect' });
  }
}
