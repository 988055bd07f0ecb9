/*
 * Takes a sale from the cashier's click to a stored counter transaction. The sale is reloaded and
 * its ledger rows are read first; then the cashier is asked, the card is refunded if chosen, the
 * sale is saved as voided with a note of what is still to do, and the counter transaction is
 * saved. The order matters because a refund cannot be undone and the two saves can fail
 * separately. While the note stands, voiding the sale again skips the question and the refund and
 * goes straight to the last steps.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { newGuid } from '@core/utilities/guid';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { LedgerSource } from '@model/transaction/payments/sale-ledger';
import { noteVoid } from '@model/transaction/statuses/till-notes';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { AnnouncedRefunds } from '@www/payments/charging/announced-refunds';
import { CardAttempts } from '@www/payments/charging/card-attempts';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { firstValueFrom } from 'rxjs';
import { SavedTransactions } from '../actions/saved-transactions';
import { ConfirmVoid, type VoidChoice, type VoidQuestion } from './confirm-void';
import { counterTransactionOf, stockAfter } from './counter-transaction';
import {
  cardPaymentsVoidWillNotRefund,
  paidByHand,
  type RefundOffer,
  refundOfferOf,
  wayToRefund,
} from './refund-offer';
import { type Refund, VoidRefund } from './void-refund';
import { interruptedVoid, VoidSaves } from './void-saves';

const WARNING_TOAST_MS = 8000;
/** Long enough to write a refund's reference down. */
const REFERENCE_TOAST_MS = 15_000;

/**
 * Both lists are required here, so a sale without rows has to pass empty lists.
 */
type TransactionLedgerRows = Required<LedgerSource>;

/**
 * `shown` is the caller's object, which is refreshed in place, while `sale` is the reloaded copy
 * that gets changed and saved. `list` receives the counter transaction. `refund` is absent after a
 * plain void and when an earlier void is being finished.
 */
interface ConfirmedVoid {
  shown: Transaction;
  sale: Transaction;
  ledgerRows: TransactionLedgerRows;
  list: Transaction[];
  refund?: Refund;
}

/** Voids a sale: refunds the card if asked to, marks the sale, then saves its counter transaction. */
@Injectable({ providedIn: 'root' })
export class TransactionVoider {
  readonly #state = inject(StateProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #saves = inject(VoidSaves);
  readonly #refunds = inject(VoidRefund);
  readonly #announced = inject(AnnouncedRefunds);
  readonly #attempts = inject(CardAttempts);
  readonly #balances = inject(SpendableBalances);
  readonly #interrupted = inject(InterruptedWork);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #log = inject(LogProvider);
  readonly #busy = inject(Busy);
  /** A double click must not ask, and refund, twice. */
  readonly #underWay = new Set<string>();

