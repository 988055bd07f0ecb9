/*
 * Checks sorting and filtering through the real pipe on four sales, each marked with a letter. The
 * expected strings therefore test both which sales remain and their order. Cases that give no sort
 * key come out newest first, from d to a.
 */
import { TestBed } from '@angular/core/testing';
import { CUSTOMER, line, openShop } from '@model/transaction/testing/shop';
import {
  chosen,
  TransactionListFilter,
  type TransactionSortFilter,
} from '@www/counter/saved-transaction/transaction-list-filter';
import { expect, it } from 'vitest';
import { TransactionFilterOrderBy } from './transaction-filter-order-by';

/** Applies the choice to four sales, "a" the oldest, and gives the letters of those that remain. */
function apply(choice: TransactionSortFilter): string {
  const { sale } = openShop();
  const tracked = { ProgressTracking: true };
  // Each sale differs where a filter or an order could mix them up: "a" has a DONE status but
  // unprocessed work, "b" is processed and paid in full, "c" is voided and discounted, "d" came
  // back in part.
  const sales = [
    sale([line(10, { CategoryId: 'clean' }, tracked)], {
      Customer: CUSTOMER,
      DueDateTime: '2024-02-02',
      Payments: [{ Amount: 4, ReceivedByUserId: 'sam' }],
      TransactionStatuses: [{ Status: 90, StatusBy: 'sam' }],
    }),
    sale([line(30, { Processes: [{ Id: 1, PercentageProcessed: 100 }] }, tracked)], {
      Payments: [{ Amount: 30 }],
      CustomerGroupContactId: 'hotel',
      TransactionStatuses: [{ Status: 40 }, { Status: 200 }],
    }),
    sale([line(20, { CategoryId: 'alter' }, tracked)], {
      Customer: { ...CUSTOMER, DisplayName: 'Zoe' },
      DueDateTime: '2024-02-01',
      ReferrerContactId: 'al',
      SurchargeDiscountPercentage: -60,
      TransactionStatuses: [{ Status: 100, StatusBy: 'kim' }],
    }),
    sale([line(5, { CategoryId: 'clean' }, tracked)], {
      TransactionType: 1,
      TransactionStatuses: [{ Status: 40 }, { Status: 200, Notes: 'Returned in part' }],
    }),
  ];
  // The dates are one day apart, so age alone settles the default order. The letters are put in
  // Notes, from which the result is read.
  sales.forEach((one, index) =>
    Object.assign(one, { Notes: 'abcd'[index], TransactionDateTime: one.TransactionDateTime.add(index, 'day') }),
  );
  // The list is frozen, so sorting it in place would throw. The pipe would catch that and give
  // undefined, which shows up here as an empty string.
  const result = TestBed.inject(TransactionFilterOrderBy).transform(Object.freeze(sales), choice);
  return (result ?? []).map(({ Notes }) => Notes).join('');
}

// Direction -1 sorts upwards and 1 downwards. By due date downwards, "a" (2 February) precedes "c"
// (1 February); "b" and "d" have none, count as 0 and keep their given order, hence "acbd". For
// Total, the discount takes "c" from 20 to 8, between 10 and 5.
it.each([
  [undefined, -1, 'dcba'],
  ['TransactionDateTime', -1, 'abcd'],
  ['DueDate', 1, 'acbd'],
  ['DueDate', -1, 'bdca'],
  ['CustomerName', 1, 'cabd'],
  ['Total', 1, 'bacd'],
  ['TotalDue', -1, 'bdac'],
] as const)('sorts by %s in direction %i', (sortBy, sortDirection, order) => {
  expect(apply({ sortBy, sortDirection })).toBe(order);
});

// Several filters must all pass: not paid leaves d, c and a, and not voided then removes c, giving
// "da". "Voided by another user" is empty because kim, not sam, voided "c".
it.each<[string, Partial<TransactionListFilter>[], string]>([
  ['paid: nothing is due', [{ NumberSelected: 70 }], 'b'],
  ['paid to a user: also in part', [{ NumberSelected: 70, Value: 'sam' }], 'a'],
  ['done: by its status', [{ NumberSelected: 90 }], 'a'],
  ['not done: by its progress', [{ NumberSelected: -90 }], 'dca'],
  ['progressed', [{ NumberSelected: 700 }], 'b'],
  ['progressed by a user', [{ NumberSelected: 700, Value: 'sam' }], 'a'],
  ['voided by another user', [{ NumberSelected: 100, Value: 'sam' }], ''],
  ['not paid and not voided', [{ NumberSelected: -70 }, { NumberSelected: -100 }], 'da'],
  ['not returned, or only in part', [{ NumberSelected: -200 }], 'dca'],
  ['of a group', [{ NumberSelected: 500, Value: 'hotel' }], 'b'],
  ['not referred', [{ NumberSelected: -600 }], 'dba'],
  ['types', [{ NumberSelected: 800, Object: [1] }], 'd'],
  ['categories, with "none"', [{ NumberSelected: 900, Object: ['-1', 'alter'] }], 'cb'],
  ['an unknown choice', [{ NumberSelected: 550 }], ''],
])('filters: %s', (_name, filters, kept) => {
  expect(apply({ selectedFilters: filters.map((choice) => chosen(new TransactionListFilter(), choice)) })).toBe(kept);
});
