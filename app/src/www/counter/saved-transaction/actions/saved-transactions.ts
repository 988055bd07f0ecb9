import { inject, Injectable, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Overtaken } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { inTime } from '@core/http/in-time';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import { errorMessage } from '@core/utilities/error-message';
import type { Item } from '@model/catalogue/item';
import type { Tax } from '@model/catalogue/tax';
import { filled, type Source } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { keepOwnSums } from '@model/transaction/saving/local-balances';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { invoiceNumberIn, StoredVersions } from '@www/payments/gate/stored-versions';
import { type Observable, Subject } from 'rxjs';
import { CartGuard } from './cart-guard';
import { Refusals } from './refusals';

/** Catalogue records that a transaction refers to and the store in memory lacks. */
export interface MissingParts {
  Items: Row<Item>[];
  PaymentMethods: Row<PaymentMethod>[];
  Taxes: Row<Tax>[];
}

const STAYS_LATEST_MS = 10_000;
const NOT_LOADED = 'Unable to load the transaction. Please check your connection and try again.';
const NOT_FOUND =
  "Transaction not found. If you are using multiple instances, please reload the transaction to make sure it's not deleted.";

/** Loads and saves single transactions, telling the user of every failure, and keeps the copies on screen current. */
@Injectable({ providedIn: 'root' })
export class SavedTransactions {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #busy = inject(Busy);
  readonly #carts = inject(CartGuard);
  readonly #refusals = inject(Refusals);
  readonly #versions = inject(StoredVersions);
  readonly #changes = signal(0);
  readonly #latest = new WeakMap<Transaction, Promise<boolean>>();

  readonly changes = this.#changes.asReadonly();
  /** The id of a transaction that is on screen and no longer exists. */
  readonly missed = new Subject<string>();

