import { computed, effect, inject, Injectable, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import { OpenSummaries } from '../summary/open-summaries';
import { ActionsAfterSave } from './actions-after-save';
import { type OfferedAction, registerActionsForTransaction } from './offered-actions';

/** The automated actions that one screen offers for a saved transaction, and runs as it is left. */
@Injectable()
export class ChosenActions {
  readonly #run = inject(ActionsAfterSave);
  readonly #state = inject(StateProvider);
  readonly #summaries = inject(OpenSummaries);
  readonly #actions = signal<OfferedAction[]>([]);

  readonly actions = this.#actions.asReadonly();
  readonly selectedIds = computed(() => this.#actions().flatMap(({ Id, Selected }) => (Selected ? Id : [])));
  readonly selectedActionsCount = computed(() => this.selectedIds().length);

  constructor() {
    effect(() => this.#summaries.choose(this.selectedIds()));
  }

  /** What the cashier has switched off stays off. */
  refreshActions(transaction: Transaction, { converting = false } = {}): void {
    const declined = this.#actions().flatMap(({ Id, Selected }) => (Selected ? [] : Id));
    this.#actions.set(registerActionsForTransaction(transaction, converting, this.#state));
    this.#switch(false, (id) => declined.includes(id));
  }

  selectionToggleChanged(selected: boolean): void {
    this.#switch(selected, () => true);
  }

  actionSelectionChange(actionId: string, selected: boolean): void {
    this.#switch(selected, (id) => id === actionId);
  }

  /** The transaction no longer stands, so not even the enforced actions run. */
  withdraw(): void {
    this.#actions.update((actions) => actions.map((action) => ({ ...action, Selected: false })));
  }

  /** As the screen is left. Only the first call counts, and nobody waits for the run. */
  runSelectedActions(transaction: Transaction): void {
    this.#summaries.choose(this.selectedIds());
    void this.#summaries.close()?.then((note) => this.#run.end(note, transaction));
  }

  #switch(Selected: boolean, isMeant: (actionId: string) => boolean): void {
    this.#actions.update((actions) =>
      actions.map((action) => (!action.BooleanValue && isMeant(action.Id) ? { ...action, Selected } : action)),
    );
  }
}
