import { Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, fromEvent, merge, Subject } from 'rxjs';

/** Whether the application counts as online. Read before every save, load and sync. */
@Injectable({ providedIn: 'root' })
export class ConnectionStatusProvider {
  readonly #isOnline = signal(navigator.onLine);

  /** A call found no back-end, or nobody answers it, of which the network and the realtime service may know nothing. */
  readonly doubts = new Subject<void>();

  /** The back-end has answered a call. */
  readonly answers = new Subject<void>();

  /** How long it took for its last answer that needed no work. */
  lastAnswerMs = 0;

  /** It has been asked because of a doubt. True: it answered. False: what is under way will get no answer. */
  readonly verdicts = new Subject<boolean>();

  constructor() {
    // The log-in and the pages of a shop's customers have nobody who asks whether the back-end is there.
    merge(fromEvent(window, 'online'), this.answers)
      .pipe(
        filter(() => !this.doubts.observed),
        takeUntilDestroyed(),
      )
      .subscribe(() => (this.IsOnline = true));
  }

  get IsOnline(): boolean {
    return this.#isOnline();
  }

  set IsOnline(isOnline: boolean) {
    this.#isOnline.set(isOnline);
    if (!isOnline) this.verdicts.next(false);
  }
}
