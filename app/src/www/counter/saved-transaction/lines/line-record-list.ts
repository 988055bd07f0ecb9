import { Directive, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { filter, type Observable } from 'rxjs';
import { RecordTime } from './record-time';

export const RECORD_LIST_PARTS = [KIT, RecordTime, UserIdToDisplayNamePipe];

/** A dialog that lists what happened to a line. It reports a correction and leaves the line alone: its host may refuse. */
@Directive()
export abstract class LineRecordList {
  readonly transactionDetail = input.required<TransactionDetail>();

  protected readonly state = inject(StateProvider);
  protected readonly dialog = inject(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);

  protected confirmDeletion(title: string, question: string): Observable<true> {
    return this.#dialogs.showYesNo(title, question, 'Yes, delete', 'Cancel').pipe(filter((isSure) => isSure === true));
  }
}
