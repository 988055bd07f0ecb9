import { computed, Injectable, signal } from '@angular/core';

/** Work that holds off the inactivity lock, as while a customer is at the card terminal. */
@Injectable({ providedIn: 'root' })
export class LockHolds {
  readonly #count = signal(0);
  readonly isHeld = computed(() => this.#count() > 0);

  /** Keeps the counter open until the returned function is called. */
  hold(): () => void {
    let isHeld = true;
    this.#count.update((count) => count + 1);
    return () => {
      if (isHeld) this.#count.update((count) => count - 1);
      isHeld = false;
    };
  }

  async holdDuring<T>(work: Promise<T>): Promise<T> {
    return work.finally(this.hold());
  }
}
