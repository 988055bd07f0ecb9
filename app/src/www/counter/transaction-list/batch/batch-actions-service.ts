import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Dayjs } from '@core/utilities/dates';
import { errorMessage } from '@core/utilities/error-message';
import type { StoreUser } from '@model/access/store-user';
import type { Contact } from '@model/contact/contact';
import { isCardMethod, type PaymentMethod } from '@model/payment-method/payment-method';
import { TriggerAction } from '@model/templates/trigger-action';
import { sumOf, toCents } from '@model/transaction/line-amounts';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { Busy } from '@shared/busy/busy';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { CardAttempts } from '@www/payments/charging/card-attempts';
import { PaymentResultStatus } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { defer, firstValueFrom, type Observable } from 'rxjs';
import { markCollectedBody, markDoneBody, markPaidBody } from './batch-bodies';
import { CardCharges } from './card-charges';
import { runToEnd } from './run-actions';

/** The updated transactions; null when the call failed, which the user has been told. */
export type BatchReply = SavedTransaction[] | null;

export interface BatchPayment {
  invoiceId?: string;
  customer?: Contact | null;
  paymentDateTime?: Dayjs | null;
}

const { ALL_ITEMS_COLLECTION, ITEM_COLLECTION, TRANSACTION_COMPLETION } = TriggerAction;
const FAILURE_TOAST_MS = 7000;
const NOT_SAVED = 'The transactions could not be saved. Please check your connection and try again.';

export function totalDueOf(sales: Transaction[]): number {
  return toCents(sumOf(sales, (sale) => sale.TotalDue));
}

/** Applies one action to many transactions in memory, and stores what it added with one call. */
@Injectable({ providedIn: 'root' })
export class BatchActionsService {
  readonly #http = inject(HttpServiceProvider);
  readonly #attempts = inject(CardAttempts);
  readonly #payments = inject(PaymentService);
  readonly #charges = inject(CardCharges);
  readonly #actions = inject(ActionsProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #busy = inject(Busy);

  /** Takes one payment for all of them. False when nothing was paid. */
  markPaid(sales: Transaction[], method: PaymentMethod, payment: BatchPayment = {}): Observable<BatchReply | false> {
    return defer(() => this.#attempts.during(method, totalDueOf(sales), () => this.#markPaid(sales, method, payment)));
  }

  markCollected(sales: Transaction[], notes: string): Observable<BatchReply> {
    return defer(() => {
      this.#log.log('marking the transaction collected batch');
      for (const sale of sales) sale.markCollected(notes);
      return this.#post('batch/MarkCollected', markCollectedBody(sales));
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
      for (const sale of sales) sale.markProcessed(percent, notes, processLabelId, user);
      return this.#post('batch/MarkDone', markDoneBody(sales));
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

  async #markPaid(
    sales: Transaction[],
    method: PaymentMethod,
    { invoiceId = '', customer, paymentDateTime }: BatchPayment,
  ) {
    if ((method.LoyaltyPointClaimRatio ?? 0) > 0) {
      this.#toasts.toastError('Cannot claim loyalty points upon batch payment.');
      return false;
    }
    const reference = invoiceId ? `Inv-S: ${invoiceId}` : 'Batch payment';
    const amount = totalDueOf(sales);
    const attempt = this.#payments.processPayment(reference, method, amount, customer);
    const result = await firstValueFrom(attempt, { defaultValue: null });
    if (result?.Status !== PaymentResultStatus.Success) {
      this.#toasts.toast('Payment failed. Please try again.');
      return false;
    }

    const paid: Transaction[] = [];
    const skipped: string[] = [];
    for (const sale of sales) {
      // The receipt of an earlier card payment must not be copied onto this one.
      Object.assign(sale, { ProcessorRef: result.Ref, ProcessorReceipt: '' });
      if (sale.addPayment(sale.TotalDue, method, { time: paymentDateTime })) paid.push(sale);
      else skipped.push(sale.TransactionIds);
    }
    if (skipped.length)
      this.#toasts.toastError(`Skipped ${skipped.join(', ')} - a store credit payment needs a customer.`);
    if (paid.length === 0) return false;

    for (const sale of paid) sale.addPaidOrCompletedStatusUponFullPayment();
    this.#log.log('marking the transaction paid');
    const charge = isCardMethod(method) ? { Amount: amount, ProcessorRef: result.Ref } : undefined;
    const body = markPaidBody(paid);
    return this.#charges.record(charge, () => this.#post(`batch/MarkPaid?${toQuery({ invoiceId })}`, body));
  }

  async #post(path: string, body: object): Promise<BatchReply> {
    const outcome = await this.#busy.during(this.#http.send<SavedTransaction[]>({ method: 'POST', path, body }));
    if (outcome?.kind === 'answered' && Array.isArray(outcome.reply)) return outcome.reply;
    const failure = outcome?.kind === 'refused' ? errorMessage(outcome.error) : NOT_SAVED;
    this.#toasts.toastError(failure, '', FAILURE_TOAST_MS);
    return null;
  }

  async #runCollectionActionsFor(sale: Transaction, wanted: readonly TriggerAction[]): Promise<void> {
    const triggers = [
      ...(sale.FullyCollected ? [ALL_ITEMS_COLLECTION] : []),
      ITEM_COLLECTION,
      ...(sale.IsCompleted ? [TRANSACTION_COMPLETION] : []),
    ].filter((trigger) => wanted.includes(trigger));

    let hasChanged = false;
    for (const trigger of triggers) hasChanged = (await this.#fireRegisterTrigger(trigger, sale)) || hasChanged;
    if (hasChanged) this.#saved.refill(sale, await sale.submit({ cloudOnly: true }));
  }

  #fireRegisterTrigger(trigger: TriggerAction, sale: Transaction): Promise<boolean> {
    return runToEnd(this.#actions, sale, () =>
      this.#actions.processAllRegisterTransactionActionsByTrigger(trigger, sale),
    );
  }
}
