import { inject, Injectable } from '@angular/core';
import {
  BehaviorSubject,
  defer,
  filter,
  firstValueFrom,
  isObservable,
  type MonoTypeOperatorFunction,
  type Observable,
  tap,
} from 'rxjs';
import { StateProvider } from './state-provider';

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

  /** Holds the flag until a request is answered or abandoned: what follows the reply may have to ask the user. */
  untilReply<T>(): MonoTypeOperatorFunction<T> {
    return (request) =>
      defer(() => {
        let isHeld = true;
        const release = () => {
          if (isHeld) this.#count(-1);
          isHeld = false;
        };
        this.#count(1);
        return request.pipe(tap({ next: release, finalize: release }));
      });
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
