/*
 * Applies a payment, a collection, a processing step or follow-up actions to a selection of
 * transactions. The filters drop what does not qualify and explain it in one toast. A payment
 * passes the filter, the verdict and a comparison with the stored versions before it is charged;
 * only then are rows added in memory and posted. Collecting and processing change the transactions
 * and post at once. These actions are deferred, so nothing happens until the result is subscribed
 * to, and a second subscription would run the action again.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import type { Dayjs } from '@core/utilities/dates';
import { errorMessage } from '@core/utilities/error-message';
import { getUnique } from '@core/utilities/lists';
import type { StoreUser } from '@model/access/store-user';
import type { Contact } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { TriggerAction } from '@model/templates/trigger-action';
import { countsAsOwed, isSold } from '@model/transaction/debts';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { CartGuard } from '@www/counter/saved-transaction/actions/cart-guard';
import { EventActions, FIRES } from '@www/counter/saved-transaction/actions/event-actions';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { USED_UP } from '@www/counter/saved-transaction/actions/work-recorder';
import { CardAttempts } from '@www/payments/charging/card-attempts';
import { PaymentResult, PaymentResultStatus, reasonOf } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { ChargeSaver } from '@www/payments/gate/charge-saver';
import { NewerVersion } from '@www/payments/gate/newer-version';
import { PaymentGate } from '@www/payments/gate/payment-gate';
import { jointDebtOf, REFUSALS } from '@www/payments/gate/payment-verdict';
import { defer, firstValueFrom, type Observable, of } from 'rxjs';
import { markCollectedBody, markDoneBody, markPaidBody } from './batch-bodies';
import { isInOtherCurrency } from './other-currency';

/** The updated transactions; null when the call failed, which the user has been told. */
export type BatchReply = SavedTransaction[] | null;

/**
 * The invoice id serves as the payment reference and goes into the call that marks the orders
 * paid. The customer is handed to the processor, and the date becomes the time of each added
 * payment.
 */
export interface BatchPayment {
  invoiceId?: string;
  customer?: Contact | null;
  paymentDateTime?: Dayjs | null;
}

const { ALL_ITEMS_COLLECTION, ITEM_COLLECTION, TRANSACTION_COMPLETION } = TriggerAction;
const FAILURE_TOAST_MS = 7000;
const NOT_SAVED = 'The transactions could not be saved. Please check your connection and try again.';
const CHANGED = 'A transaction was changed on another device, so nothing was charged. Please check and try again.';

/**
 * Rounded after adding, because sums of decimals drift in binary: 0.1 + 0.2 gives
 * 0.30000000000000004, which becomes 0.3. Returns count as negative, so the total can be zero or
 * below.
 */
export function totalDueOf(sales: Transaction[]): number {
  return roundToCents(sumOf(sales, (sale) => sale.TotalDue));
}

const OTHER_CURRENCY = 'The store that took it has another currency.';

const unsold = (sale: Transaction) => (isSold(sale) ? undefined : REFUSALS.unsoldInBulk);

/** Applies one action to many transactions in memory, and stores what it added with one call. */
@Injectable({ providedIn: 'root' })
export class BatchActionsService {
  readonly #http = inject(HttpServiceProvider);
  readonly #attempts = inject(CardAttempts);
  readonly #payments = inject(PaymentService);
  readonly #gate = inject(PaymentGate);
  readonly #newerVersion = inject(NewerVersion);
  readonly #charges = inject(ChargeSaver);
  readonly #actions = inject(EventActions);
  readonly #saved = inject(SavedTransactions);
  readonly #carts = inject(CartGuard);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #busy = inject(Busy);

