/*
 * Turns full screen on and off and keeps fulScreenMode in the state in step with it. In a browser,
 * toggle only makes the request, and the fullscreenchange event then sets the flag. On the
 * desktop, toggle sends the kiosk command and sets the flag itself. Other code can ask for a
 * toggle through the state's toggleFullScreen.
 */
import { DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { filter, fromEvent } from 'rxjs';

/** The browser's full screen, or the desktop shell's kiosk mode. */
@Injectable({ providedIn: 'root' })
export class FullScreen {
  readonly #desktop = inject(DesktopBridge).channel;
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);
  readonly #state = inject(StateProvider);

  /** An iPhone's browser has none. An iPad's has, and a kiosk there needs it. */
  readonly fullscreenSupported = !!this.#desktop || this.#page.fullscreenEnabled;

  constructor() {
    // Also catches changes made without toggle, such as leaving with Escape.
    fromEvent(this.#page, 'fullscreenchange')
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.#state.fulScreenMode = !!this.#page.fullscreenElement));
    // Falsy values are dropped, so they do not toggle anything.
    this.#state.toggleFullScreen.pipe(filter(Boolean), takeUntilDestroyed()).subscribe(() => this.toggle());
  }

  toggle(): void {
    if (!this.fullscreenSupported) return;
    const isWanted = !this.#state.fulScreenMode;
    if (this.#desktop) {
      this.#desktop.sendSync({ name: 'setKiosk', payload: isWanted });
      this.#state.fulScreenMode = isWanted;
      return;
    }
    // The flag is not set here: a browser may reject the request, and the flag would then be
    // wrong.
    const change = isWanted ? this.#page.documentElement.requestFullscreen() : this.#page.exitFullscreen();
    change.catch((error: unknown) => this.#log.handleError(error));
  }
}
