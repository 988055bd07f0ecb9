/*
 * Records processing and collection on a saved transaction and tells the triggers about it. The
 * recording methods work on a copy brought up to date first, stop when that copy turns out to be
 * withdrawn, change it and save it. Only after the save is the transaction on screen refreshed and
 * are the trigger actions started, so a failed save leaves the screen as it was. `processAll` and
 * `collectAll` share `#handBack` for that last part, while `processUnits` also passes on the list
 * it was given. Collection may end in the cart instead, when money is still due.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { refreshKeptStop } from '@core/state/kept-route';
import { StateProvider } from '@core/state/state-provider';
import { NameValue } from '@core/utilities/name-value';
import type { StoreUser } from '@model/access/store-user';
import { TriggerAction } from '@model/templates/trigger-action';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { CartOpener } from '../cart/cart-opener';
import { EventActions, FIRES } from './event-actions';
import { SavedTransactions } from './saved-transactions';

/** Such a step is skipped where it has been taken. Where that is everywhere, nothing would be recorded. */
export const USED_UP = 'This step can be used only once, and has been.';

/** The answer of the processing dialog. */
export interface ProcessDialogResult {
  /** A percentage, or the `ProcessLabelId` of one of the store's steps. */
  percentOrLabel: number | string;
  notes: string;
  doneByUser: StoreUser | undefined;
}

/** One unit of a line: `Id` is the line's `TransactionDetailId` and `Key` the unit's number. */
export type UnitSelection = NameValue & { Id?: string };

/**
 * The unit number travels as text in `Key`, and `addProcesses` turns it back with `Number`. Unit 2
 * of line `a` gives `Key` '2' and `Id` 'a'.
 */
export function unitSelection({ TransactionDetailId: Id }: TransactionDetail, unit: number, Name = ''): UnitSelection {
  return Object.assign(new NameValue({ Key: `${unit}`, Name }), { Id });
}

/** Records processing and collection on the back-end's latest copy, so that another till's change is kept. */
@Injectable({ providedIn: 'root' })
export class WorkRecorder {
  readonly #state = inject(StateProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #actions = inject(EventActions);
  readonly #cart = inject(CartOpener);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);

