/*
 * Form for one extra field, new or existing. It edits the object that it is given in place, and
 * emits that same object once the name is free and the default value and options agree with the
 * type. A name already taken gives a message and emits nothing, so the form stays open with what
 * was typed.
 */
import { Component, inject, input, output } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { type ExtraField, ExtraFieldType } from '@model/company/extra-field';
import { KIT } from '@shared/kit';

@Component({
  selector: 'extra-field-details',
  imports: [KIT],
  templateUrl: './extra-field-details.html',
  styles: '.options { max-block-size: 250px; padding-block-start: var(--space-2); overflow-y: auto; }',
})
export class ExtraFieldDetails {
  readonly currentExtraField = input.required<ExtraField>();
  readonly onSave = output<ExtraField>();
  readonly onCancel = output();

  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  protected readonly Target = ExtraFieldTarget;
  protected readonly Type = ExtraFieldType;

  protected fieldTypeChanged(): void {
    // A default entered for one type may mean nothing for the next, so it does not survive the
    // change.
    this.currentExtraField().DefaultValue = '';
  }

  protected addOption(): void {
    const { options } = this.currentExtraField();
    // Named by the count before adding: with two options in the list the new one is "Option 3".
    options.push(`Option ${options.length + 1}`);
  }

  protected removeOption(position: number): void {
    this.currentExtraField().options.splice(position, 1);
  }

  protected extraFieldSaved(): void {
    const field = this.currentExtraField();
    if (this.#isNameTaken(field)) {
      const target = field.Target === ExtraFieldTarget.Customer ? 'contact' : 'transaction';
      return void this.#toasts.toastError(
        `Another ${target} field is called "${field.Name}". Please choose another name.`,
      );
    }
    // A select field carries its choices in DefaultValue: the options Red and Blue become
    // ["Red","Blue"] as text. Other types keep their default and lose options left from an earlier
    // choice of Select.
    if (field.Type === ExtraFieldType.Select) field.DefaultValue = JSON.stringify(field.options);
    else field.options = [];
    this.onSave.emit(field);
  }

  /** Values are stored under the name, so two fields would share them. A field that already has its name keeps it. */
  #isNameTaken({ ExtraFieldId, Name, Target }: ExtraField): boolean {
    // Names are compared exactly, and only within one target: a contact field and a transaction
    // field may share a name.
    const namesakes = (this.#state.Company?.ExtraFields ?? []).filter(
      (field) => field.Name === Name && field.Target === Target,
    );
    // If field 7 is renamed to "Colour" while field 9 has that name, the namesakes are [9] and the
    // name is taken. Saving field 9 unchanged finds itself among them and passes.
    return namesakes.length > 0 && !namesakes.some((field) => field.ExtraFieldId === ExtraFieldId);
  }
}
