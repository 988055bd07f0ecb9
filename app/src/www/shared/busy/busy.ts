import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { firstValueFrom, isObservable, type Observable } from 'rxjs';

/** Holds the application's busy flag while work runs, and clears it however the work ends. */
@Injectable({ providedIn: 'root' })
export class Busy {
  readonly #state = inject(StateProvider);
  #running = 0;

  /** A stream gives its first value, or null when it ends without one. */
  during<T>(work: Observable<T>): Promise<T | null>;
  during<T>(work: Promise<T>): Promise<T>;
  async during<T>(work: Observable<T> | Promise<T>): Promise<T | null> {
    this.#running++;
    this.#state.IsBusy = true;
    try {
      return await (isObservable(work) ? firstValueFrom(work, { defaultValue: null }) : work);
    } finally {
      if (--this.#running === 0) this.#state.IsBusy = false;
    }
  }
}
