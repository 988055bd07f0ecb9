/*
 * Checks the number parser against accepted texts, refused texts and a store without a prefix, all
 * with the same stores and categories.
 */
import { expect, it } from 'vitest';
import { parseTransactionNumber } from './transaction-number';

const store = { StoreId: 'here', TransactionsPrefix: 'AB' };
/**
 * "C" exists in two stores and also begins "CY", so a match must prefer this store's category and
 * then the longer prefix. The copy of `store` in `stores` must not be taken for another store: the
 * parser compares by identity and tries the original first.
 */
const numbering = {
  store,
  stores: [{ StoreId: 'bare' }, { ...store }, { StoreId: 'there', TransactionsPrefix: 'ZZ' }],
  categories: [
    { CategoryId: 'their-c', StoreId: 'there', Prefix: 'C' },
    { CategoryId: 'their-d', StoreId: 'there', Prefix: 'D' },
    { CategoryId: 'c', StoreId: 'here', Prefix: 'C' },
    { CategoryId: 'cy', StoreId: 'here', Prefix: 'CY' },
  ],
};

// "ABCX7.123" loses "AB" and "C", and the last dot then parts "X7" from 123. In "AB3.2.007" the
// earlier dot stays in the offline prefix. Letters after the digits are ignored, so "AB12a" gives
// 12.
it.each([
  ['abc12', 'c', 12, '', ''],
  ['ABCY12', 'cy', 12, '', ''],
  ['ABCX7.123', 'c', 123, 'X7', ''],
  ['AB3.2.007', '', 7, '3.2', ''],
  ['ab3.2k7.12', '', 12, '3.2K7', ''],
  ['AB12a', '', 12, '', ''],
  ['AB۱۲', '', 12, '', ''],
  ['zz5', '', 5, '', 'there'],
  ['ZZD5', 'their-d', 5, '', 'there'],
])('reads %s', (text, CategoryId, Number, OfflinePrefix, StoreId) => {
  expect(parseTransactionNumber(text, numbering)).toEqual({ CategoryId, Number, OfflinePrefix, StoreId });
});

// "Q9" and "12" begin with no store's prefix. "AB0" gives zero and "ABX" no number at all, and the
// parser refuses both.
it.each(['Q9', '12', 'AB0', 'ABX', 'AB', 'AB3.', ''])('refuses "%s"', (text) => {
  expect(parseTransactionNumber(text, numbering)).toBeUndefined();
});

it("tries no other store's prefix in a store that has none", () => {
  const bare = { ...numbering, store: { StoreId: 'bare' } };
  expect(parseTransactionNumber('ZZ5', bare)).toBeUndefined();
  expect(parseTransactionNumber('5', bare)).toMatchObject({ Number: 5, StoreId: '' });
});
