/*
 * Turns productivity rows into a table of text for a file. One list holds header, figure and
 * format for each column; `figureFileColumns` makes columns from it according to the reader's
 * rights, and `prepareExport` puts the employee's name in front.
 */
import { formatPercent } from '@angular/common';
import { roundCurrency } from '@core/utilities/numbers';
import { getTimeFromMins } from '@core/utilities/times';
import { type ExportColumn, exportTable } from '../../table/export-table';
import { type EmployeeProductivityRow, type ProductivityFigure, WAGE_FIGURES } from './employee-productivity-row';

/**
 * Takes a fraction and rounds to a whole percent: 0.525 becomes '53%'. The locale is fixed, so the
 * file doesn't vary with the user's language.
 */
const percentage = (ratio: number) => formatPercent(ratio, 'en-US', '1.0-0');

/**
 * The order here is the order in the file. These 16 figures and the name make 17 columns.
 */
const FIGURES: [header: string, figure: ProductivityFigure, format: (value: number) => string][] = [
  ['Transactions before surcharge / discount', 'TransactionsBeforeSurchargeDiscount', roundCurrency],
  ['Transactions', 'TransactionsAmount', roundCurrency],
  ['Processes before surcharge / discount', 'ProcessBeforeSurchargeDiscount', roundCurrency],
  ['Processes', 'ProcessAmount', roundCurrency],
  ['Total process duration', 'ProcessDuration', getTimeFromMins],
  ['Total time logged (clock-in/out)', 'TotalWorkMinutes', getTimeFromMins],
  ['Duration / Logged time Ratio (%)', 'DurationLogRatio', percentage],
  ['Hourly wages', 'HourlyWage', roundCurrency],
  ['Commission for Transactions', 'TrCommission', roundCurrency],
  ['Commission for Processes', 'PrCommission', roundCurrency],
  ['Total commissions', 'TotalCommission', roundCurrency],
  ['Total wages and commissions', 'TotalWage', roundCurrency],
  ['Net remaining for processes', 'NetProcesses', roundCurrency],
  ['Staff payments to processes ratio (%)', 'WageProcessesRatio', percentage],
  ['Net remaining for transactions', 'NetTransactions', roundCurrency],
  ['Staff payments to transactions ratio (%)', 'WageTransactionRatio', percentage],
];

/** The columns are the same for every role; the wages' cells stay empty for one that may not see them. */
export function figureFileColumns({ canViewWages = false }, { without = [] as ProductivityFigure[] } = {}) {
  // `without` drops a column with its header, while a missing right only empties cells.
  // Commissions aren't among `WAGE_FIGURES`, so they stay readable for everyone.
  return FIGURES.filter(([, figure]) => !without.includes(figure)).map(
    ([header, figure, format]): ExportColumn<EmployeeProductivityRow> => [
      header,
      (row) => (canViewWages || !WAGE_FIGURES.includes(figure) ? format(row[figure]) : ''),
    ],
  );
}

/**
 * An undefined `canViewWages` counts as false, through the default in `figureFileColumns`.
 */
export function prepareExport(
  rows: readonly EmployeeProductivityRow[],
  rights: { canViewWages?: boolean },
): string[][] {
  return exportTable(rows, [['Employee', (row) => row.DisplayName], ...figureFileColumns(rights)]);
}
