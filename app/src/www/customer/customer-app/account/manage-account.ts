import { Component, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { joinIdentityErrors } from '@core/access/identity-errors';
import { PASSWORD_PATTERN, PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { type CallOutcome, CHECK_CONNECTION, NOT_REACHED } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { PROFILE_PARTS } from '@model/contact/detail-fields';
import { Phone } from '@model/contact/phone';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { CustomerSession } from '../customer-session';
import { ContactFields } from './contact-fields';

const NOTICE_MS = 10_000;

interface SaveReply {
  ContactId?: string;
  /** The address that the log-in now has. */
  NewLogIn?: string;
  Error?: string;
}

interface PasswordReply {
  message?: string;
  access_token?: string;
}

/** The profile dialog. It edits a copy of the signed-in customer. */
@Component({
  selector: 'manage-account',
  imports: [ContactFields, KIT],
  template: `
    <form #form="ngForm" class="dialog" (ngSubmit)="saveContact()">
      <back-toolbar showBackButton="false">Manage your profile</back-toolbar>
      <div class="dialog-body">
        <contact-fields severalAddresses [contact]="currentCustomer" />
        <div>
          <button matButton="outlined" [disabled]="state.IsBusy" (click)="resetPassword()">
            <mat-icon>lock_reset</mat-icon> Reset password
          </button>
        </div>
      </div>
      <div class="dialog-actions">
        <button matButton class="way-back" [disabled]="state.IsBusy" (click)="dialog.close()">Cancel</button>
        <button matButton="filled" type="submit" [disabled]="form.invalid || state.IsBusy">Save</button>
      </div>
    </form>
  `,
  host: { class: 'dialog' },
})
export class ManageAccount {
  readonly #busy = inject(Busy);
  readonly #entryForms = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #session = inject(CustomerSession);
  readonly #toasts = inject(ToastProvider);
  protected readonly dialog = inject(MatDialogRef);
  protected readonly state = inject(StateProvider);

  protected readonly currentCustomer = filled(this.#factory.createContact(), this.state.currentContact);
  readonly #opened: Contact;

  constructor() {
    const { PhonesList } = this.currentCustomer;
    if (!PhonesList.length) PhonesList.push(new Phone('Mobile', '', true));
    this.currentCustomer.writePhones();
    this.#opened = filled(this.#factory.createContact(), this.currentCustomer);
  }

  protected async saveContact(): Promise<void> {
    const customer = this.currentCustomer;
    customer.writePhones();
    if (customer.DisplayName !== this.state.currentContact?.DisplayName) customer.createNameFieldsFromDisplayName(true);
    const { kind, reply } = await this.#busy.during(this.#save(customer));
    // Closed by the store: the log-in page says so.
    if (!this.state.currentContact) return;
    if (kind === 'notReached') return void this.#toasts.toastError(CHECK_CONNECTION);
    if (!reply?.ContactId) {
      this.#toasts.toastError(reply?.Error ?? 'Could not save. Please try again.');
      return;
    }
    const { NewLogIn, ...stored } = reply;
    this.state.currentContact.updateFrom(stored);
    this.state.refreshContact();
    if (NewLogIn) this.#toasts.toast(`Account saved. From now on, log in with ${NewLogIn}.`, 'OK', NOTICE_MS);
    else this.#toasts.toast('Account saved.');
    this.dialog.close();
  }

  /** The store may have changed the customer since this page was loaded: what was not edited here stays as it is there. */
  async #save(edited: Contact): Promise<CallOutcome<SaveReply>> {
    const account = await this.#session.fetchAccount();
    if (!account) return NOT_REACHED;
    const untouched = PROFILE_PARTS.filter((part) =>
      part.every((field) => edited[field] === this.#opened[field]),
    ).flat();
    const stored = Object.fromEntries(untouched.map((field) => [field, account.Customer[field]]));
    const path = `CustomerApp/UpdateContact/${edited.Id}`;
    const body = { ...edited, ...stored };
    // eslint-disable-next-line local/saved-by-writer -- A contact, of which only the profile is sent.
    return firstValueFrom(this.#http.send<SaveReply>({ method: 'PUT', path, body, reportFailure: false }));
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
      this.#http.send<PasswordReply>({ method: 'POST', path, body, logRequest: false, reportFailure: false }),
    );
    // The former token is void.
    if (outcome?.reply?.access_token) await this.#keys.refreshJWT(outcome.reply.access_token);
    if (outcome?.kind === 'notReached') return void this.#toasts.toastError(CHECK_CONNECTION);
    const reasons = joinIdentityErrors(outcome?.reply, { separator: ' ' });
    if (outcome?.reply?.message) this.#toasts.toast('Password changed successfully');
    else this.#toasts.toastError(reasons || 'Could not change password. Please try again.');
  }
}