  /** Null when the void could not begin; undefined when it was cancelled or failed later. */
  async void(shown: Transaction, list: Transaction[], refundLimitMs: number): Promise<Transaction | null | undefined> {
    // Checked and entered before the first await, so a second click cannot slip in between. The id
    // is the key, so another copy of the same sale is stopped as well.
    if (this.#underWay.has(shown.TransactionId)) return null;
    this.#underWay.add(shown.TransactionId);
    try {
      // The await is needed: returning the bare promise would run the `finally` at once and
      // release the id while the void was still going on.
      return await this.#void(shown, list, refundLimitMs);
    } finally {
      this.#underWay.delete(shown.TransactionId);
    }
  }

  async #void(shown: Transaction, list: Transaction[], refundLimitMs: number): Promise<Transaction | null | undefined> {
    this.#log.log('Voiding the transaction');
    this.#log.log(['transaction: ', shown]);
    // Taken before the first await, so that it stands for the page on which the cashier asked.
    const stillFits = this.#dialogs.noteOccasion();
    const sale = await this.#reloadVoidable(shown);
    const ledgerRows = sale && (await this.#loadLedgerRowsToReverse(sale));
    if (!sale || !ledgerRows) return null;
    // The sale is already voided here, so neither the page check nor the question applies. A
    // refund made earlier is known from its note.
    if (sale.isVoidUnfinished) return this.#finish({ shown, sale, ledgerRows, list });

    if (!stillFits()) {
      this.#toasts.toast(`You had gone on, so ${sale.TransactionIds} was not voided.`);
      return undefined;
    }
    const mayRefund = this.#state.currentStoreUser?.Role?.canRefund;
    // Without the right there is no offer, so the question names the card methods as not refunded.
    const offer = mayRefund ? refundOfferOf(sale, this.#state.PaymentProcessors) : undefined;
    const choice = await this.#confirmVoid(sale, offer);
    if (!choice) return undefined;

    const complete = (refund?: Refund) =>
      this.#interrupted.during(interruptedVoid(sale), () => this.#complete({ shown, sale, ledgerRows, list, refund }));
    if (choice === 'refund' && offer) {
      // Another till may have voided or changed it while the question was open, and a refund cannot be taken back.
      const latest = await this.#saved.reload(sale.TransactionId);
      if (!latest || this.#saved.refuseReversed(shown, latest)) return null;
      // The offer and the ledger rows may be out of date, so all is read and asked anew. This
      // calls `#void` because `void` would find the id under way and return null.
      if (latest.Revision !== sale.Revision) return this.#void(shown, list, refundLimitMs);
      // A refund is passed as a negative amount: an offer of 19.50 becomes -19.50.
      return this.#attempts.during(offer.method, -offer.total, async () => {
        const refund = await this.#refunds.refundBeforeVoid(sale, offer, refundLimitMs);
        // Without a completed refund the sale is not marked, so it stays as it was and can be
        // voided later.
        return refund ? complete(refund) : undefined;
      });
    }
    return (await this.#announced.mayVoid(sale)) ? complete() : undefined;
  }

  async #complete(confirmed: ConfirmedVoid): Promise<Transaction | undefined> {
    const { shown, sale, list, refund } = confirmed;
    sale.addStatus(TransactionStatusCode.VOIDED);
    // Saved together with the status, so a till that stops after this save leaves behind what is
    // needed to finish. The id is made here once, so later tries store the same counter
    // transaction instead of a second one.
    noteVoid(sale, {
      counterTransactionId: newGuid(),
      registerId: this.#state.currentRegister?.RegisterId ?? '',
      refundReference: refund?.reference,
    });
    if (await this.#saveVoided(shown, sale, refund)) return this.#finish(confirmed);
    // The status was added to `sale` before the save failed, so what the cashier sees is taken
    // from the store again.
    await this.#saved.showStored(shown, list);
    return undefined;
  }

  /** Also for a void that went no further than its first save. */
  async #finish({ shown, sale, ledgerRows, list, refund }: ConfirmedVoid): Promise<Transaction> {
    // The receipt is at hand only in the run that made the refund. When an earlier void is
    // finished it is missing, while the reference still comes from the note.
    const counter = counterTransactionOf(sale, ledgerRows, refund?.receipt);
    // The note is cleared only after the counter transaction is stored; otherwise the void could
    // not be finished by trying again.
    if (await this.#saveCounter(counter, list, refund)) await this.#noteFinished(shown);
    await this.#saved.discardUnsaved(sale);
    // Returned even if the counter transaction failed, since the sale itself is voided.
    return shown;
  }

  async #reloadVoidable(shown: Transaction): Promise<Transaction | null> {
    const sale = await this.#saved.reload(shown.TransactionId, { forEdit: true });
    if (!sale) return null;
    // An unfinished void is let through although the sale is already voided; other reversed sales
    // are refused.
    if (sale.isVoidUnfinished) this.#saved.refill(shown, sale);
    else if (this.#saved.refuseReversed(shown, sale)) return null;
    if (!sale.IsDone || this.#state.currentStoreUser?.Role?.canVoidAfterMarkingDone) return sale;
    this.#toasts.toastError(
      'You do not have permission to void transactions marked done. Please contact your administrator.',
    );
    return null;
  }

  async #loadLedgerRowsToReverse(sale: Transaction): Promise<TransactionLedgerRows | null> {
    // Without a customer there is no balance to restore, so the request is skipped and a failing
    // one cannot block the void.
    if (!sale.CustomerId) return { InStoreCredits: [], LoyaltyPoints: [] };
    const path = `Transactions/GetLedgerRowsByTransactionId?${toQuery({ transactionId: sale.TransactionId })}`;
    const outcome = await this.#busy.during(this.#http.send<TransactionLedgerRows>({ method: 'GET', path }));
    // No answer and an answer without rows both stop the void. Going on would take back the
    // payments but leave credit and points as they were.
    if (outcome?.kind === 'answered' && outcome.reply) return outcome.reply;
    this.#toasts.toastError(
      "Unable to read this transaction's in-store credit and loyalty points. The transaction has not been voided.",
    );
    return null;
  }

