import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { verifyPin } from '@core/access/pin-hash';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { MDialog } from '@core/dialogs/m-dialog/m-dialog';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { firstValueFrom, fromEvent } from 'rxjs';
import { KioskService } from '../kiosk-service';

const PIN_PAD_MS = 15_000;
const INSTRUCTIONS =
  '<h2><b>Important - Exit instructions</b></h2>' +
  'To exit Kiosk Mode, quickly tap a blank area <b>10 times within 3 seconds</b>.';

/** Hands the device to the customers, and back to the staff. `showHeader` is false for as long as they have it. */
@Injectable()
export class KioskMode {
  readonly #dialogs = inject(DialogProvider);
  readonly #kiosk = inject(KioskService);
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);
  readonly #state = inject(StateProvider);
  #timeout: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    fromEvent(this.#page, 'fullscreenchange')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.onFullscreenChange());
    inject(DestroyRef).onDestroy(() => {
      this.#closePinPad();
      this.#kiosk.forgetCustomer();
      this.#state.showHeader = true;
    });
  }

  async enterKioskMode(): Promise<void> {
    const dialog = this.#dialogs.openDialog(MDialog, { ariaLabel: 'Exit instructions' });
    dialog.componentInstance.content.set(INSTRUCTIONS);
    dialog.componentInstance.buttons.set([
      { Name: 'Cancel', Value: 'false' },
      { Name: 'Enter Kiosk Mode', Value: 'true' },
    ]);
    if ((await firstValueFrom(dialog.afterClosed())) === 'true') this.#switch({ toKiosk: true });
  }

  exitKioskMode(): void {
    if (this.#state.showHeader) return;
    if (!this.#kiosk.settings.exitPin) return this.exitNow();
    // The sheet would cover the pad.
    this.#kiosk.verificationComponent?.dismiss();
    this.#kiosk.exitPinOpen.set(true);
    clearTimeout(this.#timeout);
    this.#timeout = setTimeout(() => this.#closePinPad(), PIN_PAD_MS);
  }

  async exitPinEntered(pin: number | null): Promise<void> {
    const isRight = pin !== null && (await verifyPin(String(pin), this.#kiosk.settings.exitPin));
    if (isRight) this.exitNow();
    this.#closePinPad();
  }

  exitNow(): void {
    this.#kiosk.forgetCustomer();
    this.#switch({ toKiosk: false });
  }

  onFullscreenChange(): void {
    const hasLeft = !this.#page.fullscreenElement;
    this.#log.log(hasLeft ? 'Exited fullscreen mode' : 'Entered fullscreen mode');
    if (hasLeft) this.exitKioskMode();
  }

  #switch({ toKiosk }: { toKiosk: boolean }): void {
    const state = this.#state;
    state.showLeftSideNav = state.showHeader = !toKiosk;
    if (state.fulScreenMode !== toKiosk) state.toggleFullScreen.next(true);
    this.#kiosk.goTo(toKiosk ? 'menu' : undefined);
  }

  #closePinPad(): void {
    clearTimeout(this.#timeout);
    this.#kiosk.exitPinOpen.set(false);
  }
}
