import { Component, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatInputModule } from '@angular/material/input';
import type { ProcessLabel } from '@model/store/process-label';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { NeedsClickDirective } from '@shared/directives/needs-click-directive';
import { NumberField } from '@shared/directives/number-field';
import { LabelEditor } from '../label-editor';
import { ProcessLabelSettingsService } from './process-label-settings-service';

@Component({
  selector: 'processLabels-details',
  imports: [BackToolbar, FocusOnInit, FormsModule, MatCheckbox, MatInputModule, NeedsClickDirective, NumberField],
  templateUrl: './process-labels-details.html',
})
export class ProcessLabelsDetails extends LabelEditor<ProcessLabel> {
  readonly currentProcessLabel = input<ProcessLabel>();

  constructor() {
    super();
    this.handFormTo(inject(ProcessLabelSettingsService));
  }

  protected processLabelSaved(label: ProcessLabel): void {
    this.submit(label);
  }
}
