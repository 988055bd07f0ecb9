/*
 * Shows a saved transaction in one of two full-screen dialogs, one to work with and one to view.
 * Both methods wait for the dialog's code, open it, and then hand over the transaction through
 * inputs.
 */
import { inject, Injectable, type Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';

/**
 * A static import of either dialog would pull its code into whatever uses this service.
 */
const loadDialog = loadOnce(() => import('./dialog/transaction-dialog'));
const loadView = loadOnce(() => import('./dialog/transaction-view'));

/** Opens a saved transaction, from any area. The dialogs load when first used. */
@Injectable({ providedIn: 'root' })
export class TransactionDialogs {
  readonly #dialogs = inject(DialogProvider);

  /** Resolves when the dialog has closed: with the transaction if an extra field was set. */
  async open(
    transaction: Transaction,
    { transactions = [transaction], customerApp = false } = {},
  ): Promise<Transaction | null | undefined> {
    const code = await loadDialog();
    // Without the code nothing opens, and the answer is undefined.
    if (!code) return undefined;
    const dialog = this.#dialogs.openFullScreenNarrow<unknown, Transaction | null>(code.TransactionDialog);
    // `setInput` also marks the component for checking and works for signal inputs, which cannot
    // be assigned from outside.
    dialog.componentRef?.setInput('transaction', transaction);
    dialog.componentRef?.setInput('transactions', transactions);
    dialog.componentRef?.setInput('customerApp', customerApp);
    return firstValueFrom(dialog.afterClosed());
  }

  /**
   * Resolves once the inputs are set, not when the view closes, so a caller cannot wait for the
   * user here.
   */
  async view(
    transaction: Transaction,
    { customerApp = false, injector }: { customerApp?: boolean; injector?: Injector } = {},
  ): Promise<void> {
    const code = await loadView();
    if (!code) return;
    const { componentRef } = this.#dialogs.openFullScreenNarrow(code.TransactionView, { injector });
    componentRef?.setInput('transaction', transaction);
    componentRef?.setInput('customerApp', customerApp);
  }
}
