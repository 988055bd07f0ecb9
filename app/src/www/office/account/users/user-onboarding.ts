import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { newGuid } from '@core/utilities/guid';
import type { User } from '@model/company/user';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';
import { StoreAccess } from '../store-users/store-access';
import { NewUser } from './new-user';
import { UserSettings } from './user-settings';
import { UserSettingsService } from './user-settings-service';

/** Takes a new user through the three dialogs: log-in, details, and access to this store. */
@Injectable({ providedIn: 'root' })
export class UserOnboarding {
  readonly #access = inject(StoreAccess);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #users = inject(UserSettingsService);

  async addUser(): Promise<void> {
    const user = await this.#createLogIn();
    if (!user) return;
    const hasDetails = await this.#askForDetails(user);
    this.#users.selectedUser.set(user);

    // Without details it was the lock that closed the dialog, and the next must not open over the PIN pad.
    const storeId = this.#state.Store?.StoreId;
    if (hasDetails && storeId && (await this.#access.add(user, storeId))) return;
    this.#toasts.toast('User is not activated. Click "Add user to store" to add user to the store.');
  }

  #createLogIn(): Promise<User | undefined> {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<NewUser, User>(NewUser);
    const { onSave, onBackButtonClick } = dialog.componentInstance;
    let lastTry = '';

    const create = async (user: User) => {
      // The same entries keep their key, so that trying again after a lost reply finds the user that was made.
      const entries = JSON.stringify([user.UserName, user.Password]);
      if (entries !== lastTry) user.UserId = newGuid();
      lastTry = entries;
      const created = await this.#users.save(user);
      if (created) dialog.close(created);
    };
    onSave.subscribe((user) => void create(user));
    onBackButtonClick.subscribe(() => dialog.close());
    return firstValueFrom(resultOf(dialog, { currentUser: this.#factory.createUser() }));
  }

  #askForDetails(user: User): Promise<boolean | undefined> {
    const options = { disableClose: true, closeOnNavigation: false };
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<UserSettings, boolean>(UserSettings, options);
    return firstValueFrom(resultOf(dialog, { dialogTitle: 'New user details', currentUser: this.#users.copyOf(user) }));
  }
}
