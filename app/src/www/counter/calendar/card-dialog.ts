/*
 * Gives the dialogs of the calendar cards their common services and permission checks. A subclass
 * closes with its own Result or, when the work was already done through OrderWork, with a
 * Refreshed that tells the caller so.
 */
import { inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { Transaction } from '@model/transaction/transaction';
import type { Refreshed } from './calendar-request';
import { OrderWork } from './order-work';

/** What the dialogs of the cards share. Each edits the objects that it is given, and leaves saving them to its caller. */
export abstract class CardDialog<Result> {
  protected readonly dialog = inject<MatDialogRef<unknown, Result | Refreshed>>(MatDialogRef);
  protected readonly state = inject(StateProvider);
  protected readonly work = inject(OrderWork);
  protected readonly Invoice = TransactionType.Invoice;

  protected mayView({ Id }: Transaction): boolean {
    // A transaction without an Id has not been saved, so there is nothing to view yet.
    return !!Id && !!this.state.currentStoreUser?.Role?.canViewTransactionDetail;
  }

  protected mayUpdate({ Id, IsEditable }: Transaction): boolean {
    // An unsaved transaction may be changed whatever IsEditable says, but nothing may be while the
    // app is busy.
    return !this.state.IsBusy && (!Id || IsEditable);
  }

  protected async markAllDone(transaction: Transaction): Promise<void> {
    if (await this.work.markAllDone(transaction)) this.dialog.close({ refresh: true, transaction });
  }

  protected async markCollected(transaction: Transaction): Promise<void> {
    if ((await this.work.markCollected(transaction)).transaction) this.dialog.close({ refresh: true, transaction });
  }
}
