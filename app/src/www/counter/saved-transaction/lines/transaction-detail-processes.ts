/*
 * Lists the processes of one line and reports a new date or a confirmed deletion to whoever opened
 * the dialog. Both paths emit first and close afterwards, and neither alters the line. The
 * question before a deletion and the access to the dialog come from the base class.
 */
import { PercentPipe } from '@angular/common';
import { Component, inject, output } from '@angular/core';
import type { Dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Process } from '@model/transaction/process';
import { ProcessLabelIdLookupPipe } from '../pipes/process-label-id-lookup-pipe';
import { LineRecordList, RECORD_LIST_PARTS } from './line-record-list';
import { attributesText } from './line-texts';
import { ProcessedBar } from './processed-bar';

/** Who processed which unit of a line, how far and when. */
@Component({
  selector: 'transaction-detail-processes',
  imports: [PercentPipe, ProcessedBar, ProcessLabelIdLookupPipe, RECORD_LIST_PARTS],
  templateUrl: './transaction-detail-processes.html',
  styles: '.list-row-text { gap: var(--space-1); padding-block: var(--space-1); }',
})
export class TransactionDetailProcesses extends LineRecordList {
  readonly onDeleteProcess = output<Process>();
  readonly onEditProcess = output<Process>();

  protected readonly attributesText = attributesText;
  readonly #factory = inject(ModelFactory);

  protected redate(process: Process, time: Dayjs): void {
    // A copy carries the new time, so the process in the list stays unchanged until the correction
    // is saved. Emitting has to come before closing, because an output cannot emit once its
    // component is destroyed.
    this.onEditProcess.emit(filled(this.#factory.createProcess(), { ...process, DateTimeProcessed: time }));
    this.dialog.close();
  }

  protected delete(process: Process): void {
    // The callback runs only on a clear yes; after any other answer the list stays open and
    // nothing is emitted.
    this.confirmDeletion('Delete process', 'Are you sure you want to delete this process?').subscribe(() => {
      this.onDeleteProcess.emit(process);
      // The deleted process is also the result of the dialog, for code that waits for it to close.
      this.dialog.close(process);
    });
  }
}
