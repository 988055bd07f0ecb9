import { Injectable } from '@angular/core';

/** Lets one card submission run at a time. It has no time limit: its holder releases it on every way out. */
@Injectable({ providedIn: 'root' })
export class PaymentGuard {
  #inFlight = false;

  get isInFlight(): boolean {
    return this.#inFlight;
  }

  tryAcquire(): boolean {
    if (this.#inFlight) return false;
    this.#inFlight = true;
    return true;
  }

  release(): void {
    this.#inFlight = false;
  }
}
