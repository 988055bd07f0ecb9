import { Component, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { CountryCodePicker } from '@shared/country-code-picker/country-code-picker';
import { NewPassword } from '@shared/directives/new-password';
import { KIT } from '@shared/kit';
import { SETUP_FAILED } from '../../sign-up/company-setup/company-setup-data';
import { ResellerAppService } from '../reseller-app-service';

/** Creates a client with its owner's log-in, and then closes with true. */
@Component({
  selector: 'add-new-company',
  imports: [CountryCodePicker, KIT, NewPassword],
  templateUrl: './add-new-company.html',
  styles: 'country-code-picker { inline-size: 100%; }',
  host: { class: 'dialog' },
})
export class AddNewCompany {
  readonly #busy = inject(Busy);
  readonly #resellerAppService = inject(ResellerAppService);
  readonly #toasts = inject(ToastProvider);
  protected readonly dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);
  protected readonly state = inject(StateProvider);

  protected readonly PASSWORD_RULE_TEXT = PASSWORD_RULE_TEXT;
  protected readonly company = {
    email: '',
    password: '',
    companyName: '',
    storeName: '',
    fullName: '',
    countryCode: '',
    phoneNumber: '',
  };

  protected async createCompany(): Promise<void> {
    if (this.state.IsBusy) return;
    const value = await this.#busy.during(this.#resellerAppService.createCompany({ ...this.company }));
    if (typeof value === 'string') return void this.#toasts.toast(value);
    if (!value || value.error) return void this.#toasts.toastError(value?.error ?? SETUP_FAILED);
    if (!value.result) return;
    this.#toasts.toast('Company created successfully.');
    this.dialog.close(true);
  }
}
