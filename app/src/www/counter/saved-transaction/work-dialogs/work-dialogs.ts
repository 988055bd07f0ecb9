/*
 * Opens the dialogs for process, collection and statuses, and turns the closing values of the
 * first two into streams for the caller. Each question completes without a value when its dialog
 * closes with nothing, so callers need no check for null.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { Transaction } from '@model/transaction/transaction';
import { filter, map, type Observable } from 'rxjs';
import type { ProcessDialogResult } from '../actions/work-recorder';
import { NO_NOTES, TransactionCollection } from './transaction-collection';
import { TransactionProcess } from './transaction-process';
import { TransactionStatuses } from './transaction-statuses';

/** Opens the small dialogs of the work on a transaction. The questions emit nothing when cancelled or refused. */
@Injectable({ providedIn: 'root' })
export class WorkDialogs {
  readonly #dialogs = inject(DialogProvider);

  askProcess(): Observable<ProcessDialogResult> {
    const dialog = this.#dialogs.openNarrowVarHeight<TransactionProcess, ProcessDialogResult | null>(
      TransactionProcess,
    );
    // A result is an object and passes even with a percentage of 0; null and undefined are
    // dropped.
    return dialog.afterClosed().pipe(filter(Boolean));
  }

  /** Emits the empty text when no notes were typed. */
  askCollectionNotes(): Observable<string> {
    const dialog = this.#dialogs.openNarrowVarHeight<TransactionCollection, string | null>(TransactionCollection);
    // Filtering must come before the mapping: 'N/A' passes and then becomes '', which the filter
    // would otherwise drop as a cancellation.
    return dialog.afterClosed().pipe(
      filter(Boolean),
      map((notes) => (notes === NO_NOTES ? '' : notes)),
    );
  }

  showStatuses(transaction: Transaction): void {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight(TransactionStatuses);
    // The dialog has opened by now, and its required input is set from outside through the
    // component reference.
    dialog.componentRef?.setInput('currentTransaction', transaction);
  }
}
