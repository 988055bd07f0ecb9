import { inject, Injectable } from '@angular/core';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { SavedTransactions } from './saved-transactions';

/** What a collection sets off. A transaction completes only once. */
export function collectionTriggers(
  { FullyCollected, IsCompleted }: Transaction,
  { wasCompleted = false } = {},
): TriggerAction[] {
  return [
    ...(FullyCollected ? [TriggerAction.ALL_ITEMS_COLLECTION] : []),
    TriggerAction.ITEM_COLLECTION,
    ...(IsCompleted && !wasCompleted ? [TriggerAction.TRANSACTION_COMPLETION] : []),
  ];
}

/** Runs the register's actions on what was just stored, and stores what they mark as done or collected. */
@Injectable({ providedIn: 'root' })
export class EventActions {
  readonly #actions = inject(ActionsProvider);
  readonly #saved = inject(SavedTransactions);

  /** For an event that the pay page is yet to store. */
  announce(transaction: Transaction, triggers: readonly TriggerAction[]): void {
    for (const trigger of triggers) this.#actions.processAllRegisterTransactionActionsByTrigger(trigger, transaction);
  }

  /** Nobody needs to wait for it: an action may ask a question, or leave a printer its time. */
  async run(transaction: Transaction, triggers: readonly TriggerAction[]): Promise<void> {
    const stored = this.#saved.copyOf(transaction);
    let needsSave = false;
    for (const trigger of triggers) {
      await new Promise<void>((onDone) => {
        if (this.#actions.processAllRegisterTransactionActionsByTrigger(trigger, transaction, onDone)) needsSave = true;
      });
    }
    if (!needsSave) return;
    const marked = await this.#saved.submit(transaction, { cloudOnly: true });
    this.#saved.refill(transaction, marked ?? stored);
  }
}
