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

/** What each order goes by. A transaction without a due date counts as due earliest. */
const SORT_VALUES: Record<SortKey, (sale: Transaction) => number | string> = {
  TransactionDateTime: (sale) => sale.TransactionDateTime.valueOf(),
  DueDate: (sale) => sale.DueDateTime?.valueOf() ?? 0,
  CustomerName: (sale) => sale.CustomerDisplayName,
  Total: (sale) => sale.TotalCalculatedIncludingTax,
  TotalDue: (sale) => sale.TotalDue,
};

function compare(a: number | string, b: number | string): number {
  return typeof a === 'number' ? a - Number(b) : names.compare(a, String(b));
}

/** Sorts a copy of a list and keeps the transactions that pass every filter. Without a sort key, newest first. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'trFilterOrderBy' })
export class TransactionFilterOrderBy implements PipeTransform {
  readonly #log = inject(LogProvider);

  transform(list: readonly Transaction[] | null | undefined, choice: TransactionSortFilter): Transaction[] | undefined {
    if (!list) return undefined;
    this.#log.log(['Sorting by ', choice]);
    const valueOf = SORT_VALUES[choice.sortBy ?? 'TransactionDateTime'];
    const sign = choice.sortBy && choice.sortDirection === -1 ? 1 : -1;
    try {
      // Each value is read once: a comparison reads two, and thousands of rows take many.
      return this.filter([...list], choice.selectedFilters)
        .map((sale) => ({ sale, value: valueOf(sale) }))
        .sort((a, b) => sign * compare(a.value, b.value))
        .map(({ sale }) => sale);
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }

  filter(list: Transaction[], filters: readonly TransactionListFilter[] | undefined): Transaction[] {
    return filters?.length ? list.filter((sale) => filters.every((filter) => passes(sale, filter))) : list;
  }
}
