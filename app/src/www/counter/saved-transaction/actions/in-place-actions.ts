/*
 * Changes or removes a stored order and then brings the caller's object and list into line with
 * the result. Deleting and confirming ask the cashier, and outsourcing asks either a question or
 * the calendar. Reads and saves go through SavedTransactions, while the deletion itself is a call
 * of its own. The caller's transaction is refilled only from what is stored, and toasts tell the
 * outcome. For deleting and confirming, undefined means declined, refused or left, and null that
 * the stored state could not be had, did not fit or was not saved.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { errorMessage } from '@core/utilities/error-message';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { isOriginal, isVoid } from '@model/transaction/what-is-left';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { WaitingMessages } from '@www/messaging/actions/waiting-messages';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { paidForGood } from '../void/refund-offer';
import { EventActions, FIRES } from './event-actions';
import { SavedTransactions } from './saved-transactions';
import { TransactionCalendar } from './transaction-calendar';

const REFUSAL_TOAST_MS = 5000;

/** Deletes, confirms and outsources. Each works on a copy, so a failed save leaves the caller's transaction as it was. */
@Injectable({ providedIn: 'root' })
export class InPlaceActions {
  readonly #state = inject(StateProvider);
  readonly #balances = inject(SpendableBalances);
  readonly #http = inject(HttpServiceProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #actions = inject(EventActions);
  readonly #messages = inject(WaitingMessages);
  readonly #calendar = inject(TransactionCalendar);
  readonly #storeNames = inject(StoreIdToNamePipe);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #busy = inject(Busy);

