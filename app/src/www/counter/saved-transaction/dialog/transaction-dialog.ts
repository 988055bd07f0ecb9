/*
 * Shows one saved transaction in a Material dialog and gives the template the services that act on
 * it. Permission to view is checked while the component is being created, and a role without it
 * gets the dialog closed again. The work itself lies in the injected services, for bookings,
 * saving and further dialogs; the class adds just the copying of the id. Members the template
 * needs are protected, the rest are private.
 */
import { Clipboard } from '@angular/cdk/clipboard';
import { Component, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { SavedTransactions } from '../actions/saved-transactions';
import { TransactionLines } from '../lines/transaction-lines';
import { PerformActions } from '../menu/perform-actions';
import { TransactionMenu } from '../menu/transaction-menu';
import { TransactionDialogs } from '../transaction-dialogs';
import { closeUnlessAllowed } from '../work-dialogs/close-unless-allowed';
import { WorkDialogs } from '../work-dialogs/work-dialogs';
import { LineBookings } from './line-bookings';
import { TransactionHead } from './transaction-head';
import { TransactionTotals } from './transaction-totals';

/** One saved transaction with everything that can be done to it. */
@Component({
  selector: 'transaction',
  imports: [
    KIT,
    PerformActions,
    TransactionHead,
    TransactionLines,
    TransactionMenu,
    TransactionTotals,
    UserIdToDisplayNamePipe,
  ],
  templateUrl: './transaction-dialog.html',
  styles: `
    .quick-actions {
      flex: none;
      padding: var(--space-2);
      border-block-end: var(--app-border);
    }
    .dialog-body {
      padding: var(--space-4);
    }
  `,
})
export class TransactionDialog {
  /** Updated in place. */
  readonly transaction = input.required<Transaction>();
  /** The caller's list, which is kept in step. */
  readonly transactions = input<Transaction[]>();
  /**
   * True when a customer is looking, who must not see staff data or menus.
   */
  readonly customerApp = input(false);

  /**
   * For a role without this right the opener gets null and the user a toast about the permission.
   */
  protected readonly isAllowed = closeUnlessAllowed('canViewTransactionDetail');
  /**
   * Typed so that the dialog can close with a transaction as its result.
   */
  protected readonly dialog = inject<MatDialogRef<unknown, Transaction>>(MatDialogRef);
  protected readonly saved = inject(SavedTransactions);
  protected readonly bookings = inject(LineBookings);
  protected readonly workDialogs = inject(WorkDialogs);
  protected readonly transactionDialogs = inject(TransactionDialogs);
  readonly #clipboard = inject(Clipboard);
  readonly #toasts = inject(ToastProvider);

  /**
   * Copies the TransactionId, not the number that is shown to people. The copy can fail, for
   * instance when the browser refuses it, so the toast appears only when the clipboard reports
   * success.
   */
  protected copyUniqueId(): void {
    if (this.#clipboard.copy(this.transaction().TransactionId)) {
      this.#toasts.toast('Transaction unique ID copied to clipboard');
    }
  }
}
