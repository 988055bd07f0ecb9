import { inject, Injectable, Injector } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LeftNotes } from '@core/storage/left-notes';
import { Utilities } from '@core/utilities/utilities';

/** What leaving a summary page brings about. */
export interface SummaryNote {
  sale: object;
  actionIds: readonly string[];
  changeDue: number;
}

export interface OpenSummary {
  choose(actionIds: readonly string[]): void;
  close(): void;
}

/** Remembers the summary pages that are open, so that the reload of one drops neither its receipt nor the change. */
@Injectable({ providedIn: 'root' })
export class OpenSummaries {
  readonly #injector = inject(Injector);
  readonly #notes = new LeftNotes<SummaryNote>(LocalKey.OpenSummaries);

  open({ sale, ...rest }: SummaryNote): OpenSummary {
    let last = this.#notes.leave({ sale: Utilities.getObjectCopy(sale), ...rest });
    return {
      choose: (actionIds) => {
        last = last.then((note) => this.#notes.update(note, { actionIds }));
      },
      close: () => void last.then((note) => this.#notes.drop(note)),
    };
  }

  /** Does what the summary of a window that was reloaded, or died, had still to do. */
  async endLeftovers(): Promise<void> {
    for await (const note of this.#notes.takeOver()) {
      const { SummaryEnd } = await import('./summary-end');
      // Dropped first: the history can send a receipt again, but nobody can take one back.
      await this.#notes.drop(note);
      this.#injector.get(SummaryEnd).run(note);
    }
  }
}
