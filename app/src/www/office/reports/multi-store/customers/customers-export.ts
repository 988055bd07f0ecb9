/*
 * Writes the customer reports as rows of cells for a file: a summary of all stores first, then a
 * block for each store. The summary rows come from the same totals functions as those on the page.
 * Amounts are turned into currency text here, whereas plain counts stay numbers.
 */
import { formatPercent } from '@angular/common';
import { roundCurrency } from '@core/utilities/numbers';
import { newReturningExport, shareOf, totalOf } from '../../customers/new-or-returning/new-returning-rows';
import { type ExportColumn, exportTable } from '../../table/export-table';
import { type ExportRows, SEPARATOR } from '../multi-store-export';
import { byCompany, type Debt, debtTotals, type StoreDebts, type StoreVisits, visitTotals } from './customer-figures';

/**
 * Puts company and store in front of the given columns, which is why each row needs both names.
 * Without rows it gives nothing at all, not even the heading, so an empty report exports as an
 * empty list.
 */
function summary<Row extends { company: string; name: string }>(rows: Row[], columns: ExportColumn<Row>[]): ExportRows {
  if (!rows.length) return [];
  const table = exportTable(rows, [['Company', (row) => row.company], ['Store', (row) => row.name], ...columns]);
  return [['Summary - All stores'], SEPARATOR, ...table, SEPARATOR, SEPARATOR];
}

/**
 * The company stands in brackets after the store's name, because stores of different companies may
 * share a name.
 */
function block({ store, company }: StoreDebts | StoreVisits, table: ExportRows): ExportRows {
  return [[`${store.Name} (${company.Name})`], ...table, SEPARATOR];
}

/**
 * Writes a figure with its share in brackets, rounded to a whole percent: a share of 0.256 reads
 * 26%. If the share is not a number the brackets stay empty. The write function formats the figure
 * alone, as text by default or as currency for amounts.
 */
function withShare(part: number, rest: number, write: (figure: number) => string = String): string {
  const share = shareOf(part, rest);
  return `${write(part)} (${Number.isNaN(share) ? '' : formatPercent(share, 'en-US', '1.0-0')})`;
}

/**
 * Part and rest swap places between the new and the returning columns, so each pair of shares is
 * measured against the same two figures. The stores' blocks follow in the order given.
 */
export function visitsExport(visits: readonly StoreVisits[]): ExportRows {
  return [
    ...summary(visits.map(visitTotals), [
      ['New customers', (row) => withShare(row.newCustomers, row.returningCustomers)],
      ['Returning customers', (row) => withShare(row.returningCustomers, row.newCustomers)],
      [
        'New customer transactions',
        (row) => withShare(row.newCustomersTransactions, row.returningCustomersTransactions, roundCurrency),
      ],
      [
        'Returning customers transactions',
        (row) => withShare(row.returningCustomersTransactions, row.newCustomersTransactions, roundCurrency),
      ],
      ['Total customers', (row) => row.newCustomers + row.returningCustomers],
      ['Total transactions', (row) => roundCurrency(totalOf(row))],
    ]),
    ...visits.flatMap((ofStore) => block(ofStore, newReturningExport(ofStore.data, ofStore.xAxisLabel))),
  ];
}

/**
 * Typed on the bare debt so that the same columns fit both a customer's entry and a store's
 * summary row, which share these three fields.
 */
const DEBT_COLUMNS: ExportColumn<Debt>[] = [
  ['Total transactions', (debt) => roundCurrency(debt.Total)],
  ['Total paid', (debt) => roundCurrency(debt.TotalPaid)],
  ['Total outstanding', (debt) => roundCurrency(debt.Outstanding)],
];

export function debtsExport(debts: readonly StoreDebts[]): ExportRows {
  const customers = ({ data }: StoreDebts) =>
    exportTable(data, [['Customer', ({ Customer }) => Customer.DisplayName], ...DEBT_COLUMNS]);
  // The summary keeps the order in which the stores were given, while the blocks below bring the
  // stores of one company together. For North1, South1, North2 the blocks run North1, North2,
  // South1.
  return [
    ...summary(debts.map(debtTotals), [['Total customers', (row) => row.TotalCustomers], ...DEBT_COLUMNS]),
    ...byCompany(debts)
      .flat()
      .flatMap((ofStore) => block(ofStore, customers(ofStore))),
  ];
}
