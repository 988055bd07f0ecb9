import { DestroyRef, inject, signal } from '@angular/core';
import { Busy } from '@core/state/busy';
import { firstValueFrom, from, type Observable } from 'rxjs';
import type { LoadStatus } from './load-state';

/** The loads of one screen, of which only the newest counts. Once one has succeeded, a failure leaves what is shown. */
export class LatestLoad {
  readonly status = signal<LoadStatus>('loading');

  readonly #busy = inject(Busy);
  readonly #left: Promise<void>;
  readonly #showsEveryFailure: boolean;
  #started = 0;

  /** `showsEveryFailure` is for figures that would be wrong under the filters that have changed since. */
  constructor({ showsEveryFailure = false } = {}) {
    const destroyRef = inject(DestroyRef);
    this.#left = new Promise((resolve) => destroyRef.onDestroy(resolve));
    this.#showsEveryFailure = showsEveryFailure;
  }

  /** The reply; null when the call failed or a newer one has started. */
  async run<T>(call: Observable<T | null> | Promise<T | null>): Promise<T | null> {
    const ticket = ++this.#started;
    if (this.status() === 'failed') this.status.set('loading');
    const loading = firstValueFrom(from(call), { defaultValue: null });
    // A slow report that has been left must not hold up the till.
    await this.#busy.during(Promise.race([loading, this.#left]));
    const reply = await loading;
    if (ticket !== this.#started) return null;
    if (reply) this.status.set('ready');
    else if (this.#showsEveryFailure || this.status() === 'loading') this.status.set('failed');
    return reply;
  }
}
