/*
 * Follows one set of rows from the register's methods and payments to the differences after a
 * count. The cases cover duplicate, deleted and unknown methods.
 */
import { expect, it } from 'vitest';
import { periodRows, withCounts } from './period-rows';

const entry = (PaymentMethodId: string, CashFloat = 0) => ({ PaymentMethodId, CashFloat });
const paid = (PaymentMethodId: string, Amount: number) => ({ PaymentMethodId, Amount });

it('gives each method of the register one row, and keeps what was recorded under the counts', () => {
  const rows = periodRows(
    [entry('card'), entry('cash', 200), entry('gone'), entry('cash', 50), entry('gone but used')],
    [{ PaymentMethodId: 'cash', Breakup: '[]' }, { PaymentMethodId: 'card' }, { PaymentMethodId: 'not offered' }],
    [paid('cash', 300), paid('not offered', 7), paid('cash', -10), paid('gone but used', 5), paid('unknown', 2)],
  );
  // Cash is 300 - 10 = 290, with the float of its first entry, 200 and not 50. The method that is
  // gone and has no payment gets no row.
  expect(JSON.parse(JSON.stringify(rows))).toEqual([
    { paymentMethodId: 'card', recorded: '0', actual: '0', cashFloat: 0 },
    { paymentMethodId: 'cash', recorded: 290, actual: '0', cashFloat: 200, breakup: '[]' },
    { paymentMethodId: 'gone but used', recorded: 5, actual: '0', cashFloat: 0 },
    { paymentMethodId: 'unknown', recorded: 2, actual: '0', cashFloat: 0 },
  ]);

  const countedBefore = { paymentMethodId: 'cash', actual: '500.00', recorded: 1 };
  const counted = withCounts(rows, [countedBefore]);
  // Cash: 500 - 290 - 200 = 10. Had the old recorded 1 been taken over, it would be 299.
  expect(counted.map(({ difference }) => difference)).toEqual([0, 10, -5, -2]);
});
