import { inject, signal } from '@angular/core';
import { Busy } from '@core/state/busy';
import { from, type Observable } from 'rxjs';
import type { LoadStatus } from './load-state';

/** The loads of one screen, of which only the newest counts. Once one has succeeded, a failure leaves what is shown. */
export class LatestLoad {
  readonly status = signal<LoadStatus>('loading');

  readonly #busy = inject(Busy);
  readonly #showsEveryFailure: boolean;
  #started = 0;

  /** `showsEveryFailure` is for figures that would be wrong under the filters that have changed since. */
  constructor({ showsEveryFailure = false } = {}) {
    this.#showsEveryFailure = showsEveryFailure;
  }

  /** The reply; null when the call failed or a newer one has started. */
  async run<T>(call: Observable<T | null> | Promise<T | null>): Promise<T | null> {
    const ticket = ++this.#started;
    if (this.status() === 'failed') this.status.set('loading');
    const reply = await this.#busy.during(from(call));
    if (ticket !== this.#started) return null;
    if (reply) this.status.set('ready');
    else if (this.#showsEveryFailure || this.status() === 'loading') this.status.set('failed');
    return reply;
  }
}
