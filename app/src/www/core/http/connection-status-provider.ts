import { Injectable, signal } from '@angular/core';
import { Subject } from 'rxjs';

/** Whether the application counts as online. Read before every save, load and sync. */
@Injectable({ providedIn: 'root' })
export class ConnectionStatusProvider {
  readonly #isOnline = signal(navigator.onLine);

  /** A call found no back-end, or nobody answers it, of which the network and the realtime service may know nothing. */
  readonly doubts = new Subject<void>();

  /** The back-end has answered a call. */
  readonly answers = new Subject<void>();

  /** It has been asked because of a doubt. True: it answered. False: what is under way will get no answer. */
  readonly verdicts = new Subject<boolean>();

  get IsOnline(): boolean {
    return this.#isOnline();
  }

  set IsOnline(isOnline: boolean) {
    this.#isOnline.set(isOnline);
    if (!isOnline) this.verdicts.next(false);
  }
}
