import {
  booleanAttribute,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { outputFromObservable, toObservable } from '@angular/core/rxjs-interop';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Dayjs } from '@core/utilities/dates';
import type { Contact } from '@model/contact/contact';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { PaginatorPipe } from '@shared/pipes/list-pipes';
import { TransactionDialogs } from '@www/counter/saved-transaction/transaction-dialogs';
import type { SortKey, TransactionSortFilter } from '@www/counter/saved-transaction/transaction-list-filter';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { filter, firstValueFrom, type Observable } from 'rxjs';
import { SelectionToolbar } from '../batch/selection-toolbar';
import { TransactionSelection } from '../batch/transaction-selection';
import { TransactionFilterOrderBy } from '../filters/transaction-filter-order-by';
import { TransactionsSummary } from '../summary/transactions-summary';
import { ListHeader } from './list-header';
import { MissingPartsLoader } from './missing-parts';
import { FIRST_PAGE_SIZE, type SortChange } from './paged-transactions';
import { rowSlots } from './row-slots';
import { TransactionRow } from './transaction-row';
import { TransactionsTable } from './transactions-table';

/**
 * Every list of saved transactions. Its owner loads them: all at once, or page by page with `PagedTransactions`.
 * The filters are the application's, `TransactionsListService.initiallySelectedFilters`.
 */
@Component({
  selector: 'transactions-list',
  imports: [KIT, ListHeader, MatPaginator, SelectionToolbar, TransactionRow, TransactionsSummary, TransactionsTable],
  templateUrl: './transactions-list.html',
  styleUrl: './transactions-list.scss',
  host: { class: 'page' },
})
export class TransactionsList {
  readonly #service = inject(TransactionsListService);
  readonly #transactionFilterOrderBy = inject(TransactionFilterOrderBy);
  readonly #dialogs = inject(TransactionDialogs);
  readonly #missingParts = inject(MissingPartsLoader);
  readonly #pages = inject(PaginatorPipe);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #injector = inject(Injector);
  readonly #isByDueDate = inject(Router).url.includes('byduedate');
  protected readonly state = inject(StateProvider);

  /** From the first of the owner's query on. Actions change this list and its transactions in place. */
  readonly transactions = input.required<Transaction[]>();
  /** How many the query matches, when not all are loaded. */
  readonly totalTransactions = input(0);
  readonly isLoading = input(false);
  readonly hasFailed = input(false);
  readonly #settled = toObservable(this.isLoading).pipe(filter((isLoading) => !isLoading));
  readonly showCustomer = input(true);
  readonly showDuration = input(false, { transform: booleanAttribute });
  readonly showHeader = input(true);
  readonly showTransactionsSummary = input(true);
  readonly mode = input<'list' | 'table'>('list');
  /** Read-only: no selection and no menus. */
  readonly customerApp = input(false, { transform: booleanAttribute });
  readonly pageSetter = input<Observable<number>>();
  /** Loads and answers what the owner has not loaded yet, too. */
  readonly loadAll = input<() => Promise<Transaction[] | null>>();
  readonly pageSizeOptions = input([10, 25, 50, 100]);
  readonly fromDate = input<Dayjs>();
  readonly toDate = input<Dayjs>();
  /** Whether the list starts descending. */
  readonly sortDirection = input(true);

