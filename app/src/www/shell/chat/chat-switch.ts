import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { Utilities } from '@core/utilities/utilities';

/** Shows and removes the chat strip at the user's wish, and remembers that wish for the next start. */
@Injectable({ providedIn: 'root' })
export class ChatSwitch {
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #storageProvider = inject(StorageProvider);
  readonly #toastProvider = inject(ToastProvider);

  toggleLiveChat(): void {
    if (this.#stateProvider.isChatOpen) this.removeChat();
    else this.showLiveChat();
  }

  showLiveChat(): void {
    this.#saveChatPreference(true);
    this.#stateProvider.isChatOpen = true;
  }

  removeChat(): void {
    this.#stateProvider.isChatOpen = false;
    this.#toastProvider
      .toast('You can open the live chat by clicking "Help"', 'Do not show at start up')
      .onAction()
      .subscribe(() => this.#saveChatPreference(false));
  }

  #saveChatPreference(showAtStartup: boolean): void {
    const user = this.#stateProvider.currentStoreUser?.User;
    if (!user) return;
    user.Preferences.showLiveChatAtStartup = showAtStartup;
    user.PreferencesJson = Utilities.stringify(user.Preferences);
    // Only this field: the till's copy of the others may be older than what the owner has saved since.
    const { Controller, Id, UserId, PreferencesJson } = user;
    this.#storageProvider
      // eslint-disable-next-line local/saved-by-writer -- One field, which nobody else sets.
      .save(Controller, { Id, UserId, PreferencesJson }, true)
      .subscribe({ error: (error: unknown) => this.#logProvider.handleError(error) });
  }
}
