import { inject, Injectable, signal } from '@angular/core';
import type { EditAction } from '@core/state/state-records';
import type { ExtraField } from '@model/company/extra-field';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { defer, filter, type Observable } from 'rxjs';
import { ExtraFieldSetter } from './actions/extra-field-setter';
import { InPlaceActions } from './actions/in-place-actions';
import { type MissingParts, SavedTransactions } from './actions/saved-transactions';
import { type ProcessDialogResult, type UnitSelection, WorkRecorder } from './actions/work-recorder';
import { CartOpener } from './cart/cart-opener';
import { ExportRows } from './export/export-rows';
import { PROGRESSED_CHOICE, TransactionListFilter } from './transaction-list-filter';
import { TransactionVoider } from './void/transaction-voider';

/** A cold stream of the action's result. An action that ends with `undefined` emits nothing. */
function outcomeOf<T>(action: () => Promise<T | undefined>): Observable<T> {
  return defer(action).pipe(filter((result) => result !== undefined));
}

/**
 * Everything that is done to one saved transaction. The streams start when subscribed to and emit at most once: null
 * when loading or saving failed, which the user has then been told. The given transaction is updated in place.
 */
@Injectable({ providedIn: 'root' })
export class TransactionsListService {
  readonly #saved = inject(SavedTransactions);
  readonly #work = inject(WorkRecorder);
  readonly #cart = inject(CartOpener);
  readonly #voider = inject(TransactionVoider);
  readonly #inPlace = inject(InPlaceActions);
  readonly #extraFields = inject(ExtraFieldSetter);
  readonly #exportRows = inject(ExportRows);
  readonly #appliedFilters = signal<TransactionListFilter[]>([]);

  /** Changes whenever an action has updated a transaction or a list in place. A view that reads it stays current. */
  readonly changes = this.#saved.changes;
  /** Emits each time an action has routed to the cart or the pay page. */
  readonly navigated = this.#cart.navigated.asObservable();
  /** Whether the due calendar's footers are unfolded. The choice outlives the screen. */
  readonly showCalendarSummary = signal(false);
  refundBeforeVoidTimeout = 300_000;

  readonly selectableFilters = [
    this.createFilter('Transaction types', Status.TransactionTypes),
    this.createFilter('Categories', Status.Categories),
    this.createFilter('Done', Status.DONE, true),
    this.createFilter('Paid', Status.PAID),
    this.createFilter('Collected', Status.COLLECTEDBYCUSTOMER),
    this.createFilter('Completed', Status.COMPLETED),
    this.createFilter('Parked', Status.PARKED),
    this.createFilter('Layby', Status.LAYBY),
    this.createFilter('Edited', Status.EDITED),
    this.createFilter('Returned', Status.RETURNED),
    this.createFilter('Voided', Status.VOIDED),
    this.createFilter('Grouped', Status.Grouped),
    this.createFilter('Referred', Status.Referred),
  ];

  /** The filters that the transactions list applies now. There is a signal behind it. */
  get initiallySelectedFilters(): TransactionListFilter[] {
    return this.#appliedFilters();
  }

  set initiallySelectedFilters(filters: TransactionListFilter[]) {
    this.#appliedFilters.set(filters);
  }

  createFilter(Name: string, code: number, offersProgressed = false): TransactionListFilter {
    const progressed = offersProgressed && { NumberValue2: PROGRESSED_CHOICE };
    return Object.assign(new TransactionListFilter(), { Name, NumberValue: code }, progressed);
  }

  /** @param forEdit asks or refuses, by role, when the transaction is on a bulk invoice */
  getByTransactionId(transactionId: string, forEdit = false): Observable<Transaction | null> {
    return defer(() => this.#saved.reload(transactionId, { forEdit }));
  }

  loadMissingParts(itemIds: readonly string[]): Observable<MissingParts | null> {
    return this.#saved.loadMissingParts(itemIds);
  }

  /** Emits nothing for a transaction that is done already. */
  processTransaction(transaction: Transaction, result: ProcessDialogResult): Observable<Transaction | null> {
    return outcomeOf(() => this.#work.processAll(transaction, result));
  }

  processTransactionDetail(
    transaction: Transaction,
    result: ProcessDialogResult,
    units: readonly UnitSelection[],
    list?: readonly Transaction[],
  ): Observable<void> {
    return defer(() => this.#work.processUnits(transaction, result, units, list));
  }

  /** With money owing it emits nothing, and opens the pay page instead; `onlyIfPaid` leaves such a sale, or a reversed one, alone. */
  markCollected(
    transaction: Transaction,
    notes: string,
    options?: { onlyIfPaid?: boolean },
  ): Observable<Transaction | null> {
    return outcomeOf(() => this.#work.collectAll(transaction, notes, options));
  }

  edit(transaction: Transaction, action: EditAction): void {
    void this.#cart.edit(transaction, action);
  }

  duplicate(transaction: Transaction): void {
    void this.#cart.duplicate(transaction);
  }

  refundReturn(transaction: Transaction): void {
    void this.#cart.refundReturn(transaction);
  }

  /** Emits the voided transaction. The counter transaction is appended to the list. */
  void(transaction: Transaction, list: Transaction[] = []): Observable<Transaction | null> {
    return outcomeOf(() => this.#voider.void(transaction, list, this.refundBeforeVoidTimeout));
  }

  /** Emits the deleted transaction, which has left the list. */
  delete(transaction: Transaction, list: Transaction[] = []): Observable<Transaction | null> {
    return outcomeOf(() => this.#inPlace.delete(transaction, list));
  }

  confirm(transaction: Transaction): Observable<Transaction | null> {
    return outcomeOf(() => this.#inPlace.confirm(transaction));
  }

  /** The owning store's id returns the transaction to it. */
  outsourceTransaction(transaction: Transaction, storeId: string): void {
    void this.#inPlace.outsource(transaction, storeId);
  }

  setExtraField(field: ExtraField, transaction: Transaction): Observable<Transaction | null> {
    return defer(() => this.#extraFields.set(field, transaction));
  }

  prepareTransactionListExport(transactions: readonly Transaction[], detailed: boolean): string[][] {
    return this.#exportRows.of(transactions, { detailed });
  }
}
