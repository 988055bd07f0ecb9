import { Injectable, signal } from '@angular/core';

/** Whether the application counts as online. Read before every save, load and sync. */
@Injectable({ providedIn: 'root' })
export class ConnectionStatusProvider {
  readonly #isOnline = signal(navigator.onLine);

  get IsOnline(): boolean {
    return this.#isOnline();
  }

  set IsOnline(isOnline: boolean) {
    this.#isOnline.set(isOnline);
  }
}
