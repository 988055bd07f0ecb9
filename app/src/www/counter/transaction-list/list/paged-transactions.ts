import { inject, signal } from '@angular/core';
import type { PageEvent } from '@angular/material/paginator';
import { LogProvider } from '@core/log/log-provider';
import { ModelFactory } from '@model/model-factory';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import type { SortKey } from '@www/counter/saved-transaction/transaction-list-filter';
import { firstValueFrom, type Observable, Subject } from 'rxjs';

export const FIRST_PAGE_SIZE = 10;
const WHOLE_LIST_PAGE = 500;

export type SortChange = [sortBy: SortKey, isDescending: boolean, pageSize: number];

export interface PageRequest {
  skip: number;
  pageSize: number;
  sortBy: SortKey;
  isDescending: boolean;
}

export interface TransactionsPage {
  Transactions: SavedTransaction[];
  /** Of the whole list. */
  Count: number;
}

/**
 * For the owner of a `transactions-list` that loads page by page. Make it in a field, bind its signals, `pageSetter`,
 * `pageChanged`, `sortChanged` and `retry` to the list, and call `restart` to begin and whenever the query changes.
 */
export class PagedTransactions {
  readonly transactions = signal<Transaction[]>([]);
  readonly totalTransactions = signal(0);
  readonly isLoading = signal(false);
  readonly hasFailed = signal(false);
  readonly pageSetter = new Subject<number>();

  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  #request: PageRequest = { skip: 0, pageSize: FIRST_PAGE_SIZE, sortBy: 'TransactionDateTime', isDescending: true };
  #lastPageSize = FIRST_PAGE_SIZE;
  #whole?: Promise<Transaction[] | null>;
  /** Another one after each `restart` that clears the list. */
  #query = {};

  /** With `asStored` the rows keep the totals that the back-end gave them. */
  constructor(
    private readonly query: (request: PageRequest) => Observable<TransactionsPage | null>,
    private readonly options: { asStored?: boolean } = {},
  ) {}

  /**
   * The rows on show stay until the reply, unless `clear` says that they belong to another query. As many are loaded again,
   * since some may be ticked.
   */
  restart({ clear = true, atLeast = 0 } = {}): Promise<boolean> {
    if (clear) {
      this.#query = {};
      this.#whole = undefined;
      this.transactions.set([]);
      this.totalTransactions.set(0);
    }
    this.pageSetter.next(0);
    return this.#load({ skip: 0, pageSize: Math.max(atLeast, this.#lastPageSize, this.transactions().length) });
  }

  /** Reads what is on show again, and stays on the page. */
  refresh(): Promise<boolean> {
    return this.#load({ skip: 0, pageSize: this.#request.skip + this.#request.pageSize });
  }

  /** The list puts what is there in order by itself. It names the same order again when an action has changed a row. */
  async sortChanged([sortBy, isDescending, pageSize]: SortChange): Promise<boolean> {
    const isReordered = sortBy !== this.#request.sortBy || isDescending !== this.#request.isDescending;
    const isWhole = !this.isLoading() && !this.hasFailed() && this.transactions().length >= this.totalTransactions();
    this.#request = { ...this.#request, sortBy, isDescending };
    this.#lastPageSize = pageSize;
    return (isReordered && isWhole) || this.restart({ clear: false });
  }

  pageChanged({ pageIndex, pageSize }: Pick<PageEvent, 'pageIndex' | 'pageSize'>): Promise<boolean> {
    if (pageSize !== this.#lastPageSize) {
      this.#lastPageSize = pageSize;
      return this.restart({ clear: false });
    }
    // Everything up to the end of that page, since the user may have paged past a reply that never came.
    const skip = this.isLoading() && this.#request.skip === 0 ? 0 : this.transactions().length;
    return this.#load({ skip, pageSize: (pageIndex + 1) * pageSize - skip });
  }

  retry(): Promise<boolean> {
    return this.#load({});
  }

  /** Every row of the query as it is now, for what speaks of the whole list. Nothing when some could not be had. */
  readonly loadAll = (): Promise<Transaction[] | null> => {
    const query = this.#query;
    return (this.#whole ??= this.#loadWhole(query).finally(() => {
      if (query === this.#query) this.#whole = undefined;
    }));
  };

  async #loadWhole(query: object): Promise<Transaction[] | null> {
    let [skip, count] = [0, 0];
    do {
      const hasCome = await this.#load({ skip, pageSize: WHOLE_LIST_PAGE });
      if (query !== this.#query || this.hasFailed()) return null;
      // A sale that came or went meanwhile has moved the others across the pages, or had the list read again.
      const hasMoved = !hasCome || (skip > 0 && count !== this.totalTransactions());
      count = this.totalTransactions();
      skip = hasMoved ? 0 : skip + WHOLE_LIST_PAGE;
    } while (skip === 0 || skip < count);
    return this.transactions();
  }

  /** Answers whether the rows came, and were still wanted. */
  async #load(changes: Partial<PageRequest>): Promise<boolean> {
    const request = (this.#request = { ...this.#request, ...changes });
    this.isLoading.set(true);
    const page = await firstValueFrom(this.query(request), { defaultValue: null });
    if (request !== this.#request) return false;

    this.isLoading.set(false);
    this.hasFailed.set(!page?.Transactions);
    if (!page?.Transactions) return false;
    const loaded = this.#log.muted(() => page.Transactions.map((row) => this.#modelOf(row)));
    const rows = [...this.transactions().slice(0, request.skip), ...loaded];
    // A sale made meanwhile pushes the last row of one page onto the next; listed twice, it could be paid twice.
    this.transactions.set([...new Map(rows.map((row) => [row.TransactionId, row])).values()]);
    this.totalTransactions.set(page.Count);
    return true;
  }

  #modelOf(row: SavedTransaction): Transaction {
    const sale = this.#factory.createTransaction();
    sale.updateFrom(row, { recalculate: !this.options.asStored });
    return sale;
  }
}
