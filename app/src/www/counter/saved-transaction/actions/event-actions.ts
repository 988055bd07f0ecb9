import { inject, Injectable } from '@angular/core';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { untilDone } from '@www/messaging/actions/until-done';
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

/** Runs the register's actions for an event on a transaction. Some mark units as done or collected, and save nothing. */
@Injectable({ providedIn: 'root' })
export class EventActions {
  readonly #actions = inject(ActionsProvider);
  readonly #saved = inject(SavedTransactions);

  /** Resolves when they have ended, with whether the transaction needs saving. */
  async fire(transaction: Transaction, triggers: readonly TriggerAction[]): Promise<boolean> {
    let needsSave = false;
    for (const trigger of triggers) {
      const hasMarked = await untilDone((onDone) =>
        this.#actions.processAllRegisterTransactionActionsByTrigger(trigger, transaction, onDone),
      );
      needsSave ||= hasMarked;
    }
    return needsSave;
  }

  /** As `fire`, and saves. Nobody needs to wait for it: an action may ask a question, or leave a printer its time. */
  async run(transaction: Transaction, triggers: readonly TriggerAction[]): Promise<void> {
    const stored = this.#saved.copyOf(transaction);
    if (!(await this.fire(transaction, triggers))) return;
    const marked = await this.#saved.submit(transaction, { cloudOnly: true });
    this.#saved.refill(transaction, marked ?? stored);
  }

  /** For an edit or a return, which may have taken off all that was left to do: the customer can come for the rest. */
  tellIfReady(stored: Transaction, { wasDone }: { wasDone: boolean }): void {
    const isReady = !wasDone && stored.hasStatus(Status.DONE) && !stored.IsCollectedByCustomer && !stored.isWithdrawn;
    if (isReady) void this.run(stored, [TriggerAction.TRANSACTION_DONE]);
  }
}
