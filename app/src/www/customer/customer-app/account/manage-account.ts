import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { joinIdentityErrors } from '@core/access/identity-errors';
import { PASSWORD_PATTERN, PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { Phone } from '@model/contact/phone';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { firstValueFrom } from 'rxjs';
import { ContactFields, splitNameAnew } from './contact-fields';

/** The profile dialog. It edits a copy of the signed-in customer. */
@Component({
  selector: 'manage-account',
  imports: [BackToolbar, ContactFields, FormsModule, MatButton, MatIcon],
  template: `
    <form #form="ngForm" class="dialog" (ngSubmit)="saveContact()">
      <back-toolbar showBackButton="false">Manage your profile</back-toolbar>
      <div class="dialog-body">
        <contact-fields [contact]="currentCustomer" />
        <div>
          <button matButton="outlined" type="button" [disabled]="state.IsBusy" (click)="resetPassword()">
            <mat-icon>lock_reset</mat-icon> Reset password
          </button>
        </div>
      </div>
      <div class="dialog-actions">
        <button matButton class="way-back" type="button" [disabled]="state.IsBusy" (click)="dialog.close()">
          Cancel
        </button>
        <button matButton="filled" [disabled]="form.invalid || state.IsBusy">Save</button>
      </div>
    </form>
  `,
  host: { class: 'dialog' },
})
export class ManageAccount {
  readonly #busy = inject(Busy);
  readonly #entryForms = inject(EntryFormDialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly dialog = inject(MatDialogRef);
  protected readonly state = inject(StateProvider);

  protected readonly currentCustomer = filled(inject(ModelFactory).createContact(), this.state.currentContact);

  constructor() {
    const { PhonesList } = this.currentCustomer;
    if (!PhonesList.length) PhonesList.push(new Phone('Mobile', '', true));
  }

  protected async saveContact(): Promise<void> {
    const customer = this.currentCustomer;
    customer.Phones = Utilities.stringify(customer.PhonesList);
    if (customer.DisplayName !== this.state.currentContact?.DisplayName) splitNameAnew(customer);
    const path = `CustomerApp/UpdateContact/${customer.Id}`;
    const call = { method: 'PUT', path, body: customer, reportFailure: false } as const;
    const outcome = await this.#busy.during(this.#http.send<{ ContactId?: string; Error?: string }>(call));
    if (outcome?.kind === 'notReached') return void this.#toasts.toastError(CHECK_CONNECTION);
    const reply = outcome?.reply;
    if (!reply?.ContactId) {
      this.#toasts.toastError(reply?.Error ?? 'Could not save. Please try again.');
      return;
    }
    this.state.currentContact?.updateFrom(reply);
    this.state.refreshContact();
    this.#toasts.toast('Account saved.');
    this.dialog.close();
  }

  protected async resetPassword(): Promise<void> {
    const body = await firstValueFrom(
      this.#entryForms.showPasswordReset('Password', PASSWORD_PATTERN, PASSWORD_RULE_TEXT),
    );
    if (!body) {
      this.#toasts.toastError('Password does not match the repeat. Please try again.');
      return;
    }
    const path = 'CustomerApp/ResetMyPassword';
    const outcome = await this.#busy.during(
      this.#http.send<{ message?: string }>({ method: 'POST', path, body, logRequest: false, reportFailure: false }),
    );
    if (outcome?.kind === 'notReached') return void this.#toasts.toastError(CHECK_CONNECTION);
    const reasons = joinIdentityErrors(outcome?.reply, { separator: ' ' });
    if (outcome?.reply?.message) this.#toasts.toast('Password changed successfully');
    else this.#toasts.toastError(reasons || 'Could not change password. Please try again.');
  }
}
