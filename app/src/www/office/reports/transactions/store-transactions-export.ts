/*
 * Lays out the export of single transactions as pairs of a header and a function that reads the
 * cell from a sale. The sales and the pairs go to exportTable together, so a column is added,
 * moved or dropped by changing one pair. The caller supplies the date formatting.
 */
import type { Dayjs } from '@core/utilities/dates';
import { getUnique } from '@core/utilities/lists';
import { Utilities } from '@core/utilities/utilities';
import type { Transaction } from '@model/transaction/transaction';
import { exportTable } from '../table/export-table';

const money = (amount: number) => Utilities.roundCurrency(amount);

/**
 * A sale may lack a customer; its customer cells are then undefined, and dateTime has to accept a
 * missing time. The percentage is rounded to a whole number, 66.6 becoming 67%. Each category name
 * appears once, and lines without a category count as an empty name.
 */
export function storeTransactionsExport(sales: readonly Transaction[], dateTime: (time?: Dayjs | null) => string) {
  return exportTable(sales, [
    ['Transaction No.', (sale) => sale.TransactionIds],
    ['Transaction date/time', (sale) => dateTime(sale.TransactionDateTime)],
    ['Due date/time', (sale) => dateTime(sale.DueDateTime)],
    ['Duration', (sale) => sale.Calc_TotalTurnaroundMinutes],
    ['Customer No.', ({ Customer }) => Customer?.Id],
    ['Customer ID', ({ Customer }) => Customer?.ContactId],
    ['Customer added on', ({ Customer }) => dateTime(Customer?.InsertDateTime)],
    ['Customer name', ({ Customer }) => Customer?.DisplayName],
    ['Phone', ({ Customer }) => Customer?.getPhoneNumber()],
    ['Email', ({ Customer }) => Customer?.Email],
    ['Total excl tax', (sale) => money(sale.TotalCalculatedExcludingTax)],
    ['Total tax', (sale) => money(sale.TotalCalculatedTax)],
    ['Total incl tax', (sale) => money(sale.TotalCalculatedIncludingTax)],
    ['Items QTY', (sale) => sale.TotalItemQuantity],
    ['Pieces', (sale) => sale.TotalPiecesQuantity],
    ['Paid', (sale) => money(sale.TotalPaid)],
    ['Due', (sale) => money(sale.TotalDue)],
    ['Percentage done', (sale) => `${Math.round(sale.AveragePercentProcessed)}%`],
    ['Collected items', (sale) => sale.Calc_TotalItemCollected],
    ['Categories', (sale) => getUnique(sale.TransactionDetails.map((line) => line.Category?.Name ?? '')).join(',')],
  ]);
}