  /** Those that a payment would cover. The user is told which ones it leaves out. */
  payable(sales: Transaction[]): Transaction[] {
    // Settled orders drop out silently, as there is nothing to explain. Negative totals stay,
    // since a refund is a payment too.
    const owing = sales.filter((sale) => sale.TotalDue !== 0);
    return this.#leaveOut(owing, (sale) => {
      const refusal = this.#gate.refusalInBulk(sale);
      return refusal ? REFUSALS[refusal] : this.#foreign(sale);
    });
  }

  /** Those that can be on an invoice. The user is told which ones it leaves out. */
  billable(sales: Transaction[]): Transaction[] {
    return this.#leaveOut(sales, (sale) => unsold(sale) || this.#foreign(sale));
  }

  /**
   * Those whose goods are still to be worked on or handed over. The user is told which ones are not.
   * @param labelId the step that is to be recorded
   */
  workable(sales: Transaction[], labelId?: string): Transaction[] {
    return this.#leaveOut(sales, (sale) => {
      if (sale.isWithdrawn) return 'It was voided or returned.';
      // A used-up step holds back only an order that is not done; a done one passes whatever the
      // label.
      return !sale.IsDone && sale.isLabelUsedUp(labelId) ? USED_UP : undefined;
    });
  }

  /** Takes one payment for all of them, provided that they still owe what they say. False when nothing was paid. */
  markPaid(sales: Transaction[], method: PaymentMethod, payment: BatchPayment = {}): Observable<BatchReply | false> {
    // False means that nothing was paid, null that the call to store the payment failed. Callers
    // have to tell the two apart.
    return defer(async () => {
      const owing = this.payable(sales);
      if (!owing.length) return false;
      const debt = jointDebtOf(owing);
      const amount = debt.due;
      const { refusal } = this.#gate.judge({ debt, amount, method, inBulk: true });
      if (refusal) return this.#refuse(REFUSALS[refusal]);
      if (!(await this.#carts.mayChange(owing.map(({ TransactionId }) => TransactionId)))) return false;
      // The stored versions are read last, close to the charge, to keep the time short in which
      // another device could change an order unnoticed.
      if (!(await this.#areUpToDate(owing))) return false;
      return this.#attempts.during(method, amount, () => this.#markPaid(owing, method, payment));
    });
  }

  markCollected(sales: Transaction[], notes: string): Observable<BatchReply> {
    return defer(() => {
      this.#log.log('marking the transaction collected batch');
      // The orders are marked before the body is built, because the body consists of the rows that
      // this adds.
      for (const sale of sales) sale.markCollected(notes);
      return this.#post('batch/MarkCollected', sales, markCollectedBody(sales));
    });
  }

  markDone(
    sales: Transaction[],
    percent: number,
    notes: string,
    user?: StoreUser,
    processLabelId = '',
  ): Observable<BatchReply> {
    return defer(() => {
      this.#log.log('Processing batch done transaction...');
      // This too must come before the body, which reads the new process rows and the average
      // percentage from each order.
      for (const sale of sales) sale.markProcessed(percent, notes, processLabelId, user);
      return this.#post('batch/MarkDone', sales, markDoneBody(sales));
    });
  }

  /** One transaction after the other. A refused save ends the stream with its error. */
  runCollectionActions(
    sales: Transaction[],
    triggers: readonly TriggerAction[] = [ALL_ITEMS_COLLECTION, ITEM_COLLECTION, TRANSACTION_COMPLETION],
  ): Observable<Transaction[]> {
    return defer(async () => {
      for (const sale of sales) await this.#runCollectionActionsFor(sale, triggers);
      return sales;
    });
  }

  /**
   * Charges the sum once and then gives each order a payment over its own debt: for 10.1 and 20.2
   * that is one charge of 30.3 and two payments. Expects orders that have passed the checks in
   * markPaid.
   */
  async #markPaid(
    sales: Transaction[],
    method: PaymentMethod,
    { invoiceId = '', customer, paymentDateTime }: BatchPayment,
  ) {
    const reference = invoiceId ? `Inv-S: ${invoiceId}` : 'Batch payment';
    const amount = totalDueOf(sales);
    // Debts that cancel each other out move no money.
    const attempt = amount
      ? this.#payments.processPayment(reference, method, amount, customer)
      : of(PaymentResult.create(PaymentResultStatus.Success));
    // Without a default, a stream that completes without a value would reject; null is handled
    // below like a failed payment.
    const result = await firstValueFrom(attempt, { defaultValue: null });
    if (result?.Status !== PaymentResultStatus.Success) {
      // No order has been touched up to here, so a failed charge leaves them all as they were.
      return this.#refuse(reasonOf(result, amount) ?? 'Payment failed. Please try again.');
    }

    const paid: Transaction[] = [];
    const skipped: string[] = [];
    for (const sale of sales) {
      // The receipt of an earlier card payment must not be copied onto this one.
      Object.assign(sale, { ProcessorRef: result.Ref, ProcessorReceipt: '' });
      // TotalDue is read before the payment is added, so each order is paid exactly what it still
      // owes. An order that takes no payment is reported and not stored.
      if (sale.addPayment(sale.TotalDue, method, { time: paymentDateTime })) paid.push(sale);
      else skipped.push(sale.TransactionIds);
    }
    if (skipped.length)
      this.#toasts.toastError(`Skipped ${skipped.join(', ')} - a store credit payment needs a customer.`);
    if (paid.length === 0) return false;

    this.#log.log('marking the transaction paid');
    return this.#charges.store(paid, {
      work: (sale) => {
        // An order that still owes something after the payment gets no status for full payment.
        if (sale.TotalDue <= 0) sale.addPaidOrCompletedStatusUponFullPayment();
      },
      save: (open) => {
        // An invoice on which something has come to be owing is not paid yet.
        const isSettled = open.every((sale) => sale.IsVoided || sale.TotalDue <= 0);
        // With remaining totals of 0 and 5 the payments are still posted, but with an empty
        // invoice id.
        const path = `batch/MarkPaid?${toQuery({ invoiceId: isSettled ? invoiceId : '' })}`;
        // The charge has already been made, so a call that may have arrived is passed on as
        // 'unanswered' instead of being reported to the user as a failure.
        return this.#post(path, open, markPaidBody(open), 'unanswered');
      },
    });
  }

  /** The question for the method may have stood open for a long time. */
  async #areUpToDate(sales: Transaction[]): Promise<boolean> {
    const rows = await this.#busy.during(this.#newerVersion.read(sales));
    // Anything but rows or 'current' means that the check did not succeed, and the payment stops.
    if (!Array.isArray(rows)) return rows === 'current';
    const stored = new Map(rows.map((row) => [row.TransactionId, this.#saved.copyOf(row)]));
    // An order that is absent from the rows counts as changed, since its missing total equals no
    // number. So does one shown with 20.2 that now owes 15.2 because 5 was paid elsewhere.
    const isAsShown = ({ TransactionId, TotalDue }: Transaction) => {
      const now = stored.get(TransactionId);
      return now?.TotalDue === TotalDue && countsAsOwed(now);
    };
    // One changed order stops the whole payment, as the amount was judged for all of them
    // together.
    return sales.every(isAsShown) || this.#refuse(CHANGED);
  }

  #foreign(sale: Transaction): string | undefined {
    return isInOtherCurrency(sale, this.#state) ? OTHER_CURRENCY : undefined;
  }

  /**
   * Groups the orders by the reason they are refused; those without a reason are returned in their
   * original order. Two voided orders W1 and W2 give "Skipped W1, W2 - it was voided or returned."
   * Several reasons are joined into one toast.
   */
  #leaveOut(sales: Transaction[], reasonOf: (sale: Transaction) => string | undefined): Transaction[] {
    const byReason = Map.groupBy(sales, reasonOf);
    const told = Array.from(byReason, ([reason, skipped]) => {
      const ids = getUnique(skipped.map(({ TransactionIds }) => TransactionIds));
      return reason ? `Skipped ${ids.join(', ')} - ${reason.charAt(0).toLowerCase()}${reason.slice(1)}` : '';
    }).filter(Boolean);
    if (told.length) this.#refuse(told.join(' '));
    return byReason.get(undefined) ?? [];
  }

  /**
   * Gives false so that a caller can show the reason and end with the same statement.
   */
  #refuse(reason: string): false {
    this.#toasts.toastError(reason, '', FAILURE_TOAST_MS);
    return false;
  }

  /** @param unanswered what to give when the call may have arrived all the same, if the caller finds out */
  async #post<T = null>(path: string, sales: Transaction[], body: object, unanswered?: T): Promise<BatchReply | T> {
    const outcome = await this.#busy.during(this.#http.send<SavedTransaction[]>({ method: 'POST', path, body }));
    // An answer that is not a list is treated as a failure, because there would be no stored rows
    // to take over.
    if (outcome?.kind === 'answered' && Array.isArray(outcome.reply)) {
      for (const row of outcome.reply) {
        // Each returned row is paired with the order that was sent, by id and not by position; a
        // row without a counterpart is noted with no sent order.
        this.#storage.noteStored({ row, sent: sales.find(({ TransactionId }) => TransactionId === row.TransactionId) });
      }
      return outcome.reply;
    }
    // Only a caller that passed a value for this case gets it back. Collecting and processing pass
    // none, so for them an unreachable server ends in the toast and null.
    if (outcome?.kind === 'notReached' && !outcome.wasTurnedAway && unanswered) return unanswered;
    const failure = outcome?.kind === 'refused' ? errorMessage(outcome.error) : NOT_SAVED;
    this.#toasts.toastError(failure, '', FAILURE_TOAST_MS);
    return null;
  }

  async #runCollectionActionsFor(sale: Transaction, wanted: readonly TriggerAction[]): Promise<void> {
    // What the order's present state fires is narrowed to the wanted triggers, so asking for a
    // trigger does not force it.
    const triggers = FIRES.handedOver(sale).filter((trigger) => wanted.includes(trigger));
    // The copy has to be taken before the actions run, since they may change the order and it is
    // what a failed save falls back on.
    const stored = this.#saved.copyOf(sale);
    const needsSave = await this.#actions.fire(sale, triggers);
    if (!needsSave) return;
    let saved: SavedTransaction | null = null;
    try {
      saved = await sale.submit({ cloudOnly: true });
      if (!saved) this.#toasts.toastError(NOT_SAVED);
    } finally {
      // Runs even when submit throws, so the order shows either what was saved or its state before
      // the actions, and never changes that were not stored.
      this.#saved.refill(sale, saved ?? stored);
    }
  }
}
