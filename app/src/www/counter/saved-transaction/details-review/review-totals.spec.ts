import { render, setUpWidgets } from '@www/testing/render';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ReviewTotals } from './review-totals';

it.each<[string, object, RegExp]>([
  ['cash', {}, /Give back:\s*\$?12.00/],
  ['a linked terminal', { Processor: '{}' }, /Total due:\s*\$?0.00/],
  ['store credit', { UsedFor: 20 }, /Total due:\s*\$?0.00/],
])('says what to hand over of a return that was paid out by %s', async (_, PaymentMethod, outcome) => {
  setUpWidgets();
  const sale = { TotalDue: 0, TotalPaid: -12, Payments: [{ Amount: -12, PaymentMethod }] };
  await render(ReviewTotals, { sale, totalDueText: 'Total due' });
  expect(page.getByRole('region', { name: 'Totals' }).element().textContent).toMatch(outcome);
});
