import { inject, Injectable, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { type Dayjs, ISO_WITH_OFFSET } from '@core/utilities/dates';
import { inSlices } from '@core/utilities/slices';
import type { Category } from '@model/catalogue/category';
import { ModelFactory } from '@model/model-factory';
import { complete, listedTransaction } from '@model/transaction/listed-transaction';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import type { TransactionStatusCode } from '@model/transaction/transaction-status';
import { BehaviorSubject, defer, firstValueFrom, forkJoin, map, type Observable, of, Subject, tap } from 'rxjs';
import { UnitCollection } from '../actions/unit-collection';
import type { UnitSelection } from '../actions/work-recorder';
import { DATE_KINDS } from './date-kinds';
import { type ParsedTransactionNumber, parseTransactionNumber } from './transaction-number';

/** Gives null when the call failed. */
export type HistoryQuery = Observable<SavedTransaction[] | null>;

const ROWS_PER_SLICE = 100;
/** So few that a tap does not notice. */
const ROWS_PER_PAUSE = 5;

/** Finds saved transactions by date or number, and holds what the history pages show. */
@Injectable({ providedIn: 'root' })
export class TransactionHistoryService {
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);
  readonly #factory = inject(ModelFactory);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #collection = inject(UnitCollection);
  #latestQuery?: HistoryQuery;

  readonly Controller = 'Transactions';
  readonly dateTypes = DATE_KINDS.filter(({ needs }) => !needs || this.#state[needs]);
  readonly Transactions = signal<Transaction[]>([]);
  readonly isLoading = signal(false);
  readonly hasFailed = signal(false);
  readonly pageSetter = new Subject<number>();
  /** The chosen index of `dateTypes`. */
  readonly updateByDateReport = new BehaviorSubject(0);
  /** The number on show was entered again, which the router does not report. */
  readonly searchRepeated = new Subject<void>();

  // The dates of these five are texts in the store's short form.

  getTransactionsByDate(from: string, to: string): HistoryQuery {
    return this.#get('GetByInsertDate', dayRange(from, to));
  }

  getTransactionsByBookingDate(from: string, to: string): HistoryQuery {
    return this.#get('GetByBookingDate', dayRange(from, to));
  }

  getTransactionsByDueDate(from: string, to: string): HistoryQuery {
    return this.#get('GetByDueDate', dayRange(from, to));
  }

  getOverdueTransactions(from: string, to: string): HistoryQuery {
    return this.#get('GetOverdueTransactions', dayRange(from, to));
  }

  getTransactionsByStatusDate(status: TransactionStatusCode, from: string, to: string): HistoryQuery {
    return this.#get('GetTransactionsByStatusDate', `status=${status}&${dayRange(from, to)}`);
  }

  getTransactionsByPickupDate(from: Dayjs, to: Dayjs) {
    return this.#getByTrip(from, to, true);
  }

  getTransactionsByDeliveryDate(from: Dayjs, to: Dayjs) {
    return this.#getByTrip(from, to, false);
  }

  /**
   * A sale shares its number with its voids and returns, so there may be several. Where a category's prefix is 1, "12" is its
   * second order, and also the twelfth of the others.
   */
  getTransactionByTransactionNumber(text: string): HistoryQuery {
    const parsed = this.getTransactionNumber(text);
    if (!parsed) {
      this.#toasts.toastError('Invalid transaction number');
      return of([]);
    }
    const plain = this.#parse(text, (category) => !/^\d+$/.test(category.Prefix ?? ''));
    if (!plain || plain.CategoryId === parsed.CategoryId) return this.#getByNumber(parsed);
    return forkJoin([parsed, plain].map((reading) => this.#getByNumber(reading))).pipe(
      map(([first, second]) => {
        // One order can have both numbers.
        const isNew = (row: SavedTransaction) => !first?.some(({ Id }) => Id === row.Id);
        return first && second && [...first, ...second.filter(isNew)];
      }),
    );
  }

  getTransactionNumber(text: string): ParsedTransactionNumber | undefined {
    const parsed = this.#parse(text);
    if (parsed) this.#log.log(`Naked transaction number: ${parsed.Number}`);
    return parsed;
  }

  /** Shows the query's reply, unless a later query has begun or the list was cleared. Answers whether it did. */
  async show(query: HistoryQuery): Promise<boolean> {
    this.#latestQuery = query;
    this.isLoading.set(true);
    const rows = await firstValueFrom(query, { defaultValue: null });
    if (rows && this.#latestQuery === query) await this.updateTransactionList(rows);
    if (this.#latestQuery !== query) return false;

    this.isLoading.set(false);
    this.hasFailed.set(!Array.isArray(rows));
    return !this.hasFailed();
  }

  clear(): void {
    this.#latestQuery = undefined;
    this.Transactions.set([]);
    this.isLoading.set(false);
    this.hasFailed.set(false);
  }

  /** Thousands of rows take a while to build; a later query, or clearing the list, ends the work. */
  async updateTransactionList(rows: readonly SavedTransaction[], { append = false } = {}): Promise<void> {
    const query = this.#latestQuery;
    try {
      const stored = rows.filter(({ Id }) => Id);
      const added: Transaction[] = [];
      for await (const slice of inSlices(stored, ROWS_PER_SLICE)) {
        if (this.#latestQuery !== query) return;
        this.#log.muted(() => added.push(...slice.map((row) => listedTransaction(this.#factory, this.#log, row))));
      }
      this.Transactions.update((loaded) => (append ? [...loaded, ...added] : added));
      void this.#complete(added);
    } catch (error) {
      this.#log.handleError(error);
    }
  }

  markItemsCollected(
    transaction: Transaction,
    notes: string | undefined,
    units: readonly UnitSelection[],
  ): Observable<Transaction | null> {
    return defer(() => this.#collection.record(transaction, units, notes));
  }

  /** Such units are collected through the settlement, not `markItemsCollected`. */
  unitsCompleteCollectionWithMoneyOwing(transaction: Transaction, units: readonly UnitSelection[]): boolean {
    return transaction.TotalDue !== 0 && this.#collection.wouldComplete(transaction, units);
  }

  toUnitsToCollect(units: readonly UnitSelection[]): { transactionDetailId: string; unitIds: number[] }[] {
    return [...new Set(units.map(({ Id }) => Id))].map((lineId) => ({
      transactionDetailId: lineId ?? '',
      unitIds: units.filter(({ Id }) => Id === lineId).map(({ Key }) => Number(Key)),
    }));
  }

  /** Once they are on screen, for what reads all of them, such as a sort by customer. */
  async #complete(listed: readonly Transaction[]): Promise<void> {
    const query = this.#latestQuery;
    for await (const slice of inSlices(listed, ROWS_PER_PAUSE)) {
      if (this.#latestQuery !== query) return;
      slice.forEach(complete);
    }
  }

  #parse(text: string, isMeant: (category: Category) => boolean = () => true): ParsedTransactionNumber | undefined {
    const { Store, Company } = this.#state;
    const categories = Store?.Categories.filter(isMeant) ?? [];
    return parseTransactionNumber(text, { store: Store ?? {}, stores: Company?.Stores ?? [], categories });
  }

  #getByNumber({ CategoryId, Number, OfflinePrefix, StoreId }: ParsedTransactionNumber): HistoryQuery {
    const query = { categoryId: CategoryId, transactionNumber: Number, prefix: OfflinePrefix, originStoreId: StoreId };
    return this.#get('GetByTransactionNumber', toQuery(query));
  }

  #getByTrip(from: Dayjs, to: Dayjs, isPickup: boolean) {
    const fromDate = from.startOf('day').format(ISO_WITH_OFFSET);
    const toDate = to.endOf('day').format(ISO_WITH_OFFSET);
    const query = toQuery({ fromDate, toDate, isPickup });
    return this.#get<{ Transactions: SavedTransaction[] }>('ByPickupDeliveryDate', query);
  }

  #get<Reply = SavedTransaction[]>(method: string, query: string): Observable<Reply | null> {
    return this.#storage
      .getLongCollection<Reply>(this.Controller, method, query)
      .pipe(tap(() => this.pageSetter.next(0)));
  }
}

export function dayRange(from: string, to: string): string {
  return `fromDateString=${from}&toDateString=${to}`;
}