  #confirmVoid(sale: Transaction, offer?: RefundOffer): Promise<VoidChoice | undefined> {
    const data: VoidQuestion = {
      transactionIds: sale.TransactionIds,
      offerRefund: !!offer,
      refundAmount: offer?.total ?? 0,
      unrefundedMethods: cardPaymentsVoidWillNotRefund(sale, offer),
      wayToRefund: wayToRefund(sale, this.#state.currentStoreUser?.Role),
      toGiveBack: paidByHand(sale).map(
        ({ name, amount }) => `${this.#utilities.formatCurrency(amount, true)} by ${name}`,
      ),
    };
    // Gives undefined when the dialog is closed without a choice, which the caller takes as a
    // cancel.
    return firstValueFrom(this.#dialogs.openDialog<ConfirmVoid, VoidChoice>(ConfirmVoid, { data }).afterClosed());
  }

  async #saveVoided(shown: Transaction, sale: Transaction, refund?: Refund): Promise<boolean> {
    const saved = await this.#saves.save(sale);
    if (saved) {
      this.#saved.refill(shown, saved);
    } else if (refund) {
      // The money has gone back although the sale is not voided, so the text steers the next try
      // away from a second refund.
      const text = `${this.#wentThrough(refund)} but the void could not be saved. Retry the void and choose "Void only" - do not refund the card again.`;
      this.#toasts.toastError(text, '', REFERENCE_TOAST_MS);
    } else {
      this.#toasts.toastError('Error voiding transaction.');
    }
    return !!saved;
  }

  async #saveCounter(counter: Transaction, list: Transaction[], refund?: Refund): Promise<boolean> {
    // Credit or points that the sale had given may be spent by now.
    const spending = this.#balances.spending(counter);
    const saved = await this.#saves.save(counter, '?backDate=true');
    if (!saved) {
      const failure = 'Void saved, but the counter transaction failed - in-store credit/loyalty was NOT restored.';
      const which = ` Void ${counter.TransactionIds} again to finish it.`;
      const note = refund ? ` ${this.#wentThrough(refund)} - keep the reference, nothing else records it.` : '';
      // With a refund the message stays for 15 seconds instead of 8, so that the reference can be
      // copied.
      this.#toasts.toastError(failure + which + note, '', refund ? REFERENCE_TOAST_MS : WARNING_TOAST_MS);
      return false;
    }
    this.#log.log('Transaction voided');
    this.#toasts.toast('Transaction voided');
    const stored = this.#saved.copyOf(saved);
    // Not awaited, so the void does not wait for this check.
    void this.#balances.check(spending, stored);
    // Another till may have stored it before.
    if (!list.some(({ TransactionId }) => TransactionId === stored.TransactionId)) {
      // Done only when the counter transaction is new to the list, so finishing a void again
      // neither sets the stock nor adds the entry twice.
      this.#showStock(stockAfter(counter), list);
      list.push(stored);
    }
    this.#saved.publish();
    return true;
  }

  /** When this fails, "Void" goes on being offered, and finds the counter transaction stored. */
  async #noteFinished(shown: Transaction): Promise<void> {
    const voided = await this.#saved.open(shown);
    // Without details this replaces the note of unfinished work, after which the sale no longer
    // counts as half voided.
    noteVoid(voided);
    const { reply } = await this.#busy.during(voided.saveWithOutcome({ cloudOnly: true }));
    if (reply) this.#saved.refill(shown, reply);
    else await this.#saved.showStored(shown);
  }

  /**
   * The same item can be held as separate objects by the store and by listed sales, so all of them
   * are set. The map holds final stocks, not differences, so setting one object twice does no
   * harm. Items not in the map keep their stock.
   */
  #showStock(stock: ReadonlyMap<string, number>, list: readonly Transaction[]): void {
    const listed = list.flatMap(({ TransactionDetails }) => TransactionDetails.map(({ Item }) => Item));
    const inStore = [...stock.keys()].flatMap((itemId) => this.#state.Store?.getItem(itemId) ?? []);
    for (const item of [...inStore, ...listed]) item.Stock = stock.get(item.ItemId) ?? item.Stock;
  }

  /**
   * Has no full stop, because both messages that use it continue the sentence.
   */
  #wentThrough({ total, reference }: Refund): string {
    return `The card refund of ${this.#utilities.formatCurrency(total, true)} went through (reference ${reference})`;
  }
}
