import { Component, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatIcon } from '@angular/material/icon';
import { MatInputModule } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { type ExtraField, ExtraFieldType } from '@model/company/extra-field';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { NeedsClickDirective } from '@shared/directives/needs-click-directive';

@Component({
  selector: 'extra-field-details',
  imports: [
    BackToolbar,
    FocusOnInit,
    FormsModule,
    MatButton,
    MatCheckbox,
    MatIcon,
    MatIconButton,
    MatInputModule,
    MatSelectModule,
    NeedsClickDirective,
  ],
  templateUrl: './extra-field-details.html',
  styles: '.options { max-block-size: 250px; padding-block-start: var(--space-2); overflow-y: auto; }',
})
export class ExtraFieldDetails {
  readonly currentExtraField = input.required<ExtraField>();
  readonly onSave = output<ExtraField>();
  readonly onCancel = output();

  protected readonly Target = ExtraFieldTarget;
  protected readonly Type = ExtraFieldType;

  protected fieldTypeChanged(): void {
    this.currentExtraField().DefaultValue = '';
  }

  protected addOption(): void {
    const { options } = this.currentExtraField();
    options.push(`Option ${options.length + 1}`);
  }

  protected removeOption(position: number): void {
    this.currentExtraField().options.splice(position, 1);
  }

  protected extraFieldSaved(): void {
    const field = this.currentExtraField();
    if (field.Type === ExtraFieldType.Select) field.DefaultValue = JSON.stringify(field.options);
    else field.options = [];
    this.onSave.emit(field);
  }
}
