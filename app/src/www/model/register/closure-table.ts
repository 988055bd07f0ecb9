import { Utilities } from '@core/utilities/utilities';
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

export function closureTableText(rows: readonly ClosureRow[], totals: ClosureRow): string {
  const separator = Utilities.NEWLINE + '-'.repeat(42) + Utilities.NEWLINE;
  const header = 'Actual'.padStart(17) + 'Recorded'.padStart(13) + 'Diff'.padStart(12);
  const line = ({ name, amounts }: ClosureRow) =>
    name.padEnd(10).slice(0, 10) + amounts.map((amount) => amount.padEnd(13)).join('');

  return [header, ...rows.map(line), line(totals)].map((text) => text + separator).join('');
}
