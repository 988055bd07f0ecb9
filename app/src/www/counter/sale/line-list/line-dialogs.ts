/*
 * Opens a dialog on a copy of a line and turns its closing into a promise. Callers pass the copy
 * and write the result back themselves.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { firstValueFrom } from 'rxjs';
import { QuantityPicker } from '../line-edit/quantity-picker';
import { TransactionDetailEdit } from '../line-edit/transaction-detail-edit';

/** The dialogs that edit a copy of a line. */
@Injectable({ providedIn: 'root' })
export class LineDialogs {
  readonly #dialogs = inject(DialogProvider);

  pickQuantity(copy: TransactionDetail): Promise<number | null | undefined> {
    const dialog = this.#dialogs.open<QuantityPicker, number | null>(QuantityPicker);
    // The dialog's line is a required input, so it must be set before the first rendering reads
    // it.
    dialog.componentRef?.setInput('transactionDetail', copy);
    dialog.componentRef?.setInput('editable', copy.isEditable);
    // Undefined means dismissed, and null an emptied amount; setQuantity takes neither as a
    // change.
    return firstValueFrom(dialog.afterClosed());
  }

  edit(copy: TransactionDetail): Promise<TransactionDetail | undefined> {
    const dialog = this.#dialogs.openFullScreenNarrow<TransactionDetailEdit, TransactionDetail>(TransactionDetailEdit);
    dialog.componentRef?.setInput('transactionDetail', copy);
    // Resolves with the edited copy, or with undefined when the dialog is left without applying.
    return firstValueFrom(dialog.afterClosed());
  }
}
