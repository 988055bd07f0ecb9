import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { numeric, sumOf, toCents } from '@model/transaction/line-amounts';
import { comesBack } from '@model/transaction/progress';
import { dropRefundNote, notePartReturn } from '@model/transaction/statuses/till-notes';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import type { ReturnedSale } from '@model/transaction/transaction-fields';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { AppointmentMessages } from '@www/messaging/actions/appointment-messages';
import { NewerVersion } from '@www/payments/gate/newer-version';

const NOT_MARKED_TOAST_MS = 10_000;

/** A return takes two saves: its own, and that of the sale it returns, which could otherwise be refunded again. */
@Injectable({ providedIn: 'root' })
export class ReturnedOriginal {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #interrupted = inject(InterruptedWork);
  readonly #log = inject(LogProvider);
  readonly #messages = inject(AppointmentMessages);
  readonly #newerVersion = inject(NewerVersion);
  readonly #saved = inject(SavedTransactions);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /**
   * A return may have waited in the cart, so its original is read again before the first payout. `over`: another till
   * has taken it back, repriced it or deleted it, and the return must be dropped. The cashier has been told of any but `open`.
   */
  async check({ returnedSale: returned, Payments }: Transaction): Promise<'open' | 'unsent' | 'over'> {
    if (!returned) return 'open';
    const original = await this.#busy.during(this.#read(returned));
    if (original === 'unsent') return original;
    if (original === 'unknown') return 'open';
    if (original && !isReversed(original) && (Payments.length || !isRepriced(original, returned))) {
      // Card refunds are made against its payments, also when the return was resumed after a reload.
      this.#state.returnOrRefundingTransaction = asReturned(original);
    } else if (!Payments.length) {
      this.#tell(returned, `has been ${fateOf(original)} on another device. Nothing was paid out.`);
      return 'over';
    }
    return 'open';
  }

  /** Also takes off the note of its payout, which is now on the return. */
  async mark(sale: Transaction): Promise<void> {
    const { returnedSale: returned } = sale;
    if (!returned) return;
    // Read now, because the summary page clears it.
    const inHand = this.#state.returnOrRefundingTransaction;
    const warning = {
      title: 'Return interrupted',
      text: `The return of ${returned.number} was saved. The window closed while ${returned.number} was being marked as returned: do not refund it again.`,
    };
    const save = () => this.#busy.during(this.#saveAsReturned(returned, inHand, sale));
    if (await this.#interrupted.during(warning, save).catch((error: unknown) => this.#log.handleError(error))) return;
    const text = `The return was saved, but ${returned.number} could not be marked as returned. Do not refund it again.`;
    this.#toasts.toastError(text, '', NOT_MARKED_TOAST_MS);
  }

  async #saveAsReturned(returned: ReturnedSale, inHand: Transaction | undefined, sale: Transaction): Promise<boolean> {
    const original = await this.#read(returned);
    if (typeof original === 'string') {
      if (inHand) noteWhatStays(inHand, sale);
      return !!(await inHand?.saveWithOutcome().then(({ kind }) => kind === 'answered'));
    }
    if (original && !isReversed(original)) {
      dropRefundNote(original, sale.knownRefund);
      noteWhatStays(asReturned(original), sale);
      const { kind } = await original.saveWithOutcome();
      // The till may have learnt from this very save that it is offline, and then has a queue for it.
      if (kind === 'notReached' && !this.#connection.IsOnline)
        return (await original.saveWithOutcome()).kind === 'answered';
      if (kind === 'answered' && original.isWithdrawn)
        void this.#messages.follow(original, this.#messages.timesOf(original), {});
      return kind === 'conflict' ? this.#saveAsReturned(returned, inHand, sale) : kind === 'answered';
    }
    this.#tell(
      returned,
      `was also ${fateOf(original)} on another device. Please check that it was not refunded twice.`,
    );
    return true;
  }

  /** Undefined when it has been deleted. */
  async #read({ transactionId }: ReturnedSale): Promise<Transaction | undefined | 'unknown' | 'unsent'> {
    const rows = await this.#newerVersion.read([{ TransactionId: transactionId }]);
    if (!Array.isArray(rows)) return rows === 'unsent' ? rows : 'unknown';
    return rows.map((row) => this.#saved.copyOf(row)).at(0);
  }

  #tell({ number }: ReturnedSale, news: string): void {
    this.#dialogs.showWarning('Transaction changed', escapeHtml(`${number} ${news}`));
  }
}

function isReversed({ IsVoided, IsReturned }: Transaction): boolean {
  return IsVoided || IsReturned;
}

/** An edit that takes a line or a payment off has paid that back already. */
function isRepriced(original: Transaction, { total, paid = 0 }: ReturnedSale): boolean {
  const { TotalCalculatedIncludingTax: now, TotalPaid } = original;
  return toCents(total ?? now) !== toCents(now) || toCents(TotalPaid) < toCents(paid);
}

function fateOf(original: Transaction | undefined): string {
  if (!original) return 'deleted';
  if (!isReversed(original)) return 'changed';
  return original.IsVoided ? 'voided' : 'returned';
}

function asReturned(original: Transaction): Transaction {
  original.addStatus(TransactionStatusCode.RETURNED);
  return original;
}

function noteWhatStays(original: Transaction, { TransactionDetails: lines }: Transaction): void {
  if (trackedGoods(lines.filter(comesBack)) < trackedGoods(original.TransactionDetails)) notePartReturn(original);
}

/** Half a kilo of washing that comes back leaves the rest. A fee that the shop keeps is nothing to do or to hand over. */
function trackedGoods(lines: readonly TransactionDetail[]): number {
  const tracked = lines.filter(({ Item }) => Item.ProgressTracking || Item.CollectionTracking);
  return sumOf(tracked, ({ Quantity, Amount }) => Math.abs(Quantity * (numeric(Amount) || 1)));
}
