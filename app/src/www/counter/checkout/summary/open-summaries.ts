import { inject, Injectable, Injector } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { StateProvider } from '@core/state/state-provider';
import { LeftNotes, type Note } from '@core/storage/left-notes';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { SummaryNote } from '../register-actions/actions-after-save';
import { ChangeDue } from '../tender/change-due';

/** Remembers what the open summary page has still to do, so that neither a reload nor a log-out drops the receipt. */
@Injectable({ providedIn: 'root' })
export class OpenSummaries {
  readonly #changeDue = inject(ChangeDue);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #state = inject(StateProvider);
  readonly #notes = new LeftNotes<SummaryNote>(LocalKey.OpenSummaries);
  #open?: Promise<Note<SummaryNote>>;

  /** Comes before the page, which can be reloaded as soon as it appears. */
  async open({ sale, ...rest }: SummaryNote): Promise<void> {
    const userId = this.#state.currentStoreUser?.UserId;
    this.#open = this.#notes.leave({ sale: Utilities.getObjectCopy(sale), userId, ...rest });
    await this.#open;
  }

  choose(actionIds: readonly string[]): void {
    this.#open = this.#open?.then((note) => this.#notes.update(note, { actionIds }));
  }

  /** Gives the note to whoever does what it says. */
  close(): Promise<Note<SummaryNote>> | undefined {
    const open = this.#open;
    this.#open = undefined;
    return open;
  }

  /** Does what the summary of a window that was reloaded, or died, or of a log-in that ended had still to do. */
  async endLeftovers(): Promise<void> {
    for await (const note of this.#notes.takeOver()) {
      const code = await import('../register-actions/actions-after-save').catch(() => undefined);
      // Offline it may not be there.
      if (!code) return this.#notes.letGo(note);
      this.#changeDue.show(note.changeDue);
      void this.#injector.get(code.ActionsAfterSave).end(note, filled(this.#factory.createTransaction(), note.sale));
    }
  }
}
