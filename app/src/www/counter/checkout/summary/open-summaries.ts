import { inject, Injectable, Injector } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LeftNotes, type Note } from '@core/storage/left-notes';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { ChangeDue } from '../tender/change-due';

/** What leaving a summary page brings about. */
export interface SummaryNote {
  sale: object;
  actionIds: readonly string[];
  changeDue: number;
}

/** Remembers the summary page that is open, so that its reload drops neither the sale's receipt nor the change. */
@Injectable({ providedIn: 'root' })
export class OpenSummaries {
  readonly #changeDue = inject(ChangeDue);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #notes = new LeftNotes<SummaryNote>(LocalKey.OpenSummaries);
  #open?: Promise<Note<SummaryNote>>;

  /** Comes before the page, which can be reloaded as soon as it appears. */
  async open({ sale, ...rest }: SummaryNote): Promise<void> {
    this.#open = this.#notes.leave({ sale: Utilities.getObjectCopy(sale), ...rest });
    await this.#open;
  }

  choose(actionIds: readonly string[]): void {
    this.#open = this.#open?.then((note) => this.#notes.update(note, { actionIds }));
  }

  close(): void {
    void this.#open?.then((note) => this.#notes.drop(note));
  }

  /** Does what the summary of a window that was reloaded, or died, had still to do. */
  async endLeftovers(): Promise<void> {
    for await (const note of this.#notes.takeOver()) {
      const { ActionsAfterSave } = await import('../register-actions/actions-after-save');
      // Dropped first: the history can send a receipt again, but nobody can take one back.
      await this.#notes.drop(note);
      this.#injector.get(ActionsAfterSave).start(filled(this.#factory.createTransaction(), note.sale), note.actionIds);
      this.#changeDue.show(note.changeDue);
    }
  }
}
