import { inject, Injectable, Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { CallOutcome } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { roundToCents } from '@model/transaction/line-amounts';
import { dropRefundNote } from '@model/transaction/statuses/till-notes';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import type { ReturnedSale } from '@model/transaction/transaction-fields';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { noteReturn } from '@model/transaction/what-is-left';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { NewerVersion } from '@www/payments/gate/newer-version';

const NOT_MARKED_TOAST_MS = 10_000;

interface Marking {
  returned: ReturnedSale;
  /** The original as the cart has it, for when the back-end cannot be asked. */
  inHand: Transaction | undefined;
  sale: Transaction;
  broughtBack: readonly TransactionDetail[];
}

/** A return takes two saves: its own, and that of the sale it returns, which could otherwise be refunded again. */
@Injectable({ providedIn: 'root' })
export class ReturnedOriginal {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #injector = inject(Injector);
  readonly #interrupted = inject(InterruptedWork);
  readonly #log = inject(LogProvider);
  readonly #newerVersion = inject(NewerVersion);
  readonly #saved = inject(SavedTransactions);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /**
   * A return may have waited in the cart, so its original is read again before the first payout. `over`: another till
   * has taken it back, repriced it or deleted it, and the return must be dropped. The cashier has been told of any but `open`.
   */
  async check(sale: Transaction): Promise<'open' | 'unsent' | 'over'> {
    const { returnedSale: returned, Payments } = sale;
    if (!returned) return 'open';
    const original = await this.#busy.during(this.#read(returned));
    if (original === 'unsent') return original;
    if (original === 'unknown') return 'open';
    if (original && !original.isReversed && (Payments.length || !isRepriced(original, returned))) {
      // Once a part is paid out, another till may have given back some of the rest.
      returned.paid = original.TotalPaid;
      // Card refunds are made against its payments, also when the return was resumed after a reload.
      if (this.#state.currentTransaction === sale) {
        this.#state.putInHand({ currentTransaction: sale, returnOrRefundingTransaction: asReturned(original) });
        sale.refreshCalculations();
      }
    } else if (!Payments.length) {
      this.#tell(returned, `has been ${fateOf(original)} on another device. Nothing was paid out.`);
      return 'over';
    }
    return 'open';
  }

  /**
   * Also takes off the note of its payout, which is now on the return.
   * @param broughtBack the return's lines as the cashier left them: the stored ones no longer tell where they come from
   */
  async mark(sale: Transaction, broughtBack = sale.TransactionDetails): Promise<void> {
    const { returnedSale: returned } = sale;
    if (!returned) return;
    // Read now, because the summary page clears it.
    const inHand = this.#state.returnOrRefundingTransaction;
    const warning = {
      title: 'Return interrupted',
      text: `The return of ${returned.number} was saved. The window closed while ${returned.number} was being marked as returned: do not refund it again.`,
    };
    const save = () => this.#busy.during(this.#saveAsReturned({ returned, inHand, sale, broughtBack }));
    if (await this.#interrupted.during(warning, save).catch((error: unknown) => this.#log.handleError(error))) return;
    const text = `The return was saved, but ${returned.number} could not be marked as returned. Do not refund it again.`;
    this.#toasts.toastError(text, '', NOT_MARKED_TOAST_MS);
  }

  async #saveAsReturned(work: Marking): Promise<boolean> {
    const { returned, inHand } = work;
    const original = await this.#read(returned);
    if (typeof original === 'string') return !!inHand && (await this.#store(inHand, work)) === 'answered';
    if (original && !original.isReversed) {
      const kind = await this.#store(original, work);
      return kind === 'conflict' ? this.#saveAsReturned(work) : kind === 'answered';
    }
    this.#tell(
      returned,
      `was also ${fateOf(original)} on another device. Please check that it was not refunded twice.`,
    );
    return true;
  }

  async #store(original: Transaction, { sale, broughtBack }: Marking): Promise<CallOutcome<unknown>['kind']> {
    const wasDone = original.hasStatus(TransactionStatusCode.DONE);
    // Once queued, it is put on a stored version that still has the note.
    original.knownRefund = sale.knownRefund;
    dropRefundNote(original, sale.knownRefund);
    noteReturn(asReturned(original), broughtBack);
    original.refreshCalculations();
    if (!original.isWithdrawn) original.normaliseStatuses();
    let { kind } = await original.saveWithOutcome();
    // The till may have learnt from this very save that it is offline, and then has a queue for it.
    if (kind === 'notReached' && !this.#connection.IsOnline) ({ kind } = await original.saveWithOutcome());
    if (kind !== 'answered') return kind;
    void this.#runActions(original, wasDone).catch((error: unknown) => this.#log.handleError(error));
    return kind;
  }

  async #runActions(original: Transaction, wasDone: boolean): Promise<void> {
    const { EventActions, FIRES } = await import('@www/counter/saved-transaction/actions/event-actions');
    await this.#injector.get(EventActions).run(original, FIRES.goodsTakenOff(original, { wasDone }));
  }

  /** Undefined when it has been deleted. */
  async #read({ transactionId }: ReturnedSale): Promise<Transaction | undefined | 'unknown' | 'unsent'> {
    const rows = await this.#newerVersion.read([{ TransactionId: transactionId }]);
    if (!Array.isArray(rows)) return rows === 'unsent' ? rows : 'unknown';
    return rows.length ? this.#saved.open(rows[0]) : undefined;
  }

  #tell({ number }: ReturnedSale, news: string): void {
    this.#dialogs.showWarning('Transaction changed', escapeHtml(`${number} ${news}`));
  }
}

/** An edit that takes a line or a payment off has paid that back already. */
function isRepriced(original: Transaction, { total, paid = 0 }: ReturnedSale): boolean {
  const { TotalCalculatedIncludingTax: now, TotalPaid } = original;
  return roundToCents(total ?? now) !== roundToCents(now) || roundToCents(TotalPaid) < roundToCents(paid);
}

function fateOf(original: Transaction | undefined): string {
  if (!original) return 'deleted';
  if (!original.isReversed) return 'changed';
  return original.IsVoided ? 'voided' : 'returned';
}

function asReturned(original: Transaction): Transaction {
  if (!original.IsReturned) original.addStatus(TransactionStatusCode.RETURNED);
  return original;
}
