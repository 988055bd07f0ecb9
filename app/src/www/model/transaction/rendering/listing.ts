/*
 * Renders one transaction as an entry of a longer list, in an HTML and a text form that show the
 * same parts in the same order. The lines come from the two line renderers, while the totals row
 * shares its cells between both forms. The tax list picks its form from the layout it is given,
 * and the column helper pads text cells.
 */
import { leftAlignRightAlign, NEWLINE } from '@core/utilities/fixed-width';
import { formatDate } from '../../tags/common-tags';
import type { TagLayout } from '../../tags/fill-tags';
import { type Markup, markup, table, tableRow, withBreaks } from '../../tags/markup';
import { owedOn } from '../debts';
import { linesHtml } from './lines-html';
import { linesText } from './lines-text';
import type { ListedSale } from './listed-sale';
import type { RenderStyle } from './render-options';

// A transaction as one entry of a list, such as a bulk invoice.

const COLUMN_WIDTH = 30;
const TAX_LIST_WIDTH = 20;

export interface TaxSum {
  Name: string;
  NumberValue: number;
}

/** A due date is shown only where an item tracks it. */
export function shownDueDate(sale: ListedSale) {
  return sale.DueDateTimeTracking ? sale.DueDateTime : null;
}

export function transactionHtml(sale: ListedSale, style: RenderStyle): Markup {
  const customer = style.options.customer && sale.Customer;
  const due = shownDueDate(sale);
  return table('transaction', [
    markup`<tr><th colspan="2">${sale.TransactionIds}</th></tr>`,
    customer && tableRow([customer.DisplayName, customer.getPhoneNumber()]),
    tableRow(['Date:', formatDate(sale.TransactionDateTime)]),
    due && tableRow(['Due date:', formatDate(due)]),
    markup`<tr><td colspan="2">${linesHtml(sale, style)}</td></tr>`,
    sale.Notes && markup`<tr><td colspan="2" class="transactionNotes">${withBreaks(sale.Notes)}</td></tr>`,
  ]);
}

export function transactionText(sale: ListedSale, style: RenderStyle): string {
  const customer = style.options.customer && sale.Customer;
  const due = shownDueDate(sale);
  const rows = [sale.TransactionIds];
  if (customer) rows.push(`${sale.CustomerDisplayName} | ${customer.getPhoneNumber()}`);
  rows.push(`Date: ${formatDate(sale.TransactionDateTime)}`);
  if (due) rows.push(`Due date: ${formatDate(due)}`);
  // The lines end with a line break of their own, so the join leaves a blank line before the
  // notes.
  rows.push(linesText(sale, style));
  if (sale.Notes) rows.push(sale.Notes);
  return rows.join(NEWLINE) + NEWLINE;
}

/**
 * These amounts use money and not price, so they appear even when the template hides prices. The
 * amount due is worked out by owedOn and not read from TotalDue.
 */
function totalsCells(sale: ListedSale, style: RenderStyle): string[] {
  return [
    `Total ex tax: ${style.money(sale.TotalCalculatedExcludingTax)}`,
    `Total tax: ${style.money(sale.TotalCalculatedTax)}`,
    `Total: ${style.money(sale.TotalCalculatedIncludingTax)}`,
    `Total due: ${style.money(owedOn(sale))}`,
  ];
}

export function totalsRowHtml(sale: ListedSale, style: RenderStyle): Markup {
  return table('trtotalsrow', tableRow(totalsCells(sale, style)));
}

export function totalsRowText(sale: ListedSale, style: RenderStyle): string {
  // Trimming removes the padding after the last cell, which no further column needs.
  return textColumns(totalsCells(sale, style)).trimEnd();
}

/**
 * In text, each row is 20 characters wide: GST and 2.00 take 7, which leaves 13 spaces between
 * them. When prices are off the names remain and the amounts are empty.
 */
export function taxList(sums: readonly TaxSum[], style: RenderStyle, { isHtml }: TagLayout): Markup | string {
  const rows = sums.map(({ Name, NumberValue }) => [Name, style.price(NumberValue)] as const);
  return isHtml
    ? table(
        'taxes',
        rows.map((row) => tableRow(row)),
      )
    : rows.map(([name, amount]) => leftAlignRightAlign(name, amount, TAX_LIST_WIDTH)).join(NEWLINE);
}

/** The cells side by side, each padded to its column's width. */
export function textColumns(cells: readonly string[], span = 1): string {
  // Padding never shortens a cell, so one longer than its column pushes the next to the right. A
  // span of 2 gives a column of 60.
  return cells.map((cell) => cell.padEnd(COLUMN_WIDTH * span)).join('');
}
