import { Injectable, signal } from '@angular/core';
import { Subject } from 'rxjs';

/** Whether the application counts as online. Read before every save, load and sync. */
@Injectable({ providedIn: 'root' })
export class ConnectionStatusProvider {
  readonly #isOnline = signal(navigator.onLine);

  /** A call found no back-end, of which the network and the realtime service may know nothing. */
  readonly doubts = new Subject<void>();

  get IsOnline(): boolean {
    return this.#isOnline();
  }

  set IsOnline(isOnline: boolean) {
    this.#isOnline.set(isOnline);
  }
}
