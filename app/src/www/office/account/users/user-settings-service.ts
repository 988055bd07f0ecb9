/*
 * Keeps the selected user and the copy being edited, and sends saves and password resets. Setting
 * selectedUser makes a new editingUser; save sends a record, lets CompanyStaff keep the stored
 * row, and then brings both signals up to date. The users page, the user form and the onboarding
 * share this one instance, so a selection made by one is seen by the others.
 */
import { inject, Injectable, linkedSignal, signal, untracked } from '@angular/core';
import { joinIdentityErrors } from '@core/access/identity-errors';
import { PASSWORD_PATTERN, PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import type { Row } from '@core/storage/row';
import type { User } from '@model/company/user';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { NOT_SAVED, RecordWriter } from '@shared/records/record-writer';
import { firstValueFrom, map } from 'rxjs';
import { CompanyStaff } from '../company-staff';

/**
 * The changes go to the writer apart from the edited record. The suffix goes to User.save as it
 * is, so a query has to bring its own question mark.
 */
interface SaveOptions {
  changes?: Partial<User>;
  urlSuffix?: string;
}

/** The selection of the users page, and the calls that change a user. */
@Injectable({ providedIn: 'root' })
export class UserSettingsService {
  readonly #busy = inject(Busy);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #staff = inject(CompanyStaff);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /** Selecting, even the same user again, drops unsaved edits. */
  readonly selectedUser = signal<User | undefined>(undefined, { equal: () => false });
  /**
   * Follows the selection yet stays writable, so that save can put a newer copy here. Without
   * untracked, signals read while opening the copy could replace it and lose edits.
   */
  readonly editingUser = linkedSignal(() => {
    const user = this.selectedUser();
    return user && untracked(() => this.copyOf(user));
  });

  copyOf(user: User): User {
    return this.#writer.open(user);
  }

  /** Creates or updates the user, and gives the company's record. A failure is shown here. */
  async save(edited: User, { urlSuffix = '', changes }: SaveOptions = {}): Promise<User | undefined> {
    const saved = await this.#writer.save(edited, {
      changes,
      // A refusal arrives as an ordinary reply. Throwing inside the stream turns it into a failure
      // for the writer.
      send: (user) => user.save(true, urlSuffix).pipe(map((reply) => this.#accepted(reply))),
      keep: (row) => this.#staff.userSaved(row),
    });
    // Another user may have been picked while the save ran. That selection stays, because the
    // signals move only if the keys match.
    const shown = this.editingUser();
    if (saved && shown?.UserId === saved.record.UserId) {
      // The order matters: setting selectedUser resets the linked editingUser, so the copy opened
      // with the shown record has to be set second.
      this.selectedUser.set(saved.record);
      this.editingUser.set(this.#writer.open(saved.record, shown));
    }
    return saved?.record;
  }

  async changePassword(userId: string): Promise<void> {
    const asking = this.#entryForm.showPasswordReset('Password', PASSWORD_PATTERN, PASSWORD_RULE_TEXT);
    const newPassword = await firstValueFrom(asking);
    if (!newPassword) return void this.#toasts.toastError('Password does not match the repeat. Please try again.');

    const call = this.#http.postObject<{ message?: string }>('JWT/ResetPassword', { userId, newPassword });
    const reply = await this.#busy.during(call);
    // A message marks success. A reply without one is a refusal with reasons, and no reply at all
    // gives the plain NOT_SAVED text.
    if (reply?.message) this.#toasts.toast('Password changed successfully');
    else this.#toasts.toastError(reply ? this.#refusal('Error changing password', reply).message : NOT_SAVED);
  }

  #accepted(reply: Row<User> | null): Row<User> | null {
    // A null reply passes through untouched; only a reply without an Id counts as a refusal.
    if (reply && !reply.Id) throw this.#refusal('Error saving user', reply);
    return reply;
  }

  /** The account service answers a refusal with its reasons. */
  #refusal(logLine: string, reply: object): Error {
    // The whole reply goes to the log, while the user sees the joined reasons, or NOT_SAVED if
    // there are none to join.
    this.#log.log([logLine, reply]);
    return new Error(joinIdentityErrors(reply) || NOT_SAVED);
  }
}
