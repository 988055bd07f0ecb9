/*
 * Brings a newly opened shell in step with the keys stored on the device, and later takes a
 * reseller back to the portal. Calling start reads the stored ids, checks the store's setup and
 * subscribes to the workplace, the items and the browser's install offer. These subscriptions end
 * with the DestroyRef of whatever provides the class. The way back to the portal fetches a new
 * token first and clears the session's keys only once it has one.
 */
import { Location } from '@angular/common';
import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { LogInReply } from '@core/session/auth-provider';
import { LocalPreferenceProvider } from '@core/session/local-preference-provider';
import { Workplace } from '@core/session/workplace';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { UNSAVED_CARD_PAYMENT } from '@www/payments/charging/unsaved-card-payment';
import { firstValueFrom, forkJoin, fromEvent } from 'rxjs';
import { StoreSetupNotice } from '../notifications/store-setup-notice';
import { StoreLeaving } from '../pin/store-leaving';

interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>;
}

/**
 * Ten seconds.
 */
const INSTALL_OFFER_MS = 10_000;

/** Keeps one shell in step with the device's session keys and with its window. */
@Injectable()
export class ShellSession {
  readonly #busy = inject(Busy);
  /**
   * Kept in a field because start may run outside an injection context, where takeUntilDestroyed
   * needs it handed over.
   */
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #leaving = inject(StoreLeaving);
  readonly #location = inject(Location);
  readonly #page = inject(DOCUMENT);
  readonly #preferences = inject(LocalPreferenceProvider);
  readonly #setupNotice = inject(StoreSetupNotice);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #workplace = inject(Workplace);

  start(): void {
    this.#keys.getItem(LocalKey.ResellerUserId).subscribe((id) => (this.#state.resellerUserId = id));
    void this.#repairCurrentRegister();
    // The items may have arrived before the shell's code did.
    if (!this.#state.IsLoadingItemsAndImages) this.#setupNotice.checkStoreSetup();
    this.#state.itemsLoaded
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe(() => this.#setupNotice.checkStoreSetup());
    // Waits until the code now running has finished, so the dialog does not open in the middle of
    // start.
    setTimeout(() => this.#showVideosIfWanted());
    this.#workplace.watch().pipe(takeUntilDestroyed(this.#destroyRef)).subscribe();
    this.#on<InstallPromptEvent>('beforeinstallprompt', (event) => this.#offerShortcut(event));
  }

  /** The page is loaded anew, so that nothing of this client stays in memory for the next. */
  async backtToResellerPortal(): Promise<void> {
    if (this.#state.currentTransaction?.HasUnsavedCardPayment) return void this.#toasts.toast(UNSAVED_CARD_PAYMENT);
    // Asked after the card payment check, so the user is not troubled with a question when the
    // answer could not help.
    if (!(await this.#leaving.isAgreed())) return;
    const path = `jwt/GetResellerUserToken?${toQuery({ resellerUserId: this.#state.resellerUserId })}`;
    const outcome = await this.#busy.during(
      this.#http.send<LogInReply>({ method: 'GET', path, retryOnFailure: false }),
    );
    const token = outcome?.reply?.access_token;
    // Covers a missing outcome, a missing reply and a reply without a token. Nothing has been
    // removed by then, so the present session goes on.
    if (!token) {
      this.#toasts.toastError('The reseller portal could not be opened. Please try again.');
      return;
    }
    // These keys describe the client being left. If they stayed, the page loaded next would read
    // them again.
    const keys = [LocalKey.CurrentUserId, LocalKey.RedirectPath, LocalKey.StoreId, LocalKey.ResellerUserId];
    // forkJoin emits once all removals have completed, so the reload below cannot overtake one of
    // them.
    await firstValueFrom(forkJoin(keys.map((key) => this.#keys.removeItem(key))));
    this.#dialogs.closeAll();
    // Awaited, so that the reloaded page starts with the new token.
    await this.#keys.refreshJWT(token);
    // Changes just the address, without a router navigation. The reload then opens the portal from
    // it.
    this.#location.go('/resellerapp');
    this.#page.location.reload();
  }

  #showVideosIfWanted(): void {
    // All three must hold: the user's preference, a current register and isWithStaff.
    const isWanted = this.#preferences.VideoTutorialAtStartup && this.#state.currentRegister && this.#state.isWithStaff;
    if (isWanted) this.#dialogs.showVideoTutorials();
  }

  /** One that this store does not have may be the device's own in another, where it goes on with that. */
  async #repairCurrentRegister(): Promise<void> {
    const storedId = await firstValueFrom(this.#keys.getItem(LocalKey.CurrentRegisterId));
    // A store without registers gives undefined, and then nothing is stored.
    const first = this.#state.Store?.Registers.at(0);
    // Fills only an empty key. If the device holds a register of another store, that id stays,
    // although this store does not list it.
    if (first && !storedId) this.#keys.setItem(LocalKey.CurrentRegisterId, first.RegisterId).subscribe();
  }

  #offerShortcut(event: InstallPromptEvent): void {
    // Holds back the browser's own offer, and does so before the staff check, so without staff no
    // offer appears at all. The event is kept, because its prompt method opens the installation
    // later.
    event.preventDefault();
    if (!this.#state.isWithStaff) return;
    this.#toasts
      .toast(
        `Would you like to add a shortcut of ${this.#state.appName} onto your home screen?`,
        'Install',
        INSTALL_OFFER_MS,
      )
      .onAction()
      .subscribe(() => void event.prompt());
  }

  #on<T extends Event>(type: string, handle: (event: T) => void): void {
    fromEvent<T>(window, type).pipe(takeUntilDestroyed(this.#destroyRef)).subscribe(handle);
  }
}
