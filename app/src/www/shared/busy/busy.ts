import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { BehaviorSubject, filter, firstValueFrom, isObservable, type Observable } from 'rxjs';

/** Holds the application's busy flag while work runs, and clears it however the work ends. */
@Injectable({ providedIn: 'root' })
export class Busy {
  readonly #state = inject(StateProvider);
  readonly #running = new BehaviorSubject(0);

  /** A stream gives its first value, or null when it ends without one. */
  during<T>(work: Observable<T>): Promise<T | null>;
  during<T>(work: Promise<T>): Promise<T>;
  async during<T>(work: Observable<T> | Promise<T>): Promise<T | null> {
    this.#count(1);
    try {
      return await (isObservable(work) ? firstValueFrom(work, { defaultValue: null }) : work);
    } finally {
      this.#count(-1);
    }
  }

  /** Waits for the work that is running now, if any. */
  async idle(): Promise<void> {
    await firstValueFrom(this.#running.pipe(filter((count) => count === 0)));
  }

  #count(change: 1 | -1): void {
    const running = this.#running.value + change;
    this.#state.IsBusy = running > 0;
    this.#running.next(running);
  }
}
