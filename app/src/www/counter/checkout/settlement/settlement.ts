import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { roundToCents } from '@model/transaction/line-amounts';
import { Refusals } from '@www/counter/saved-transaction/actions/refusals';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { defer, firstValueFrom, type Observable } from 'rxjs';
import { EMPTY_RESULT, type SettlementData, type SettlementRequest, type SettlementResult } from './settlement-request';
import { hasCollection, LONG_TOAST_MS, negativeBalanceText } from './settlement-rules';

/** Pays or collects a saved transaction in one dialog, without opening it in the sale screen. */
@Injectable({ providedIn: 'root' })
export class Settlement {
  readonly #dialogs = inject(DialogProvider);
  readonly #refusals = inject(Refusals);
  readonly #toasts = inject(ToastProvider);
  readonly #transactions = inject(TransactionsListService);
  /** A double tap must not lay a second dialog, with the same amount due, under the first. */
  #isOpen = false;

  /** Starts when subscribed to, and emits exactly one result. */
  open(request: SettlementRequest): Observable<SettlementResult> {
    return defer(async () => {
      if (this.#isOpen) return EMPTY_RESULT;
      this.#isOpen = true;
      return this.#settle(request).finally(() => (this.#isOpen = false));
    });
  }

  async #settle(request: SettlementRequest): Promise<SettlementResult> {
    if (request.mode === 'collect' && this.#mayNotCollect(request)) return EMPTY_RESULT;
    const stillFits = this.#dialogs.noteOccasion();
    const reload = this.#transactions.getByTransactionId(request.transactionId, request.mode === 'pay');
    const transaction = await firstValueFrom(reload);
    if (!transaction || !stillFits()) return EMPTY_RESULT;
    // What is on screen is older: the customer may have paid online, or another till has handed it over.
    if (this.#hasNothingToSettle({ ...request, transaction })) return { ...EMPTY_RESULT, transaction };

    transaction.isExisting = true;
    const result = await this.#showDialog({ ...request, transaction });
    if (result.openedPayPage) this.#transactions.edit(result.transaction ?? transaction, 'Pay');
    return result;
  }

  #mayNotCollect({ unitsToCollect }: SettlementRequest): boolean {
    return (!unitsToCollect && this.#refusals.lacks('canMarkAllCollected')) || this.#refusals.lacks('canMarkCollected');
  }

  /** Tells the cashier when so. */
  #hasNothingToSettle(data: SettlementData): boolean {
    const { mode, transaction } = data;
    const due = roundToCents(transaction.TotalDue);
    if (transaction.isWithdrawn) this.#refusals.takenBack(transaction);
    else if (due > 0 || hasCollection(data)) return false;
    else if (mode === 'collect')
      this.#toasts.toast(`${transaction.TransactionIds} has already been marked as collected.`);
    else if (due < 0) this.#toasts.toast(negativeBalanceText(transaction), '', LONG_TOAST_MS);
    else this.#toasts.toast(`Nothing is owing on ${transaction.TransactionIds}.`);
    return true;
  }

  async #showDialog(data: SettlementData): Promise<SettlementResult> {
    const { SettleTransactionComponent } = await import('./settle-transaction');
    // Only its own buttons close it: it may hold the only record of a charge.
    const options = { data, width: '560px', disableClose: true, closeOnNavigation: false };
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<unknown, SettlementResult>(
      SettleTransactionComponent,
      options,
    );
    return (await firstValueFrom(dialog.afterClosed())) ?? EMPTY_RESULT;
  }
}
