/*
 * Edits one process label, both inside the settings page and in the dialog for a new one, and
 * passes the saved label to the inherited submit.
 */
import { Component, inject, input } from '@angular/core';
import type { ProcessLabel } from '@model/store/process-label';
import { KIT } from '@shared/kit';
import { LabelEditor } from '../label-editor';
import { ProcessLabelSettingsService } from './process-label-settings-service';

@Component({
  selector: 'processLabels-details',
  imports: [KIT],
  templateUrl: './process-labels-details.html',
})
export class ProcessLabelsDetails extends LabelEditor<ProcessLabel> {
  /**
   * Optional, so the editor can exist before a label is set.
   */
  readonly currentProcessLabel = input<ProcessLabel>();

  constructor() {
    super();
    // Inject works only during construction, so the service is fetched here.
    this.handFormTo(inject(ProcessLabelSettingsService));
  }

  protected processLabelSaved(label: ProcessLabel): void {
    this.submit(label);
  }
}
