/*
 * Checks which label and amount the totals card shows for sales that are paid off in different
 * ways. Each case supplies payments and status rows, which are laid on a timeline in whole days
 * from one Monday, so that the order of payments and edits is exact. The sale is first made the
 * current transaction and rendered, then another one takes its place and the "Give back" line has
 * to go.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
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
/**
 * Five minutes before the payments of the same day, so paid(-28, 1) falls after editedOn(1) and
 * counts, while paid(41, 0) lies before it and drops out: 28.00 to give back.
 */
const editedOn = (day: number, Status = TransactionStatusCode.EDITED) => ({
  Status,
  StatusDateTime: MONDAY.add(day, 'days').subtract(5, 'minutes'),
});

it.each<[string, object[], object[], RegExp]>([
  ['a return in cash', [paid(-12, 0)], [], /Give back:\s*\$?12.00/],
  ['a return by a linked terminal', [paid(-12, 0, { Processor: '{}' })], [], /Total due:\s*\$?0.00/],
  ['a return to store credit', [paid(-12, 0, { UsedFor: 20 })], [], /Total due:\s*\$?0.00/],
  ['a sale that was lowered', [paid(41, 0), paid(-28, 1)], [editedOn(1)], /Give back:\s*\$?28.00/],
  [
    'one that was lowered again',
    [paid(41, 0), paid(-28, 1), paid(-6, 2)],
    [editedOn(1), editedOn(2)],
    /back:\s*\$?6.00/,
  ],
  [
    'one that was lowered, and converted since',
    [paid(41, 0), paid(-28, 1)],
    [editedOn(1), editedOn(2, TransactionStatusCode.CONVERTED)],
    /Total due:\s*\$?0.00/,
  ],
  ['a paid sale', [paid(12, 0)], [], /Total due:\s*\$?0.00/],
])('says what the cashier hands over after %s', async (_, Payments, TransactionStatuses, outcome) => {
  setUpWidgets();
  const sale = { TransactionId: 'sale', TotalDue: 0, Payments, TransactionStatuses };
  const totals = page.getByRole('region', { name: 'Totals' });
  const state = TestBed.inject(StateProvider);
  Object.assign(state, { currentTransaction: { ...sale } });
  await render(ReviewTotals, { sale, totalDueText: 'Total due' });
  expect(totals.element().textContent).toMatch(outcome);
  // Another TransactionId in the state means the sale is no longer the one in hand, so nothing may
  // be offered to give back, whatever its payments add up to.
  Object.assign(state, { currentTransaction: { ...sale, TransactionId: 'next' } });
  await expect.element(totals).not.toHaveTextContent('Give back');
});
