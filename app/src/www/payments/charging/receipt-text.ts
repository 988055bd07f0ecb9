/*
 * Turns a processor's receipt into fixed-width text: JSON rows are decoded as URL parameters and
 * laid out as name and value, while plain text is cut to the width.
 */
import { rowWithAmount } from '@core/utilities/fixed-width';
import { isJson } from '@core/utilities/json';
import type { ProcessorPaymentReply } from './payment-result';

const USUAL_WIDTH = 40;
/** Headings and greetings, which the store's own receipt has. */
const DROPPED_ROWS = ['merchantTitle', 'cardholderHeader', 'retain', 'thanks'];
const PLAIN_HEADING_LINES = 2;

/**
 * An empty JSON list counts as no receipt, just like null.
 */
export function receiptOf({ Receipt }: ProcessorPaymentReply): string {
  return Receipt === '[]' ? '' : (Receipt ?? '');
}

/** A processor's receipt as fixed-width text. Throws on JSON that is not a list of rows. */
export function formatReceipt(receipt: string, width = 0): string {
  // A missing, zero or NaN width falls back to 40, and 12.7 becomes 12.
  const columns = width >= 1 ? Math.floor(width) : USUAL_WIDTH;
  return isJson(receipt) ? formatRows(JSON.parse(receipt) as { Text: string }[], columns) : sliced(receipt, columns);
}

function formatRows(rows: { Text: string }[], width: number): string {
  return rows
    .map((row) => new URLSearchParams(row.Text))
    .filter((row) => !DROPPED_ROWS.includes(row.get('key') ?? ''))
    .map((row) => ({ name: row.get('name') ?? '', value: row.get('value') ?? '' }))
    .filter(({ name, value }) => name || value)
    .map(({ name, value }) => `${rowWithAmount(name, value, width)}\n`)
    .join('');
}

function sliced(text: string, width: number): string {
  // The `s` flag lets the dot match line breaks too, so they count as characters of a slice. Empty
  // text matches nothing and gives an empty result.
  const lines = text.match(new RegExp(`.{1,${width}}`, 'gs')) ?? [];
  return lines.slice(PLAIN_HEADING_LINES).join('\n');
}
