/*
 * Checks when a row counts as paid: with a positive total the amount due decides, whatever the
 * flag says; with zero or less the flag does.
 */
import type { Invoice } from '@model/invoice/invoice';
import { expect, it } from 'vitest';
import { invoiceRow } from './invoice-rows';

it.each([
  { TotalIncTax: '10', TotalDue: '0.005', IsPaid: false, paid: true },
  { TotalIncTax: 10, TotalDue: 0.006, IsPaid: true, paid: false },
  { TotalIncTax: 0, TotalDue: 0, IsPaid: false, paid: false },
  { TotalIncTax: -5, TotalDue: 5, IsPaid: true, paid: true },
])('with $TotalDue of $TotalIncTax due and the flag $IsPaid, paid is $paid', ({ IsPaid, paid, ...totals }) => {
  expect(invoiceRow({ IsPaid } as Invoice, { ...totals, TotalExTax: 0, TotalTax: 0 }).paid).toBe(paid);
});
