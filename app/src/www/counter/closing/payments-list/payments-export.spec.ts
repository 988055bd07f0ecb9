/*
 * Runs payments through the summary, the rows and the CSV text, so that the three are checked
 * against each other. The names contain commas, line breaks and a leading equals sign on purpose.
 */
import { dayjs } from '@core/utilities/dates';
import type { Store } from '@model/store/store';
import type { Payment } from '@model/transaction/payment';
import { beforeEach, expect, it } from 'vitest';
import { summarise } from './payment-summary';
import { exportRows, paymentsCsv } from './payments-export';

const store = {
  Categories: [{ CategoryId: 'wash', Name: 'Wash, fold' }],
  Taxes: [{ TaxId: 'gst', Name: 'GST\n10%' }],
} as Store;

/**
 * The amount is fixed at 100, so whatever the given shares leave open is uncategorised.
 */
function payment(shares: Record<string, number>): Payment {
  return {
    Amount: 100,
    PaymentDateTime: dayjs('2025-03-04T15:06:07'),
    PaymentMethod: { Name: 'Cash' },
    Transaction: { TransactionIds: '7, 8', Customer: { DisplayName: '=Smith\r\nJo' } },
    PaymentTaxes: [{ TaxId: 'gst', Amount: 9.5 }],
    PaymentCategories: Object.entries(shares).map(([CategoryId, Amount]) => ({ CategoryId, Amount })),
  } as Payment;
}

// The date's format follows the global locale; the expected text has the month first.
beforeEach(() => void dayjs.locale('en'));

it('keeps every amount under its heading, that of a deleted category under "No category"', () => {
  // No category gets 100 - 60.0000001, rounded to 40: the deleted 30 and 10 that belong to no
  // category.
  const payments = [payment({ wash: 60.0000001, deleted: 30 })];
  const rows = exportRows(payments, summarise(payments, store), () => 'Lee, Sam');
  expect(rows[1]).toEqual([
    '7, 8',
    '03/04/2025  15:06:07',
    'Cash',
    '=Smith\r\nJo',
    'Lee, Sam',
    '40',
    '60',
    '9.5',
    '9.5',
    '100',
  ]);
  // Commas and line breaks inside a cell are replaced, and the cell that begins with an equals
  // sign gets an apostrophe.
  expect(paymentsCsv(rows)).toBe(
    'Transaction ID,Date,Method,Customer,Paid to,No category,Wash -  fold,GST -- 10%,Total tax,Total\n' +
      "7 -  8,03/04/2025  15:06:07,Cash,'=Smith -- Jo,Lee -  Sam,40,60,9.5,9.5,100,\n\n",
  );
});

it('does not call a rounding rest uncategorised', () => {
  // 100 - 99.995 leaves 0.005, below the limit of 0.01.
  expect(summarise([payment({ wash: 99.995 })], store).categories).toMatchObject([{ Name: 'Wash, fold' }]);
});
