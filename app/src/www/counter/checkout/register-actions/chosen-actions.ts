import { computed, inject, Injectable, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import { SaleSaver } from '@www/counter/sale/sale-saver';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { type OfferedAction, registerActionsForTransaction, SETTLEMENT_TRIGGERS } from './offered-actions';

/** The automated actions that one screen offers for a saved transaction, and runs as it is left. */
@Injectable()
export class ChosenActions {
  readonly #provider = inject(ActionsProvider);
  readonly #saver = inject(SaleSaver);
  readonly #state = inject(StateProvider);
  readonly #actions = signal<OfferedAction[]>([]);
  readonly #selectedIds = computed(() => this.#actions().flatMap(({ Id, Selected }) => (Selected ? Id : [])));
  #actionsRun = false;

  readonly actions = this.#actions.asReadonly();
  readonly selectedActionsCount = computed(() => this.#selectedIds().length);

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

  /** Only the first call counts. Nobody waits for the run. */
  runSelectedActions(transaction: Transaction): void {
    const ids = this.#selectedIds();
    if (this.#actionsRun || !ids.length) return;
    this.#actionsRun = true;
    const needsSave: boolean = this.#provider.processTransactionActions(transaction, ids, SETTLEMENT_TRIGGERS, {
      // A marking may stand behind a print or a question, so the save waits for the end of the run.
      onDone: () => void (needsSave && this.#saver.submit(transaction)),
    });
  }

  #switch(Selected: boolean, isMeant: (actionId: string) => boolean): void {
    this.#actions.update((actions) =>
      actions.map((action) => (!action.BooleanValue && isMeant(action.Id) ? { ...action, Selected } : action)),
    );
  }
}
