/*
 * Finishes a summary from its note alone: the sale's data goes into a new model object, the chosen
 * actions start on that, and the change due is shown last.
 */
import { inject, Injectable } from '@angular/core';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { ActionRun } from '../register-actions/action-run';
import { ChangeDue } from '../tender/change-due';
import type { SummaryNote } from './open-summaries';

@Injectable({ providedIn: 'root' })
export class SummaryEnd {
  readonly #changeDue = inject(ChangeDue);
  readonly #factory = inject(ModelFactory);
  readonly #run = inject(ActionRun);

  run({ sale, actionIds, changeDue }: SummaryNote): void {
    // Nothing is awaited here.
    this.#run.start(filled(this.#factory.createTransaction(), sale), actionIds);
    this.#changeDue.show(changeDue);
  }
}