  /**
   * Resolves to a copy of what was stored, to null when the latest copy or the save was not to be
   * had, and to undefined when there was nothing to record.
   */
  async processAll(shown: Transaction, result: ProcessDialogResult): Promise<Transaction | null | undefined> {
    const { percent, label } = this.stepOf(result);
    this.#log.log(`Processing transaction...${percent}%`);
    // A transaction already done on screen needs no fetch, as it cannot get past the checks below.
    const working = shown.IsDone ? shown : await this.#saved.latest(shown);
    if (!working) return null;
    if (this.#saved.refuseWithdrawn(shown, working)) return undefined;
    // Another device may have been first. Done again, the customer would be told again.
    if (working.IsDone) {
      this.#toasts.toast('This transaction is already completed');
      return undefined;
    }

    if (working.isLabelUsedUp(label?.ProcessLabelId)) {
      this.#toasts.toastError(USED_UP);
      return undefined;
    }
    // Only the working copy is marked. `shown` is refilled in `#handBack`, once the save has
    // succeeded.
    working.markProcessed(percent, result.notes, label?.ProcessLabelId ?? '', result.doneByUser);
    return this.#handBack(shown, await this.#saved.submit(working), (stored) => FIRES.allDone(stored));
  }

  async processUnits(
    shown: Transaction,
    result: ProcessDialogResult,
    units: readonly UnitSelection[],
    list?: readonly Transaction[],
  ): Promise<void> {
    const working = await this.#saved.latest(shown);
    if (!working || this.#saved.refuseWithdrawn(shown, working)) return;

    // A step can be recorded on finished work too, but only who finishes it tells the customer.
    const wasDone = working.IsDone;
    // `wasDone` has to be read before this call, which changes the same object and may finish the
    // work.
    if (!this.addProcesses(working, result, units)) return;
    const saved = await this.#saved.save(working, { cloudOnly: true });
    if (!saved) return;
    this.#saved.applySaved(shown, list, saved);
    // Not awaited, so the caller can go on while the triggers run.
    void this.#actions.run(shown, FIRES.unitsDone(shown, { wasDone }));
  }

  async collectAll(
    shown: Transaction,
    notes: string,
    { onlyIfPaid = false } = {},
  ): Promise<Transaction | null | undefined> {
    // Taken before the first await, so that `openToPay` can tell whether another sale was begun
    // during the reload.
    const inHand = this.#state.inHand();
    const reloaded = await this.#saved.reload(shown.TransactionId);
    if (!reloaded) return undefined;
    // Stops without a message. Any balance counts, a negative one too: -5 ends here just as 5
    // does.
    if (onlyIfPaid && (reloaded.TotalDue !== 0 || reloaded.isWithdrawn)) return undefined;
    if (this.#saved.refuseWithdrawn(shown, reloaded)) return undefined;
    if (reloaded.FullyCollected && reloaded.IsCollectedByCustomer) {
      this.#saved.refill(shown, reloaded);
      this.#toasts.toast('This transaction has already been marked as collected.');
      return undefined;
    }

    // Two objects are needed from here on: this one is marked to find out what collection leads
    // to, while `reloaded` still shows the state before.
    const working = this.#saved.copyOf(reloaded);
    working.markCollected(notes);
    // Goods collected in part are saved without payment. With everything collected and 19.5 due,
    // the sale goes to the pay page.
    const mustPay = working.FullyCollected && working.TotalDue !== 0;
    if (mustPay && this.#cart.refuseWhileCardIsCharged()) return undefined;
    if (mustPay) {
      // The cart gets the other copy, marked in the same way, and nothing is submitted here. The
      // triggers fire only if the pay page was reached.
      reloaded.markCollected(notes);
      if (await this.#cart.openToPay(reloaded, inHand)) void this.#actions.fire(working, FIRES.handedOver(working));
      return undefined;
    }
    // `reloaded` is still unmarked on this path, so this is the state before the collection.
    const { IsCompleted: wasCompleted } = reloaded;
    return this.#handBack(shown, await this.#saved.submit(working, { cloudOnly: true }), (stored) =>
      FIRES.handedOver(stored, { wasCompleted }),
    );
  }

  /** False when nothing was to be recorded, which the user has been told. */
  addProcesses(transaction: Transaction, result: ProcessDialogResult, units: readonly UnitSelection[]): boolean {
    const { percent, label } = this.stepOf(result);
    this.#log.log('processTransactionDetail called');
    this.#log.log(['Processing items: ', units]);
    this.#log.log(`Percentage: ${percent}`);
    if (label) this.#log.log(`Label: ${label.Name}: ${label.Percentage}%`);

    // A unit whose line is no longer in the transaction gets an undefined `line`.
    const chosen = units.map(({ Id, Key }) => ({
      line: transaction.TransactionDetails.find(({ TransactionDetailId }) => TransactionDetailId === Id),
      unit: Number(Key),
    }));
    const labelId = label?.ProcessLabelId;
    // `every` is true for an empty list, hence the length check. One unit that can still take the
    // step is enough to go on, and a unit without a line counts as such.
    if (chosen.length && chosen.every(({ line, unit }) => line?.isLabelUsedUp(labelId, unit))) {
      this.#toasts.toastError(USED_UP);
      return false;
    }
    for (const { line, unit } of chosen) {
      line?.addProcess(percent, result.notes, unit, result.doneByUser?.UserId, labelId);
    }
    transaction.refreshAverageProcessed();
    transaction.addProgressOrDoneStatus(result.doneByUser);
    return true;
  }

  /**
   * The type of the answer decides: 50 gives 50 percent and no label, while a string is looked up
   * among the store's steps. An id that is not found gives 0 percent and no label.
   */
  stepOf({ percentOrLabel }: ProcessDialogResult) {
    if (typeof percentOrLabel === 'number') return { percent: percentOrLabel, label: undefined };
    const label = this.#state.Store?.ProcessLabels.find(({ ProcessLabelId }) => ProcessLabelId === percentOrLabel);
    return { percent: label?.Percentage ?? 0, label };
  }

  #handBack(
    shown: Transaction,
    saved: SavedTransaction | null,
    triggersOf: (stored: Transaction) => TriggerAction[],
  ): Transaction | null {
    // Null is passed on before anything on screen is touched. The refill has to come first,
    // because the kept stop and the triggers are worked out from `shown`.
    if (!saved) return null;
    this.#saved.refill(shown, saved);
    refreshKeptStop(this.#state, shown);
    void this.#actions.run(shown, triggersOf(shown));
    return this.#saved.copyOf(saved);
  }
}
