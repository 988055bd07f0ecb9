/*
 * Turns the visit records of each period into rows that set new customers against returning ones,
 * and derives the totals and the exported table from those rows. newReturningRows runs first, as
 * the other functions work on its result. Amounts are rounded to cents at each stage.
 */
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { exportTable } from '../../table/export-table';

/** The new, or the returning, customers of one period. */
export interface CustomerVisits {
  IsNew: boolean;
  Quantity: number;
  Total: number;
}

export interface NewReturningRow {
  name: string;
  newCustomers: number;
  returningCustomers: number;
  newCustomersTransactions: number;
  returningCustomersTransactions: number;
}

/**
 * Taken from the function's result, so the names that the table composes for its footers are
 * type-checked against it.
 */
export type NewReturningTotals = ReturnType<typeof newReturningTotals>;

/** One row for each period of `groupByPeriod`, whose records may be those of several stores. */
export function newReturningRows(periods: readonly { name: string; rows: CustomerVisits[] }[]): NewReturningRow[] {
  return periods.map(({ name, rows }) => {
    // Rows of the other kind add 0, so several records of one kind in a period are summed
    // together.
    const sum = (isNew: boolean, field: 'Quantity' | 'Total') =>
      sumOf(rows, (row) => (row.IsNew === isNew ? row[field] : 0));
    return {
      name,
      newCustomers: sum(true, 'Quantity'),
      returningCustomers: sum(false, 'Quantity'),
      newCustomersTransactions: roundToCents(sum(true, 'Total')),
      returningCustomersTransactions: roundToCents(sum(false, 'Total')),
    };
  });
}

export function totalOf(row: NewReturningRow): number {
  return roundToCents(row.newCustomersTransactions + row.returningCustomersTransactions);
}

/** Not a number when there is nothing to divide. */
export function shareOf(part: number, rest: number): number {
  // 1 against 2 gives a third. A sum of 0 gives NaN, which the caller has to turn into a text or a
  // number.
  return part + rest ? part / (part + rest) : NaN;
}

/**
 * Ratios are fractions, not percentages: 1 new and 4 returning customers give 0.2 and 0.8.
 */
export function newReturningTotals(rows: readonly NewReturningRow[]) {
  // Counts take the same rounding as money, which leaves whole numbers unchanged.
  const sum = (field: Exclude<keyof NewReturningRow, 'name'>) => roundToCents(sumOf(rows, (row) => row[field]));
  // NaN is falsy and becomes 0 here, unlike the share of a single row, which stays NaN.
  const ratio = (part: number, rest: number) => shareOf(part, rest) || 0;
  const [fresh, returning] = [sum('newCustomers'), sum('returningCustomers')];
  const [freshSales, returningSales] = [sum('newCustomersTransactions'), sum('returningCustomersTransactions')];
  return {
    totalNewCustomers: fresh,
    totalNewCustomersRatio: ratio(fresh, returning),
    totalReturningCustomers: returning,
    totalReturningCustomersRatio: ratio(returning, fresh),
    totalNewCustomersTransactions: freshSales,
    totalNewCustomersTransactionsRatio: ratio(freshSales, returningSales),
    totalReturningCustomersTransactions: returningSales,
    totalReturningCustomersTransactionsRatio: ratio(returningSales, freshSales),
    totalTotal: roundToCents(freshSales + returningSales),
  };
}

/**
 * The first header follows the interval of the report; the last column is worked out per row by
 * totalOf.
 */
export function newReturningExport(rows: readonly NewReturningRow[], periodTitle: string) {
  return exportTable(rows, [
    [periodTitle, (row) => row.name],
    ['New customers', (row) => row.newCustomers],
    ['Returning customers', (row) => row.returningCustomers],
    ['New customers transactions', (row) => row.newCustomersTransactions],
    ['Returning customers transactions', (row) => row.returningCustomersTransactions],
    ['Total transactions', totalOf],
  ]);
}
