import { Component, computed, inject, input, model } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { RecipientType } from '@model/templates/recipient-type';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { MultiEmail } from './multi-email';
import { recipientOptions } from './recipient-options';

/** Chooses to whom an e-mail or a text goes. A custom phone number is checked with the form around it. */
@Component({
  selector: 'recipient-picker',
  imports: [KIT, MultiEmail],
  templateUrl: './recipient-picker.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
  host: { class: 'form-grid' },
})
export class RecipientPicker {
  readonly recipientType = model<RecipientType>();
  readonly recipient = model<string>();
  /** The label of the template's type. */
  readonly templateType = input('');
  readonly sendBy = input.required<'email' | 'text'>();

  readonly #state = inject(StateProvider);
  protected readonly options = computed(() =>
    recipientOptions(this.templateType(), this.#state.enableProgressTracking),
  );
  protected readonly isCustom = computed(() => this.recipientType() === RecipientType.Custom);

  protected recipientTypeChanged(type: RecipientType): void {
    if (type !== RecipientType.Custom) this.recipient.set('');
    this.recipientType.set(type);
  }
}
