import { dayjs } from '@core/utilities/dates';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { render, setUpWidgets } from '@www/testing/render';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ReviewTotals } from './review-totals';

const MONDAY = dayjs('2026-03-02');
const paid = (Amount: number, day: number, PaymentMethod = {}) => ({
  Amount,
  PaymentMethod,
  PaymentDateTime: MONDAY.add(day, 'days'),
});
const editedOn = (day: number) => ({
  Status: TransactionStatusCode.EDITED,
  StatusDateTime: MONDAY.add(day, 'days').subtract(5, 'minutes'),
});

it.each<[string, object[], object[], RegExp]>([
  ['a return in cash', [paid(-12, 0)], [], /Give back:\s*\$?12.00/],
  ['a return by a linked terminal', [paid(-12, 0, { Processor: '{}' })], [], /Total due:\s*\$?0.00/],
  ['a return to store credit', [paid(-12, 0, { UsedFor: 20 })], [], /Total due:\s*\$?0.00/],
  ['a sale that was lowered', [paid(41, 0), paid(-28, 1)], [editedOn(1)], /Give back:\s*\$?28.00/],
  ['one that was lowered again', [paid(41, 0), paid(-28, 1), paid(-6, 2)], [1, 2].map(editedOn), /back:\s*\$?6.00/],
  ['a paid sale', [paid(12, 0)], [], /Total due:\s*\$?0.00/],
])('says what the cashier hands over after %s', async (_, Payments, TransactionStatuses, outcome) => {
  setUpWidgets();
  const sale = { TotalDue: 0, Payments, TransactionStatuses };
  await render(ReviewTotals, { sale, totalDueText: 'Total due' });
  expect(page.getByRole('region', { name: 'Totals' }).element().textContent).toMatch(outcome);
});