  /**
   * Checks the payments, asks, checks again and then deletes. The first check makes the warnings
   * fit the stored order, and the second covers the time that the question was open. On success
   * the rows are taken out of `list` itself.
   */
  async delete(shown: Transaction, list: Transaction[]): Promise<Transaction | null | undefined> {
    this.#log.log('Deleting the transaction');
    this.#log.log(['transaction: ', shown]);
    const stillFits = this.#dialogs.noteOccasion();
    if (!(await this.#isPaidAsShown(shown, { forEdit: true }))) return null;
    // The first check waits for the back-end. If the cashier has moved on meanwhile, a question
    // about this order would come up in the wrong place.
    if (!stillFits()) {
      this.#toasts.toast(`You had gone on, so ${shown.TransactionIds} was not deleted.`);
      return undefined;
    }
    const question = `Are you sure you want to delete ${shown.TransactionIds} permanently?`;
    const text = [question, ...warningsOf(shown)].join('<br><br>');
    if (!(await this.#ask('Delete Transaction Permanently', text, 'Yes, delete permanently'))) return undefined;
    if (!(await this.#isPaidAsShown(shown))) return null;

    const call = this.#http.send({ method: 'POST', path: 'transactions/DeleteTransaction', body: shown });
    const outcome = await this.#busy.during(call);
    // Anything but an answer leaves the list and the unsaved data alone. Only a refusal brings a
    // reason to show; the other cases get a fixed text.
    if (outcome?.kind !== 'answered') {
      const failure =
        outcome?.kind === 'refused' ? errorMessage(outcome.error) : 'The transaction could not be deleted.';
      this.#toasts.toastError(failure, '', REFUSAL_TOAST_MS);
      return undefined;
    }

    // Negated for the check, since deleting undoes what was given: a credit of 19.5 is checked as
    // a change of -19.5.
    const { credit, points } = givenBy(shown);
    // What it had given goes with it, and may be spent by now.
    void this.#balances.check({ contactId: shown.Customer?.ContactId, credit: -credit, points: -points }, shown);
    // Not awaited, so following up on what the customer was told does not delay the deletion's own
    // steps.
    if (shown.told) void this.#messages.follow(shown, shown.told, { times: {}, isGone: true });
    await this.#saved.discardUnsaved(shown);
    this.#log.log('Transaction permanently deleted');
    this.#toasts.toast('Transaction permanently deleted');
    // With an original go the void rows that share its TransactionIds. Deleting the void alone
    // leaves the original in the list.
    const isGone = (row: Transaction) =>
      row.TransactionId === shown.TransactionId ||
      (isOriginal(shown) && isVoid(row) && row.TransactionIds === shown.TransactionIds);
    // `filter` has made an array of its own, so splicing cannot make the loop skip a row. The list
    // is changed in place because the caller holds on to it.
    for (const row of list.filter(isGone)) list.splice(list.indexOf(row), 1);
    this.#saved.publish();
    return shown;
  }

  /** Payments that the cashier has not seen would be lost with the transaction, and its reminder may have been moved. */
  async #isPaidAsShown(shown: Transaction, { forEdit = false } = {}): Promise<boolean> {
    const stored = await this.#saved.reload(shown.TransactionId, { forEdit });
    if (!stored) return false;
    // An equal revision means that nothing was stored since, so the totals need no comparing.
    if (stored.Revision === shown.Revision) return true;
    // Compared in cents, so that sums such as 0.1 + 0.2 and 0.3 count as equal.
    const isPaidAsShown = roundToCents(stored.TotalPaid) === roundToCents(shown.TotalPaid);
    // Done before the verdict: the cashier sees the new payment if the deletion stops, and the
    // request carries the stored state if it goes on. A change that leaves the total alone does
    // not stop it.
    this.#saved.refill(shown, stored);
    if (isPaidAsShown) return true;
    this.#toasts.toastError(`${stored.TransactionIds} was paid on another device, and has not been deleted.`);
    return false;
  }

  async confirm(shown: Transaction): Promise<Transaction | null | undefined> {
    const question = `Are you sure you want to confirm ${shown.TransactionIds} ?`;
    return (await this.#ask('Confirm Transaction', question, 'Yes, confirm')) ? this.confirmAgreed(shown) : undefined;
  }

  /** Without the question. */
  async confirmAgreed(shown: Transaction): Promise<Transaction | null | undefined> {
    const working = await this.#saved.latest(shown);
    if (!working) return null;
    if (this.#saved.refuseWithdrawn(shown, working)) return undefined;
    // Its customer has been told by another till.
    if (working.Confirmed) return shown;
    // Confirms the working copy. Until the save has succeeded, `shown` stays unconfirmed and no
    // message goes out.
    const saved = await this.#saved.written(working.confirmTransaction());
    if (!saved) {
      await this.#saved.showStored(shown);
      return null;
    }
    this.#saved.refill(shown, saved);
    // Started after the refill, since the actions work on `shown`. Not awaited, because one of
    // them may ask a question.
    void this.#actions.run(shown, FIRES.confirmed());
    return shown;
  }

  /**
   * The order's own store as the target means that the work comes back.
   */
  outsource(shown: Transaction, storeId: string): Promise<void> {
    return storeId === shown.StoreId ? this.#returnToOwner(shown) : this.#sendOut(shown, storeId);
  }

  async #returnToOwner(shown: Transaction): Promise<void> {
    const question = 'Are you sure you want to return outsourced transaction';
    if (!(await this.#ask('Return outsourced transaction', question, 'Yes return'))) return;

    // Fetched after the answer, so that changes stored while the question was open are not
    // overwritten.
    const working = await this.#saved.latest(shown);
    if (!working || this.#saved.refuseWithdrawn(shown, working)) return;
    working.addEditHistory();
    working.OutsourcedStoreId = null;
    await this.#submit(shown, working, `returned to ${this.#state.Store?.Name ?? ''}`);
  }

  async #sendOut(shown: Transaction, storeId: string): Promise<void> {
    const working = await this.#saved.latest(shown);
    if (!working || this.#saved.refuseWithdrawn(shown, working)) return;
    // The calendar writes its choice into the working copy, so the store has to be read from there
    // afterwards. No store set means cancelled; a store that is set without a confirmed slot ends
    // without a save or a message. In both cases `shown` is untouched.
    const isChosen = await this.#calendar.pickOutsourcingSlot(working, storeId);
    if (!working.OutsourcedStoreId) {
      this.#toasts.toast('Outsourcing cancelled. Current store selected.');
    } else if (isChosen) {
      await this.#submit(shown, working, `outsourced to ${this.#storeNames.transform(working.OutsourcedStoreId)}`);
    }
  }

  async #submit(shown: Transaction, working: Transaction, whatHappened: string): Promise<void> {
    const saved = await this.#saved.submit(working, { cloudOnly: true });
    // After a failed save the caller gets to see the stored state, and no success is announced.
    if (!saved) return this.#saved.showStored(shown);
    this.#saved.refill(shown, saved);
    this.#toasts.toast(`${shown.TransactionIds} ${whatHappened}`);
  }

  #ask(title: string, text: string, yes: string): Promise<boolean> {
    return this.#dialogs.confirm({ title, text, yes });
  }
}

/** What the cashier has to know before they delete it, and how it can be put right. */
function warningsOf(sale: Transaction): string[] {
  // Empty for a withdrawn sale, so the warning about its payments drops out. The names are escaped
  // further down because the dialog's text is joined with HTML line breaks.
  const methods = sale.isWithdrawn ? '' : paidForGood(sale);
  // 'Returned', 'Voided' or false. It decides which half of the warnings can apply: those about
  // credit, cards and the order's status need it, the one about a remaining return needs its
  // absence.
  const status = sale.isRefund ? 'Returned' : isVoid(sale) && 'Voided';
  const { credit, points } = givenBy(sale);
  const warnings = [
    methods &&
      `What was paid by ${escapeHtml(methods)} is not given back, and nothing is left to refund it from. To give it back, refund or void the transaction instead.`,
    status &&
      Math.max(credit, points) > 0 &&
      'The in-store credit or points that it has given back are taken from the customer again.',
    status &&
      sale.Payments.some(({ ProcessorRef }) => ProcessorRef) &&
      'What was refunded to a card stays with the customer, who would have to pay it again.',
    status &&
      `To work on the order itself again, delete its status "${status}", too: open the order and press its last status.`,
    !status &&
      sale.IsReturned &&
      'This does not delete its return. As long as that is in the books, so is the money that was given back.',
  ];
  // A condition that failed leaves false, undefined or an empty string in the list. Each becomes
  // an empty array, which `flatMap` flattens away.
  return warnings.flatMap((text) => text || []);
}

/**
 * What the sale has booked to the customer as credit and points. The warning is shown when either
 * sum is above zero, and the balance check takes both with the sign turned.
 */
function givenBy({ InStoreCredits, LoyaltyPoints }: Transaction) {
  return {
    credit: sumOf(InStoreCredits, ({ Amount }) => Amount),
    points: sumOf(LoyaltyPoints, ({ Points }) => Points),
  };
}