  /** To look at. */
  copyOf(source: Source): Transaction {
    return filled(this.#factory.createTransaction(), source);
  }

  /** A copy to change. It notes the goods as they were, so that the change undoes no other till's. */
  async open(source: Source): Promise<Transaction> {
    const copy = this.copyOf(source);
    // What waits in the queue has a note of what it was made from. What is on screen may say so long after it was sent.
    const queued = await this.#versions.queued([copy.TransactionId]).catch(() => []);
    if (copy.Id && !queued.length) copy.noteGoods();
    return copy;
  }

  /** For a template or a `computed`, which then follows the changes made to the transaction in place. */
  watch(transaction: Transaction): Transaction {
    this.#changes();
    return transaction;
  }

  /** Updates a transaction that may be on screen. */
  refill(transaction: Transaction | undefined, source: Source): void {
    if (transaction) {
      const { TotalPaid, totalChangeDue } = transaction;
      const stored: Partial<SavedTransaction> = source ?? {};
      // Whoever has been paid since knows better what that has left.
      if (stored.Calc_TotalPaid === TotalPaid) keepOwnSums(transaction, stored);
      transaction.updateFrom(source);
      // Only this till knows what change it gave for the latest payment, and receipts still tell it.
      if (transaction.TotalPaid === TotalPaid) transaction.totalChangeDue ||= totalChangeDue;
    }
    this.publish();
  }

  refillEntry(list: readonly Transaction[] | undefined, source: SavedTransaction | Transaction): void {
    const entry = list?.find(({ TransactionId }) => TransactionId === source.TransactionId);
    if (entry !== source) this.refill(entry, source);
  }

  /** Shows a saved state on a transaction and on its entry of a list, which may be another object. */
  applySaved(
    shown: Transaction,
    list: readonly Transaction[] | undefined,
    saved: SavedTransaction | Transaction,
  ): void {
    this.refill(shown, saved);
    this.refillEntry(list, shown);
  }

  /** Announces a change made in place. */
  publish(): void {
    this.#changes.update((count) => count + 1);
  }

  /** @param options `untilOffline`: whoever asks can do without it then, and is told nothing */
  async reload(transactionId: string, { forEdit = false, untilOffline = false } = {}): Promise<Transaction | null> {
    if (!(await this.#mayRead([transactionId]))) return null;
    const flags = { untilOffline, reportFailure: !untilOffline };
    const found = await this.#busy.during(this.#versions.lookUp(transactionId, flags));
    if (untilOffline && !found && !this.#connection.IsOnline) return null;
    if (!found?.transaction) {
      if (found) this.missed.next(transactionId);
      this.#toasts.toastError(found ? NOT_FOUND : NOT_LOADED);
      return null;
    }
    const { warning, transaction } = found;
    if (forEdit && warning && !(await this.#mayChangeBulkInvoice(warning))) return null;
    return this.open(transaction);
  }

  /** A copy of the newest version to work on. What is on screen then shows that version too. */
  async latest(shown: Transaction, options: { untilOffline?: boolean } = {}): Promise<Transaction | null> {
    const working = await this.reload(shown.TransactionId, options);
    if (working) this.refill(shown, working);
    return working;
  }

  /** As `latest`, for work that goes on offline: it then follows what waits in this device's queue. */
  async latestKnown(shown: Transaction): Promise<Transaction | null> {
    const working = this.#connection.IsOnline ? await this.latest(shown, { untilOffline: true }) : null;
    // The till may have learnt from this very read that it is offline.
    if (working || this.#connection.IsOnline) return working;
    const [queued] = await this.#versions.queued([shown.TransactionId]);
    return this.open(queued ?? shown);
  }

  /**
   * Before a print or a message, which tells what is owed: another till may have been paid since this one was shown. False
   * when it no longer exists.
   */
  bringUpToDate(shown: Transaction): Promise<boolean> {
    // A second press must not wait anew: meanwhile the first message may have left, and would go out again.
    const earlier = this.#latest.get(shown);
    if (earlier) return earlier;
    const now = this.#takeOverStored(shown);
    this.#latest.set(shown, now);
    setTimeout(() => this.#latest.delete(shown), STAYS_LATEST_MS);
    return now;
  }

  async #takeOverStored(shown: Transaction): Promise<boolean> {
    const id = shown.TransactionId;
    if (!this.#connection.IsOnline || (await this.#versions.queued([id])).length) return true;
    const found = await inTime(
      this.#versions.lookUp(id, { retryOnFailure: false, reportFailure: false }),
      this.#connection,
    );
    if (found?.transaction) this.refill(shown, found.transaction);
    return !found || !!found.transaction;
  }

  /**
   * Brings listed transactions up to date with one call. False when that failed or one of them no longer exists.
   * @param options `toChange`: false for a print or a message, which takes nothing from whoever has one of them in the cart
   */
  async refreshAll(list: readonly Transaction[], options?: { toChange: boolean }): Promise<boolean> {
    const ids = list.map(({ TransactionId }) => TransactionId);
    if (!(await this.#mayRead(ids, options))) return false;
    const rows = await this.#busy.during(this.#versions.lookUpAll(ids));
    if (!rows || rows.length < ids.length) {
      this.#toasts.toastError(rows ? NOT_FOUND : NOT_LOADED);
      return false;
    }
    for (const row of rows) this.refillEntry(list, row);
    return true;
  }

  /** Refuses a transaction that was voided or returned since the caller loaded it: money goes back only once. */
  refuseReversed(shown: Transaction, reloaded: Transaction): boolean {
    return this.#refuseIf(reloaded.isReversed, shown, reloaded);
  }

  /** The same for its work and its times, which a part return leaves standing. */
  refuseWithdrawn(shown: Transaction, reloaded: Transaction): boolean {
    return this.#refuseIf(reloaded.isWithdrawn, shown, reloaded);
  }

  #refuseIf(isClosed: boolean, shown: Transaction, reloaded: Transaction): boolean {
    if (!isClosed) return false;
    this.refill(shown, reloaded);
    this.#refusals.takenBack(reloaded);
    return true;
  }

  async save(transaction: Transaction, { cloudOnly = false } = {}): Promise<SavedTransaction | null> {
    if (!(await this.#carts.mayChange([transaction.TransactionId]))) return null;
    return this.written(transaction.save(cloudOnly));
  }

  /** Saves an edited copy of what is on screen, which then shows what is stored. */
  async saveCopy(shown: Transaction, copy: Transaction): Promise<SavedTransaction | null> {
    const saved = await this.save(copy, { cloudOnly: true });
    if (saved) this.refill(shown, saved);
    else await this.showStored(shown);
    return saved;
  }

  /** For a save that failed: another till may have been first, and a copy that stayed stale could never be saved. */
  async showStored(shown: Transaction, list?: readonly Transaction[]): Promise<void> {
    const stored = await this.#versions.glance([shown.TransactionId]);
    if (stored?.length) this.applySaved(shown, list, stored[0]);
  }

  async submit(transaction: Transaction, { cloudOnly = false } = {}): Promise<SavedTransaction | null> {
    if (!(await this.#carts.mayChange([transaction.TransactionId]))) return null;
    try {
      return (await transaction.submit({ cloudOnly })) ?? this.#notSaved();
    } catch (error) {
      // The model has shown any other.
      if (error instanceof Overtaken) this.#toasts.toastError(error.message);
      return null;
    }
  }

  /** Runs a save while busy. The back-end's refusal is shown, and counts as nothing saved. */
  async written<T>(save: Observable<T | null>): Promise<T | null> {
    try {
      return (await this.#busy.during(save)) ?? this.#notSaved();
    } catch (error) {
      this.#toasts.toastError(errorMessage(error));
      this.#log.handleError(error);
      return null;
    }
  }

  /** Forgets the unsaved sales kept on this device, but for those of others that hold a charged card payment. */
  async discardUnsaved(transaction: Transaction): Promise<void> {
    await transaction.removeModifiedFromIdb().catch((error: unknown) => this.#log.handleError(error));
  }

  loadMissingParts(itemIds: readonly string[]): Observable<MissingParts | null> {
    return this.#http.postObject<MissingParts>('Transactions/GetMissingParts', itemIds);
  }

  async #mayRead(transactionIds: readonly string[], { toChange } = { toChange: true }): Promise<boolean> {
    const mayGoOn = !toChange || (await this.#carts.mayChange(transactionIds));
    return mayGoOn && !!(await this.#busy.during(this.#versions.sendQueued(transactionIds)));
  }

  #notSaved(): null {
    this.#toasts.toastError('The change could not be saved.');
    return null;
  }

  async #mayChangeBulkInvoice(warning: string): Promise<boolean> {
    const number = invoiceNumberIn(warning);
    if (!this.#state.currentStoreUser?.Role?.canEditBulkInvoiceTrnsactions) {
      this.#toasts.toastError(
        `Changes are denied. Transaction is used in bulk invoice #${number} . Please contact your administrator.`,
      );
      return false;
    }
    return this.#dialogs.confirm({
      title: 'Transaction included in bulk invoice',
      text: `This transaction is linked to invoice # ${number}. Any changes to transaction will affect the invoice # ${number}. Are you sure you want to edit this transaction?`,
      yes: 'Yes, edit',
    });
  }
}
