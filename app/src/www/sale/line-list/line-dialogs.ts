import { Injectable } from '@angular/core';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** The dialogs that edit a copy of a line. */
@Injectable({ providedIn: 'root' })
export class LineDialogs {
  pickQuantity(_copy: TransactionDetail): Promise<number | undefined> {
    // TODO: open the quantity picker.
    return Promise.resolve(undefined);
  }

  edit(_copy: TransactionDetail): Promise<TransactionDetail | undefined> {
    // TODO: open the line edit dialog.
    return Promise.resolve(undefined);
  }
}
