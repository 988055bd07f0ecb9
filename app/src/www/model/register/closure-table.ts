import { NEWLINE } from '@core/utilities/fixed-width';
import { type Markup, markup, table } from '../tags/markup';

/** A row's name, and its actual, recorded and differing amounts as money texts. */
export interface ClosureRow {
  name: string;
  amounts: string[];
}

export function closureTableHtml(rows: readonly ClosureRow[], totals: ClosureRow): Markup {
  const headers = ['', 'Actual', 'Recorded', 'Difference'].map((title) => markup`<th scope="col">${title}</th>`);
  const cells = ({ name, amounts }: ClosureRow) =>
    markup`<th scope="row">${name}</th>${amounts.map((amount) => markup`<td>${amount}</td>`)}`;

  return table('closuretable', [
    markup`<tr>${headers}</tr>`,
    rows.map((row) => markup`<tr>${cells(row)}</tr>`),
    markup`<tr class="totals">${cells(totals)}</tr>`,
  ]);
}

/** The name's columns, then those of each amount: 42 in all, since receipt paper would cut a longer row in two. */
const NAME_WIDTH = 10;
const AMOUNT_WIDTHS = [10, 11, 11];
const WIDE_AMOUNT_WIDTHS = [14, 14, 14];

const inColumns = (amounts: string[], widths: number[]) =>
  amounts.map((amount, index) => amount.padStart(widths[index])).join('');

function rowText({ name, amounts }: ClosureRow): string {
  const fits = amounts.every((amount, index) => amount.length < AMOUNT_WIDTHS[index]);
  if (!fits) return name + NEWLINE + inColumns(amounts, WIDE_AMOUNT_WIDTHS);
  return name.padEnd(NAME_WIDTH).slice(0, NAME_WIDTH) + inColumns(amounts, AMOUNT_WIDTHS);
}

export function closureTableText(rows: readonly ClosureRow[], totals: ClosureRow): string {
  const separator = NEWLINE + '-'.repeat(42) + NEWLINE;
  const header = { name: '', amounts: ['Actual', 'Recorded', 'Diff'] };
  return [header, ...rows, totals].map((row) => rowText(row) + separator).join('');
}
