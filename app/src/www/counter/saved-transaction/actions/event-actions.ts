import { inject, Injectable } from '@angular/core';
import { TriggerAction as Trigger } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { untilDone } from '@www/messaging/actions/until-done';
import { SavedTransactions } from './saved-transactions';

interface Before {
  wasDone?: boolean;
  wasCompleted?: boolean;
}
type Fires = (stored: Transaction, before?: Before) => Trigger[];

const completed: Fires = ({ IsCompleted, isWithdrawn }, { wasCompleted } = {}) =>
  IsCompleted && !isWithdrawn && !wasCompleted ? [Trigger.TRANSACTION_COMPLETION] : [];
const done: Fires = ({ IsDone }, { wasDone } = {}) => (IsDone && !wasDone ? [Trigger.TRANSACTION_DONE] : []);

/**
 * Which of the register's actions fire, by the way in which an order was stored. What the cashier has chosen for a sale, or in
 * Select'n Action, runs besides. Nothing fires when an order is voided, deleted, outsourced or corrected, when its booking or
 * trip is moved, nor for ticked orders that are marked as done.
 */
export const FIRES = {
  saleClosed: completed,
  /** An edit or a return may have taken off all that was left to do: the customer can come for the rest. */
  goodsTakenOff: (stored, { wasDone } = {}) => {
    const isWaiting = !stored.IsCollectedByCustomer && !stored.isWithdrawn;
    return !wasDone && stored.hasStatus(Status.DONE) && isWaiting ? [Trigger.TRANSACTION_DONE] : [];
  },
  settled: completed,
  handedOver: (stored, before = {}) => [
    ...(stored.IsCollectedByCustomer ? [Trigger.ALL_ITEMS_COLLECTION] : []),
    Trigger.ITEM_COLLECTION,
    ...completed(stored, before),
  ],
  allDone: (stored, before = {}) => [
    ...done(stored, before),
    Trigger.TRANSACTION_PROCESSED,
    ...completed(stored, before),
  ],
  unitsDone: (stored, before = {}) => [Trigger.TRANSACTION_PROCESSED, ...done(stored, before)],
  labelScanned: done,
  confirmed: () => [Trigger.TRANSACTION_CONFIRMATION],
  dueDateMoved: () => [Trigger.EDIT_CONTINUE_TRANSACTION],
} satisfies Record<string, Fires>;

/** Runs the register's actions for an event on a transaction. Some mark units as done or collected, and save nothing. */
@Injectable({ providedIn: 'root' })
export class EventActions {
  readonly #actions = inject(ActionsProvider);
  readonly #saved = inject(SavedTransactions);

  /** Resolves when they have ended, with whether the transaction needs saving. */
  async fire(transaction: Transaction, triggers: readonly Trigger[]): Promise<boolean> {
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
  async run(transaction: Transaction, triggers: readonly Trigger[]): Promise<void> {
    const stored = this.#saved.copyOf(transaction);
    if (!(await this.fire(transaction, triggers))) return;
    const marked = await this.#saved.submit(transaction, { cloudOnly: true });
    this.#saved.refill(transaction, marked ?? stored);
  }
}
