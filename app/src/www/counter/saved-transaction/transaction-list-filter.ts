import { NameValue } from '@core/utilities/name-value';

/** The choice "Progressed", which only the Done filter offers. */
export const PROGRESSED_CHOICE = 700;

/** One filter of the transactions list. `NumberValue` is its code. */
export class TransactionListFilter extends NameValue<string | undefined> {
  /** The code for "has", the code negated for "has not", or `PROGRESSED_CHOICE`. */
  declare NumberSelected?: number;
}

export type SortKey = 'TransactionDateTime' | 'DueDate' | 'CustomerName' | 'Total' | 'TotalDue';

/** The user's whole choice for a list. */
export interface TransactionSortFilter {
  selectedFilters?: readonly TransactionListFilter[];
  /** 1 is descending. */
  sortDirection?: 1 | -1;
  sortBy?: SortKey;
}

export function filterLabel({
  Name,
  NumberSelected = 0,
}: Pick<TransactionListFilter, 'Name' | 'NumberSelected'>): string {
  if (NumberSelected === PROGRESSED_CHOICE) return 'Progressed';
  return NumberSelected < 0 ? `Not ${Name.toLowerCase()}` : Name;
}

/** A copy of the filter with a choice made. */
export function chosen(filter: TransactionListFilter, choice: Partial<TransactionListFilter>): TransactionListFilter {
  const copy = new TransactionListFilter();
  copy.copyFrom(filter);
  copy.copyFrom(choice);
  return copy;
}
