import { inject, signal, type WritableSignal } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { LatestLoad } from '@shared/load-state/latest-load';
import type { Observable } from 'rxjs';

/** What a report shows: the figures of its newest load. Make it in a field. */
export class ReportFigures<Figures> {
  readonly value: WritableSignal<Figures>;

  readonly #log = inject(LogProvider);
  readonly #load: LatestLoad;

  /** After a failed load the figures stay, or give way to the failed state. */
  constructor(
    private readonly empty: Figures,
    private readonly options: { onFailure: 'keep' | 'empty'; logAs?: string },
  ) {
    this.value = signal(empty);
    this.#load = new LatestLoad({ showsEveryFailure: options.onFailure === 'empty' });
  }

  get status() {
    return this.#load.status;
  }

  /** `read` is given only a reply that was not overtaken. */
  async load<Reply>(
    call: Observable<Reply | null> | Promise<Reply | null>,
    read: (reply: Reply) => Figures,
  ): Promise<void> {
    const reply = await this.#load.run(call);
    if (reply && this.options.logAs) this.#log.log([this.options.logAs, reply]);
    if (reply) this.value.set(this.#log.muted(() => read(reply)));
    else if (this.status() === 'failed') this.value.set(this.empty);
  }
}
