/*
 * Turns invoice records into the rows of the report and those rows into an export table. Amounts
 * may arrive as strings and are made numbers once, in `invoiceRow`, so sorting and adding can rely
 * on them. Whether a row is paid is settled there too and doesn't follow later changes to the
 * invoice.
 */
import type { Dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { Invoice } from '@model/invoice/invoice';
import { numeric, sumOf } from '@model/transaction/line-amounts';
import { shortDate } from '@shared/dates/short-date';
import { type ExportColumn, exportTable } from '../table/export-table';

/**
 * The order of these keys is the order of the amount columns in the export, and of the totals
 * beneath them.
 */
const AMOUNTS = {
  TotalExTax: 'Total ex tax',
  TotalTax: 'Total tax',
  TotalIncTax: 'Total inc tax',
  TotalDue: 'Total due',
} as const;
/**
 * What may remain due on a paid invoice, this value included: 0.005 still counts as paid, 0.006
 * doesn't.
 */
const HALF_A_CENT = 0.005;

type Amount = keyof typeof AMOUNTS;

export interface InvoiceWithTotals extends Record<Amount, number | string> {
  Invoice: object;
  HasPayments?: boolean;
}

export interface BulkInvoiceReportRow extends Record<Amount, number> {
  invoice: Invoice;
  paid: boolean;
  hasPayments: boolean;
}

export function invoiceRow(invoice: Invoice, record: Omit<InvoiceWithTotals, 'Invoice'>): BulkInvoiceReportRow {
  const [TotalIncTax, TotalDue] = [numeric(record.TotalIncTax), numeric(record.TotalDue)];
  return {
    invoice,
    TotalExTax: numeric(record.TotalExTax),
    TotalTax: numeric(record.TotalTax),
    TotalIncTax,
    TotalDue,
    paid: TotalIncTax > 0 ? TotalDue <= HALF_A_CENT : !!invoice.IsPaid,
    hasPayments: !!record.HasPayments,
  };
}

export const statusOf = ({ paid }: BulkInvoiceReportRow) => (paid ? 'Paid' : 'Unpaid');

export const dayText = (day: Dayjs | null) => (day ? shortDate(day) : '');

export function exportData(rows: readonly BulkInvoiceReportRow[]): string[][] {
  const amounts = Object.keys(AMOUNTS) as Amount[];
  const lines = exportTable(rows, [
    ['Invoice #', ({ invoice }) => invoice.Id],
    ['Customer', ({ invoice }) => invoice.Customer?.DisplayName],
    ['Invoice date', ({ invoice }) => dayText(invoice.InvoiceDate)],
    ['From date', ({ invoice }) => dayText(invoice.InvoiceFromDate)],
    ['To date', ({ invoice }) => dayText(invoice.InvoiceToDate)],
    ['Due date', ({ invoice }) => dayText(invoice.DueDate)],
    ...amounts.map((amount): ExportColumn<BulkInvoiceReportRow> => [
      AMOUNTS[amount],
      (row) => Utilities.roundCurrency(row[amount]),
    ]),
    ['Status', statusOf],
  ]);
  // Adds the unrounded amounts and rounds once, so the rounding of single rows doesn't pile up.
  const totals = amounts.map((amount) => Utilities.roundCurrency(sumOf(rows, (row) => row[amount])));
  // The five blanks stand under the customer and the four dates, and the last one under the
  // status. A column added before the amounts needs another blank, or the totals shift.
  return [...lines, ['Totals', ...Array<string>(5).fill(''), ...totals, '']];
}
