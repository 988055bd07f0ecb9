import { computed, inject, Injectable, signal } from '@angular/core';
import { joinIdentityErrors } from '@core/access/identity-errors';
import { PASSWORD_PATTERN, PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { User } from '@model/company/user';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { laterEdits } from '@shared/records/later-edits';
import { NOT_SAVED, RecordWriter } from '@shared/records/record-writer';
import { StoredCompany, uneditedFields } from '@shared/records/stored-company';
import { firstValueFrom } from 'rxjs';
import { CompanyStaff } from '../company-staff';

/** The selection of the users page, and the calls that change a user. */
@Injectable({ providedIn: 'root' })
export class UserSettingsService {
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #staff = inject(CompanyStaff);
  readonly #state = inject(StateProvider);
  readonly #stored = inject(StoredCompany);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /** Selecting, even the same user again, drops unsaved edits. */
  readonly selectedUser = signal<User | undefined>(undefined, { equal: () => false });
  readonly editingUser = computed(() => {
    const user = this.selectedUser();
    return user && this.copyOf(user);
  });

  copyOf(user: User): User {
    return filled(this.#factory.createUser(), user);
  }

  /** Creates or updates the user, and gives the company's record. A failure is shown here. */
  async save(user: User, urlSuffix = ''): Promise<User | undefined> {
    const isThisUser = ({ UserId }: User) => UserId === user.UserId;
    const known = this.#state.Company?.Users.find(isThisUser);
    if (known) Object.assign(user, uneditedFields((await this.#stored.read())?.Users.find(isThisUser), known, user));
    const draft = this.copyOf(user);
    const typedMeanwhile = laterEdits(user);
    // Users set their preferences themselves, perhaps since this copy was made.
    if (draft.Id) delete draft.PreferencesJson;
    const reply = await this.#writer.send(() => draft.save(true, urlSuffix));
    if (!reply?.Id) {
      if (reply) this.#tellRefusal(draft.Id ? 'Error saving user' : 'Error creating user', reply);
      return undefined;
    }
    const saved = this.#staff.userSaved(reply);
    if (this.editingUser() === user) {
      this.selectedUser.set(saved);
      Object.assign(this.editingUser() ?? {}, typedMeanwhile());
    }
    return saved;
  }

  async changePassword(userId: string): Promise<void> {
    const asking = this.#entryForm.showPasswordReset('Password', PASSWORD_PATTERN, PASSWORD_RULE_TEXT);
    const newPassword = await firstValueFrom(asking);
    if (!newPassword) return void this.#toasts.toastError('Password does not match the repeat. Please try again.');

    const reply = await this.#writer.send(() =>
      this.#http.postObject<{ message?: string }>('JWT/ResetPassword', { userId, newPassword }),
    );
    if (reply?.message) this.#toasts.toast('Password changed successfully');
    else if (reply) this.#tellRefusal('Error changing password', reply);
  }

  #tellRefusal(logLine: string, reply: object): void {
    this.#log.log(logLine);
    this.#log.log(reply);
    this.#toasts.toastError(joinIdentityErrors(reply) || NOT_SAVED);
  }
}
