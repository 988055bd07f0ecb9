/*
 * Turns payments and their summary into a table of text cells, and that table into CSV. The
 * summary decides which share columns exist, so it should be made from the same payments;
 * otherwise shares may lack a column.
 */
import { Utilities } from '@core/utilities/utilities';
import { UNKNOWN_METHOD } from '@model/pipes/payment-method-id-to-name-pipe';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import { shortDate } from '@shared/dates/short-date';
import { csvCell } from '@shared/file-export/csv-text';
import { NO_CATEGORY, type PaymentSummary, taxOf } from './payment-summary';

/** The header and one row for each payment, with a column for each category and tax of the summary. */
export function exportRows(
  payments: readonly Payment[],
  { categories, taxes }: PaymentSummary,
  nameOfUser: (userId: string | undefined) => string,
): string[][] {
  // A deleted category has no column here, so its amount is not subtracted below and stays in the
  // rest.
  const columns = new Set<string | undefined>(categories.map(({ Key }) => Key));
  const amountsOf = (payment: Payment) => {
    const inCategories = (counts: (id: string | undefined) => boolean) =>
      sumOf(payment.PaymentCategories, ({ CategoryId, Amount }) => (counts(CategoryId) ? Amount : 0));
    // Same order as the header: categories, taxes, total tax, total. A change to one needs the
    // same change in the other, or amounts land under the wrong heading.
    return [
      ...categories.map(({ Key }) =>
        Key === NO_CATEGORY ? payment.Amount - inCategories((id) => columns.has(id)) : inCategories((id) => id === Key),
      ),
      ...taxes.map(({ Key }) => sumOf(payment.PaymentTaxes, ({ TaxId, Amount }) => (TaxId === Key ? Amount : 0))),
      taxOf(payment),
      payment.Amount,
    ];
  };

  const shareNames = [...categories, ...taxes].map(({ Name }) => Name);
  return [
    ['Transaction ID', 'Date', 'Method', 'Customer', 'Paid to', ...shareNames, 'Total tax', 'Total'],
    ...payments.map((payment) => [
      payment.Transaction?.TransactionIds ?? '',
      `${shortDate(payment.PaymentDateTime)}  ${payment.PaymentDateTime.format('HH:mm:ss')}`,
      payment.PaymentMethod?.Name ?? UNKNOWN_METHOD,
      payment.Transaction?.Customer?.DisplayName ?? '',
      nameOfUser(payment.ReceivedByUserId),
      ...amountsOf(payment).map((amount) => String(roundToCents(amount))),
    ]),
  ];
}

/** Data lines end with a comma and the header does not; an empty line closes the text. */
export function paymentsCsv(rows: string[][]): string {
  // Each cell is treated before the join, so a comma or line break in a name cannot shift the
  // columns or split the line.
  const [header, ...lines] = rows.map((cells) => cells.map((cell) => csvCell(Utilities.replaceAllCsv(cell))).join(','));
  return `${header}\n${lines.map((line) => `${line},\n`).join('')}\n`;
}
