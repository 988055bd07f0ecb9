import { Component, DestroyRef, inject, Injector, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { verifyPin } from '@core/access/pin-hash';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Workplace } from '@core/session/workplace';
import { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';
import { firstValueFrom, forkJoin, timer } from 'rxjs';
import { CounterTurn } from './counter-turn';
import { PinPadComponent } from './pin-pad/pin-pad';

/** Time for a user who is leaving to be let go, and for the device's address to be looked up. */
const AUTOMATIC_LOG_IN_DELAY_MS = 500;
/** For code that is fetched while the PIN is typed. Where it has not come by then, the page has just loaded the store. */
const CODE_PATIENCE_MS = 500;

/** The page on which store users take turns. It needs no back-end. */
@Component({
  selector: 'pin-entry',
  imports: [PinPadComponent],
  template: `
    @if (needsPin() && !state.currentStoreUser) {
      <pin-pad [notice]="notice" [isChecking]="isChecking()" (pinEntered)="pinEntered($event)" />
    }
  `,
  host: { class: 'page' },
})
export class PinEntryComponent {
  readonly #configuration = inject(ConfigurationProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #injector = inject(Injector);
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #turn = inject(CounterTurn);
  protected readonly state = inject(StateProvider);

  protected readonly needsPin = signal(false);
  protected readonly isChecking = signal(false);
  protected readonly notice = inject(Workplace).takeReason();
  readonly #tempChatStatus = this.state.isChatOpen;
  /** Where whoever comes here still at the counter, as from a kiosk, wants to go on. */
  readonly #nextPage = inject(Router).currentNavigation()?.extras.state?.['nextPage'] as string | undefined;

  constructor() {
    this.#findSoleUser();
    this.state.showLeftSideNav = false;
    if (this.#tempChatStatus) this.state.showLiveChat.next(false);
    this.#logInWithoutPin().catch((error: unknown) => this.#log.handleError(error));
  }

  /** The pad may have stood open all night, so the staff are looked up only now. */
  protected async pinEntered(pin: string): Promise<void> {
    this.isChecking.set(true);
    this.state.isNavigating = true;
    await this.#catchUp();
    this.state.isNavigating = false;
    this.isChecking.set(false);
    if (this.#destroyRef.destroyed || !this.state.Store) return;
    this.#findSoleUser();
    const users = this.#users;
    const matches = await Promise.all(users.map(async ({ Pin }) => (Pin ? verifyPin(pin, Pin) : !pin)));
    await this.#admit(users.find((_, index) => matches[index]));
  }

  async #catchUp(): Promise<void> {
    const loading = import('./counter-upkeep').catch(() => undefined);
    const code = await Promise.race([loading, firstValueFrom(timer(CODE_PATIENCE_MS))]);
    if (typeof code === 'object') await this.#injector.get(code.CounterUpkeep).catchUp();
  }

  get #users(): StoreUser[] {
    return this.state.Store?.StoreUsers ?? [];
  }

  #findSoleUser(): void {
    this.state.soleUser = this.#users.length === 1 ? this.#users[0] : undefined;
  }

  /** For the user that another page handed over, a sole user without a PIN, or one who never left the counter. */
  async #logInWithoutPin(): Promise<void> {
    const state = this.state;
    const { userId, route = this.#nextPage } = await this.#takeHandOver();
    const isAutomatic = () => !!userId || (!!state.soleUser && !state.soleUser.Pin);
    this.needsPin.set(!isAutomatic());
    if (isAutomatic() && this.notice) this.#toasts.toast(this.notice, 'OK', 0);
    const userAtOpening = state.currentStoreUser;

    const pause = timer(AUTOMATIC_LOG_IN_DELAY_MS).pipe(takeUntilDestroyed(this.#destroyRef));
    await firstValueFrom(pause, { defaultValue: 0 });
    // Whoever is handed over comes from a page that has just loaded the store.
    if (!userId && isAutomatic()) await this.#catchUp();
    if (this.#destroyRef.destroyed) return;

    this.#findSoleUser();
    if (isAutomatic()) await this.#admit(state.soleUser ?? this.#users.find(({ UserId }) => UserId === userId), route);
    else if (userAtOpening && userAtOpening === state.currentStoreUser) await this.#admit(userAtOpening, route);
    this.needsPin.set(true);
  }

  /** A hand-over serves once: left in place, it would let its user in at every lock. */
  async #takeHandOver(): Promise<{ userId?: string; route?: string }> {
    const keys = [LocalKey.CurrentUserId, LocalKey.RedirectPath];
    const [userId, route] = await firstValueFrom(forkJoin(keys.map((key) => this.#keys.getItem(key))));
    if (!userId) return {};
    this.#log.log('Redirected... Reseting the userId and redirectPath');
    await firstValueFrom(forkJoin(keys.map((key) => this.#keys.removeItem(key))));
    return { userId, route };
  }

  async #admit(user: StoreUser | undefined, route?: string): Promise<void> {
    const state = this.state;
    if (state.timeOutSub) {
      this.#log.log('Previous timeout... unsubscribing now');
      state.timeOutSub.unsubscribe();
    }
    if (!user?.User.IsActive || !state.mayWorkHere(user)) {
      state.currentStoreUser = undefined;
      this.#toasts.toastError(this.#configuration.text(user ? 'GENERAL.ACCESSDENIED' : 'GENERAL.INCORRECTPIN'));
      return;
    }
    await this.#turn.authorizeUser(user, route);
    if (this.#tempChatStatus) state.showLiveChat.next(true);
  }
}
