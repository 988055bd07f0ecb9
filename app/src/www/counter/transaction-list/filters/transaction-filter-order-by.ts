import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import type { Transaction } from '@model/transaction/transaction';
import type {
  SortKey,
  TransactionListFilter,
  TransactionSortFilter,
} from '@www/counter/saved-transaction/transaction-list-filter';
import { passes } from './filter-rules';

const names = new Intl.Collator();

/** Each sorts ascending. A transaction without a due date counts as due earliest. */
const ORDERS: Record<SortKey, (a: Transaction, b: Transaction) => number> = {
  TransactionDateTime: (a, b) => a.TransactionDateTime.valueOf() - b.TransactionDateTime.valueOf(),
  DueDate: (a, b) => (a.DueDateTime?.valueOf() ?? 0) - (b.DueDateTime?.valueOf() ?? 0),
  CustomerName: (a, b) => names.compare(a.CustomerDisplayName, b.CustomerDisplayName),
  Total: (a, b) => a.TotalPriceXQuantityXAmount - b.TotalPriceXQuantityXAmount,
  TotalDue: (a, b) => a.TotalDue - b.TotalDue,
};

/** Sorts a copy of a list and keeps the transactions that pass every filter. Without a sort key, newest first. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'trFilterOrderBy' })
export class TransactionFilterOrderBy implements PipeTransform {
  readonly #log = inject(LogProvider);

  transform(list: readonly Transaction[] | null | undefined, choice: TransactionSortFilter): Transaction[] | undefined {
    if (!list) return undefined;
    this.#log.log(['Sorting by ', choice]);
    const ascending = ORDERS[choice.sortBy ?? 'TransactionDateTime'];
    const sign = choice.sortBy && choice.sortDirection === -1 ? 1 : -1;
    try {
      return this.filter(
        list.toSorted((a, b) => sign * ascending(a, b)),
        choice.selectedFilters,
      );
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }

  filter(list: Transaction[], filters: readonly TransactionListFilter[] | undefined): Transaction[] {
    return filters?.length ? list.filter((sale) => filters.every((filter) => passes(sale, filter))) : list;
  }
}
