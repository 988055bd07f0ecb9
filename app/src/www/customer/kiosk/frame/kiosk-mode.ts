import { DestroyRef, DOCUMENT, effect, inject, Injectable, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { verifyPin } from '@core/access/pin-hash';
import { comeUnasked } from '@core/device/double-tap-guard';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { MDialog } from '@core/dialogs/m-dialog/m-dialog';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { AuthProvider } from '@core/session/auth-provider';
import { KioskWindow } from '@core/session/kiosk-window';
import { StateProvider } from '@core/state/state-provider';
import { firstValueFrom, fromEvent } from 'rxjs';
import { KioskService } from '../kiosk-service';

const PIN_PAD_MS = 15_000;
const INSTRUCTIONS =
  '<h2><b>Important - Exit instructions</b></h2>' +
  'To exit Kiosk Mode, quickly tap a blank area <b>10 times within 3 seconds</b>.';

/** Hands the device to the customers, and back to the staff. `isWithStaff` is false for as long as they have it. */
@Injectable()
export class KioskMode {
  readonly #auth = inject(AuthProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #kiosk = inject(KioskService);
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #window = inject(KioskWindow);
  #timeout: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    fromEvent(this.#page, 'fullscreenchange')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.onFullscreenChange());
    // What the office changes meanwhile, such as the exit PIN, holds after a reload too.
    effect(() => {
      if (this.#state.Store && !this.#state.isWithStaff) untracked(() => this.#giveWindow());
    });
    inject(DestroyRef).onDestroy(() => {
      this.#closePinPad();
      this.#kiosk.forgetCustomer();
    });
  }

  async enterKioskMode(): Promise<void> {
    const dialog = this.#dialogs.openDialog(MDialog, { ariaLabel: 'Exit instructions' });
    dialog.componentInstance.content.set(INSTRUCTIONS);
    dialog.componentInstance.buttons.set([
      { Name: 'Cancel', Value: 'false' },
      { Name: 'Enter Kiosk Mode', Value: 'true' },
    ]);
    if ((await firstValueFrom(dialog.afterClosed())) === 'true') this.#start();
  }

  async exitKioskMode(): Promise<void> {
    if (this.#state.isWithStaff) return;
    // Once the log-in has ended, only a password opens the till, and a forgotten PIN could be changed nowhere.
    if (!this.#window.note.exitPin || !(await this.#isLoggedIn())) return this.exitNow();
    // The sheet would cover the pad.
    this.#kiosk.verificationComponent?.dismiss();
    // The last of the ten taps may still be under way. A tap on the pad itself is an eleventh.
    if (!this.#kiosk.exitPinOpen()) comeUnasked();
    this.#kiosk.exitPinOpen.set(true);
    clearTimeout(this.#timeout);
    this.#timeout = setTimeout(() => this.#closePinPad(), PIN_PAD_MS);
  }

  async exitPinEntered(pin: number | null): Promise<void> {
    const isRight = pin !== null && (await verifyPin(String(pin), this.#window.note.exitPin));
    if (isRight) this.exitNow();
    this.#closePinPad();
  }

  /** By way of the PIN pad, which lets in whoever has started the kiosk, if they may still work here. */
  exitNow(): void {
    const state = this.#state;
    if (state.isWithStaff) return;
    this.#kiosk.forgetCustomer();
    this.#window.takeBack();
    this.#setFullScreen(false);
    if (state.currentStoreUser && !state.Store?.StoreUsers.includes(state.currentStoreUser))
      state.currentStoreUser = undefined;
    void this.#router.navigateByUrl(joinRoute(state.appRoot, 'pin'), {
      replaceUrl: true,
      state: { nextPage: this.#kiosk.addressOf() },
    });
  }

  onFullscreenChange(): void {
    const hasLeft = !this.#page.fullscreenElement;
    this.#log.log(hasLeft ? 'Exited fullscreen mode' : 'Entered fullscreen mode');
    // A browser prints from a window of its own, which ends the full screen too.
    if (!hasLeft || performance.now() < this.#kiosk.mayPrintUntil) return;
    // A gesture on the screen's edge, or Escape, is enough for that. Without a PIN it would open the till.
    if (this.#window.note.exitPin) void this.exitKioskMode();
  }

  /** After a reload a browser fills the screen only once it is touched. */
  fillScreen(): void {
    if (!this.#state.isWithStaff && !this.#kiosk.exitPinOpen()) this.#setFullScreen(true);
  }

  async #isLoggedIn(): Promise<boolean> {
    return (this.#auth.IsLoggedIn = await firstValueFrom(this.#auth.checkLogInStatus()));
  }

  #start(): void {
    this.#giveWindow();
    this.#state.showLeftSideNav = false;
    this.#setFullScreen(true);
    this.#kiosk.goTo('menu');
  }

  #giveWindow(): void {
    const { Company, currentStoreUser } = this.#state;
    const userId = currentStoreUser?.UserId ?? this.#window.note.userId;
    this.#window.give({ shop: Company?.Name, userId, exitPin: this.#kiosk.settings.exitPin });
  }

  #setFullScreen(isWanted: boolean): void {
    if (this.#state.fulScreenMode !== isWanted) this.#state.toggleFullScreen.next(true);
  }

  #closePinPad(): void {
    clearTimeout(this.#timeout);
    this.#kiosk.exitPinOpen.set(false);
  }
}
