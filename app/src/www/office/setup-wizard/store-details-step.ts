/*
 * Edits the store details in a form that the parent owns, so the parent sees each change without
 * an output. The text fields are described by one table. The logo takes a longer way: a picked
 * file is uploaded first, and only the resulting URL is written to the form.
 */
import { Component, inject, input, signal } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import type { StoreDetailsForm } from './setup-forms';

const LOGO_SIDE = 200;

const FIELDS = [
  { name: 'storeName', label: 'Store name', hint: "Store's name on prints & emails", error: 'Store name is required' },
  {
    name: 'phone',
    type: 'tel',
    label: 'Phone',
    hint: "Enter store's phone in local format",
    error: 'Phone is required',
  },
  {
    name: 'email',
    type: 'email',
    label: 'Email',
    hint: "Store's email for customer reply",
    error: 'Email is required',
  },
  { name: 'website', label: 'Website', hint: "Store's website" },
  {
    name: 'addressLine1',
    label: 'Address line 1',
    hint: 'First line of your address on prints & emails',
    error: 'Address is required',
  },
  { name: 'addressLine2', label: 'Address line 2', hint: 'Second line of your address on prints & emails' },
];

@Component({
  selector: 'store-details-step',
  imports: [KIT, ReactiveFormsModule],
  templateUrl: './store-details-step.html',
  styles: `
    .logo-row {
      align-items: start;
    }
    mat-form-field.grow {
      flex-basis: 260px;
    }
    img {
      max-inline-size: 150px;
    }
  `,
})
export class StoreDetailsStep {
  readonly form = input.required<StoreDetailsForm>();

  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  protected readonly FIELDS = FIELDS;
  protected readonly uploadingLogo = signal(false);

  protected async uploadLogo(picker: HTMLInputElement): Promise<void> {
    const file = picker.files?.item(0);
    if (!file) return;
    // Browsers fire no change event when the same file is picked twice in a row, so the input is
    // emptied to allow another try. The file must be taken out before this, as the list is cleared
    // too.
    picker.value = '';
    this.uploadingLogo.set(true);
    const upload = this.#utilities.uploadImage(this.#factory, file, LOGO_SIDE, true);
    // Neither an upload that fails nor one that ends without a value throws here, so the flag
    // below is reset in both cases.
    const image = await firstValueFrom(upload, { defaultValue: undefined }).catch((error: unknown) =>
      this.#log.handleError(error),
    );
    this.uploadingLogo.set(false);
    // After a failure the form keeps the logo it had.
    if (image) this.form().controls.logo.setValue(image.getUrl());
    else this.#toasts.toastError('The logo could not be uploaded. Please choose a picture and try again.');
  }
}
