/*
 * Edits one user, saves through UserSettingsService and shows the user's stores alongside. The
 * name for signing in is looked up by key, apart from the record, and goes with the save as a
 * query. A store is added in two steps: the user is saved first, and the record that comes back is
 * then given to StoreAccess.
 */
import { Component, computed, inject, input, signal, viewChild } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { NgForm } from '@angular/forms';
import { MatDialogRef } from '@angular/material/dialog';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import type { User } from '@model/company/user';
import { KIT } from '@shared/kit';
import { map, startWith, switchMap } from 'rxjs';
import { StoreAccess } from '../store-users/store-access';
import { UserFields } from './user-fields';
import { UserSettingsService } from './user-settings-service';
import { UserStores } from './user-stores';

/** The form of one user: on the users page, or as the dialog that completes a new one. */
@Component({
  selector: 'user-settings',
  imports: [KIT, UserFields, UserStores],
  templateUrl: './user-settings.html',
  styleUrl: '../account.scss',
})
export class UserSettings {
  readonly currentUser = input.required<User>();
  readonly dialogTitle = input('');
  readonly userInput = viewChild.required(NgForm);

  readonly #access = inject(StoreAccess);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);
  /**
   * Null when no dialog surrounds the form, as on the users page. A dialog closes with true, which
   * tells the onboarding that the details were stored.
   */
  protected readonly dialog = inject<MatDialogRef<UserSettings, boolean>>(MatDialogRef, { optional: true });
  protected readonly state = inject(StateProvider);
  protected readonly users = inject(UserSettingsService);

  /** A dialog that cannot be saved must not stand between the user and the till for good. */
  protected readonly hasFailed = signal(false);
  /**
   * Depends on the key alone, so another copy of the same user causes no new request. switchMap
   * drops a late reply for a user no longer shown, and startWith clears the former name while the
   * next is on its way.
   */
  readonly #lookedUpName = toSignal(
    toObservable(computed(() => this.currentUser().UserId)).pipe(
      switchMap((userId) =>
        this.#http.get<Pick<User, 'UserName'>>('JWT/GetUserName', toQuery({ userId })).pipe(
          map((reply) => reply?.UserName),
          startWith(undefined),
        ),
      ),
    ),
  );
  /**
   * Until the lookup brings a name, the record's own UserName serves, and after that an empty
   * text.
   */
  protected readonly userName = computed(() => this.#lookedUpName() ?? this.currentUser().UserName ?? '');

  /** Gives the company's record once the user is saved. */
  async saveClicked(): Promise<User | undefined> {
    const user = this.currentUser();
    // Checked before anything is sent. The flag is set back on the record so that the refused
    // choice does not linger there, and undefined tells callers that nothing was saved.
    if (!user.IsActive && user.UserId === this.state.currentStoreUser?.UserId) {
      this.#toasts.toast('Cannot deactivate the current user');
      user.IsActive = true;
      return undefined;
    }
    const saved = await this.users.save(user, { urlSuffix: `?${toQuery({ userName: this.userName() })}` });
    this.hasFailed.set(!saved);
    if (saved) this.dialog?.close(true);
    return saved;
  }

  protected async showAddStoreUser(storeId: string): Promise<void> {
    if (!this.userInput().valid) return void this.#toasts.toast('Enter user details to continue.');
    // If checkIsNew says no, the user is not saved either. In a dialog the save also closes it, so
    // the store is added after closing has begun.
    const saved = this.#access.checkIsNew(this.currentUser(), storeId) && (await this.saveClicked());
    if (saved) await this.#access.add(saved, storeId);
  }
}