  /** The page is not loaded yet, or the page size has changed while some are not. */
  readonly onPageChange = output<PageEvent>();
  /** Also after an action has changed a row. */
  readonly onSortChange = output<SortChange>();
  readonly navigated = outputFromObservable(this.#service.navigated);
  readonly customerClicked = output<Contact>();
  readonly retry = output();

  protected readonly lastSort = signal<SortKey>(this.#isByDueDate ? 'DueDate' : 'TransactionDateTime');
  protected readonly isDescending = linkedSignal(() => this.sortDirection() && !this.#isByDueDate);
  protected readonly sortFilterBy = computed<TransactionSortFilter>(() => ({
    selectedFilters: this.#service.initiallySelectedFilters,
    sortBy: this.lastSort(),
    sortDirection: this.isDescending() ? 1 : -1,
  }));

  protected readonly loaded = computed(() => {
    this.#service.changes();
    return [...this.transactions()];
  });
  readonly #passing = computed(() => this.#filtered(this.loaded()));
  protected readonly filteredTransactions = computed(() =>
    this.mode() === 'table' ? this.loaded() : this.#withTicked(this.#passing(), this.loaded()),
  );
  protected readonly hasDueDates = computed(() => this.loaded().some(({ DueDateTime }) => DueDateTime));
  protected readonly hasMore = computed(() => this.loaded().length < this.totalTransactions());
  readonly #isWhole = computed(() => !this.isLoading() && !this.hasFailed() && !this.hasMore());
  protected readonly paginatorLength = computed(() =>
    this.hasMore() ? this.totalTransactions() : this.filteredTransactions().length,
  );

  protected readonly pageSize = signal(FIRST_PAGE_SIZE);
  /** Back to the first page with every new order or filter. */
  readonly #chosenPage = linkedSignal({ source: this.sortFilterBy, computation: () => 0 });
  /** An action may take the last row off the last page. */
  protected readonly pageIndex = computed(() =>
    Math.max(0, Math.min(this.#chosenPage(), Math.ceil(this.paginatorLength() / this.pageSize()) - 1)),
  );

  protected readonly page = computed(() =>
    this.#pages.transform(this.filteredTransactions(), this.pageSize(), this.pageIndex()),
  );
  protected readonly slots = rowSlots(this.loaded, this.page);

  readonly selection = new TransactionSelection(this.loaded, this.#passing, this.hasMore);
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly mobileSummaryOpen = signal(false);
  protected readonly isOpening = signal(false);
  private readonly rows = viewChild.required<ElementRef<HTMLElement>>('rows');
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');

  constructor() {
    effect((onCleanup) => {
      const subscription = this.pageSetter()?.subscribe((index) => this.#chosenPage.set(index));
      onCleanup(() => subscription?.unsubscribe());
    });
    effect(() => {
      void this.#service.initiallySelectedFilters;
      untracked(() => this.selection.pruneSelectionToVisible());
    });
    // The owner shows something else. Of rows that were ticked before, perhaps not all would be loaded again.
    effect(() => {
      if (!this.loaded().length) untracked(() => this.selection.deselectAll());
    });
  }

  async showTransactionDetail(transaction: Transaction, isReadOnly = this.customerApp()): Promise<void> {
    if (isReadOnly) return this.#view(transaction);
    const changed = await this.#dialogs.open(transaction, { transactions: this.transactions() });
    if (changed) this.reportOrder();
  }

  protected pageChanged(event: PageEvent): void {
    const isResized = event.pageSize !== this.pageSize();
    this.pageSize.set(event.pageSize);
    this.#chosenPage.set(event.pageIndex);
    const isMissing = this.loaded().length < (event.pageIndex + 1) * event.pageSize;
    if (this.hasMore() && (isMissing || isResized)) this.onPageChange.emit(event);
    for (const area of [this.rows(), this.scroller()]) area.nativeElement.scrollTop = 0;
  }

  /** Sorted and filtered, of all pages: whoever prints, exports or ticks the list means all of it. */
  protected readonly wholeList = async (): Promise<Transaction[] | null> => {
    const load = this.loadAll() ?? (() => this.#whenLoaded());
    const all = this.#isWhole() ? this.loaded() : await load();
    if (!all) this.#toasts.toastError('Not all transactions could be loaded. Please try again.');
    return all && this.#withTicked(this.#filtered(all), all);
  };

  /** Of days that were just chosen, the rows before them are still on show. */
  async #whenLoaded(): Promise<Transaction[] | null> {
    await firstValueFrom(this.#settled, { defaultValue: false });
    return this.#isWhole() ? this.loaded() : null;
  }

  #filtered(sales: Transaction[]): Transaction[] {
    return this.#transactionFilterOrderBy.transform(sales, this.sortFilterBy()) ?? [];
  }

  /** An action can take a ticked row out of the filters. The next one would still go for it, so it stays on show. */
  #withTicked(passing: Transaction[], sales: Transaction[]): Transaction[] {
    const onShow = new Set(passing);
    const left = sales.filter((sale) => this.selection.isSelected(sale) && !onShow.has(sale));
    if (!left.length) return passing;
    const order = { ...this.sortFilterBy(), selectedFilters: [] };
    return this.#transactionFilterOrderBy.transform([...passing, ...left], order) ?? [];
  }

  protected orderBy(key: SortKey): void {
    this.isDescending.set(key !== this.lastSort() || !this.isDescending());
    this.lastSort.set(key);
    this.reportOrder();
  }

  protected reportOrder(): void {
    this.onSortChange.emit([this.lastSort(), this.isDescending(), this.pageSize()]);
  }

  protected customerDetailsClicked(customer: Contact): void {
    this.#log.log(['Showing customer details from transaction list', customer]);
    this.customerClicked.emit(customer);
  }

  async #view(transaction: Transaction): Promise<void> {
    if (this.isOpening()) return;
    this.isOpening.set(true);
    const complete = await this.#missingParts.complete(transaction).finally(() => this.isOpening.set(false));
    if (complete) await this.#dialogs.view(complete, { customerApp: true, injector: this.#injector });
  }
}
