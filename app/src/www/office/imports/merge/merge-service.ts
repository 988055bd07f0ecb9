import { computed, inject, Injectable, signal } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { type MergeKind, pluralOf } from './merge-kinds';
import type { MergeRecord, Pair } from './pairing';

/** What the five tabs share: the two stores, and the one run that may be under way. */
@Injectable()
export class MergeService {
  readonly #busy = inject(Busy);
  readonly #http = inject(HttpServiceProvider);
  readonly #lock = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  readonly store1Id = signal<string | undefined>(undefined);
  readonly store2Id = signal<string | undefined>(undefined);
  /** A request was sent, so the store in memory may be out of date. */
  hasMerged = false;
  /** The back-end has confirmed a merge. */
  hasSucceeded = false;

  readonly #run = signal<{ stop: AbortController; end: Promise<void> } | undefined>(undefined);
  readonly isBusy = computed(() => this.#state.IsBusy || !!this.#run());

  /** The chosen stores, or nothing after telling the user what is wrong with the choice. */
  chosenStores(): [string, string] | undefined {
    const [first, second] = [this.store1Id(), this.store2Id()];
    if (!first || !second) this.#toasts.toast('Please select stores to continue.');
    else if (first === second) this.#toasts.toast('Same stores selected. Please select different stores');
    else return [first, second];
    return undefined;
  }

  /** Nothing when the call fails. */
  async findPairs(kind: MergeKind, storeIds: [string, string]): Promise<Pair[] | undefined> {
    const call = this.#http.send<MergeRecord[]>({
      method: 'POST',
      path: `${kind.controller}/GetByStoreIds`,
      body: storeIds,
      reportFailure: false,
    });
    const outcome = await this.#busy.during(call);
    if (outcome?.kind !== 'answered' || !outcome.reply) {
      this.#toasts.toastError(`The ${pluralOf(kind)} could not be loaded. Please check the connection and try again.`);
      return undefined;
    }
    return kind.pair(outcome.reply, storeIds, (error) => this.#log.handleError(error));
  }

  /** Merges the pairs one after the other, until they are done or the user stops the run. */
  async merge(kind: MergeKind, pairs: Pair[], onMerged: (pair: Pair) => void): Promise<void> {
    if (this.#run()) return;
    const stop = new AbortController();
    const end = this.#lock.holdDuring(this.#mergeEach(kind, pairs, stop, onMerged));
    this.#run.set({ stop, end });
    await end.finally(() => this.#run.set(undefined));
  }

  /** Settles when the last reply has come. */
  async stop(): Promise<void> {
    const run = this.#run();
    run?.stop.abort();
    await run?.end;
  }

  async #mergeEach(kind: MergeKind, pairs: Pair[], stop: AbortController, onMerged: (pair: Pair) => void) {
    let hasFailed = false;
    for (const pair of pairs) {
      this.hasMerged = true;
      const path = `${kind.mergePath}?${toQuery(kind.query(pair))}`;
      const outcome = await this.#busy.during(
        this.#http.send({ method: 'POST', path, reportFailure: false, waitsForAnswer: true }),
      );
      const isMerged = outcome?.reply === true;
      hasFailed ||= !isMerged;
      const goesOn = !stop.signal.aborted && pair !== pairs.at(-1);
      if (isMerged) {
        this.hasSucceeded = true;
        onMerged(pair);
        const toast = this.#toasts.toast(`${kind.controller} merged successfully`, goesOn ? 'STOP' : '');
        toast.onAction().subscribe(() => stop.abort());
      }
      if (!goesOn) break;
    }
    if (hasFailed) this.#toasts.toastError(`Some ${pluralOf(kind)} could not be merged. Please try again.`);
  }
}
