/*
 * Finds the voided or returned sales that would still weigh on an invoice total, and words the
 * questions put to the user before an invoice is created. flaggedTransactions groups such sales by
 * number and drops the groups that cancel out; flaggedQuestion turns what is left into HTML.
 * otherCustomersQuestion words a separate warning, and both questions share one function that
 * lists the labels. Nothing here opens a dialog or changes a sale.
 */
import { escapeHtml } from '@core/utilities/escape-html';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';

export interface Flagged {
  transaction: Transaction;
  /**
   * False means returned only; a sale that is both voided and returned counts as voided.
   */
  voided: boolean;
}

export interface StatusesOf {
  TransactionId?: string;
  TransactionStatuses?: readonly { Status?: Status }[];
}

const LISTED_LABELS = 10;

/**
 * The voided or returned transactions whose counter transaction, which has the same number, is not among them.
 * @param fetched the statuses of those that were listed without theirs
 */
export function flaggedTransactions(sales: readonly Transaction[], fetched: readonly StatusesOf[] = []): Flagged[] {
  const byNumber = new Map<string, Flagged[]>();
  for (const transaction of sales) {
    // A fetched row wins over the statuses on the sale itself, and a row that has none counts as
    // an empty list.
    const { TransactionStatuses: statuses = [] } =
      fetched.find((row) => row.TransactionId === transaction.TransactionId) ?? transaction;
    const has = (code: Status) => statuses.some((row) => row.Status === code);
    if (!has(Status.VOIDED) && !has(Status.RETURNED)) continue;
    const group = byNumber.get(transaction.TransactionIds) ?? [];
    byNumber.set(transaction.TransactionIds, [...group, { transaction, voided: has(Status.VOIDED) }]);
  }
  // Sums are rounded since fractions rarely cancel exactly: 0.1 + 0.2 - 0.3 is not quite 0. A
  // group of 25 and -25 goes as a whole, while one of 25 and -20 keeps both entries.
  return [...byNumber.values()]
    .filter((group) => roundToCents(sumOf(group, ({ transaction }) => transaction.TotalCalculatedIncludingTax)) !== 0)
    .flat();
}

export function flaggedQuestion(flagged: readonly Flagged[], countOnInvoice: number): string {
  const labels = flagged.map(
    ({ transaction, voided }) => transaction.TransactionIds + (voided ? ' (voided)' : ' (returned)'),
  );
  return (
    `<b>${flagged.length}</b> of the <b>${countOnInvoice}</b> transactions on this invoice ${flagged.length === 1 ? 'is' : 'are'}` +
    ' voided or returned, and the offsetting transaction is not part of the invoice - so the full amount stays in the invoice total:<br><br>' +
    listed(labels) +
    '<br><br>Remove them with the <b>×</b> button, or create the invoice with them included?'
  );
}

/** Asked before one customer gets the bill for what others have ordered. */
export function otherCustomersQuestion(others: readonly Transaction[], payer: string): string {
  const labels = others.map(({ TransactionIds, Customer }) => `${TransactionIds} (${Customer?.DisplayName ?? ''})`);
  return (
    `This bills <b>${escapeHtml(payer)}</b> for what other customers have ordered:<br><br>` +
    listed(labels) +
    '<br><br>Remove it with the <b>×</b> button, or create the invoice with it included? ' +
    'The report "Customers accounts" makes an invoice for each customer.'
  );
}

function listed(labels: readonly string[]): string {
  // Sales with the same number and state give one line, so the list can be shorter than the count
  // in the question. Labels must arrive unescaped, as they are escaped here: 12 different ones
  // give ten lines and "and 2 more".
  const unique = [...new Set(labels)];
  const lines = unique.slice(0, LISTED_LABELS).map((label) => escapeHtml(label));
  if (unique.length > LISTED_LABELS) lines.push(`and ${unique.length - LISTED_LABELS} more`);
  return lines.join('<br>');
}
