/*
 * Supplies the shared record list with the store's process labels: where they come from, how a row
 * looks and what is said when one cannot be deleted. Selection, editing and deletion themselves
 * are inherited.
 */
import { Injectable } from '@angular/core';
import type { ProcessLabel } from '@model/store/process-label';
import { RecordList } from '@shared/records/record-list';

const IN_USE =
  'This process has been used to mark a transaction done and cannot be deleted. To hide the process, remove from "Register"';

@Injectable({ providedIn: 'root' })
export class ProcessLabelSettingsService extends RecordList<ProcessLabel> {
  readonly selectedProcessLabel = this.selected;
  readonly editingProcessLabel = this.editing;

  deleteProcessLabel(label: ProcessLabel): Promise<boolean> {
    // A refusal and a failure show the same message.
    return this.delete(label, { refused: IN_USE, failed: IN_USE });
  }

  protected records(): ProcessLabel[] {
    return this.state.Store?.ProcessLabels ?? [];
  }

  protected rowOf({ Name, Percentage }: ProcessLabel) {
    // A label without a percentage is shown with 0%.
    return { icon: 'label', title: Name, subTitle: `${Percentage || 0}%` };
  }

  protected override offeredAs() {
    return 'process' as const;
  }
}
