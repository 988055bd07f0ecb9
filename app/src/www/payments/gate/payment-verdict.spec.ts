/*
 * Checks the payment rules as pure functions. Most cases run `judgePayment` on a debt that is
 * either written out by hand or derived by `debtOf` or `jointDebtOf` from a sale built with
 * `openShop`, so both the rules and the figures they rest on are covered. `creditsTooMuch` and the
 * `needsRight` flag are checked without a payment.
 */
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { line, openShop } from '@model/transaction/testing/shop';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { expect, it } from 'vitest';
import { creditsTooMuch, debtOf, jointDebtOf, judgePayment, type Proposal } from './payment-verdict';

/**
 * Fragments with just enough fields to tell the methods apart, hence the casts to `PaymentMethod`
 * below. Two share `UsedFor: 10`, yet 20 against 12 due stays 20 for the earning one and is cut to
 * 12 for the claiming one, so `UsedFor` alone must not decide the cap.
 */
const METHODS = {
  cash: { UsedFor: 0 },
  card: { UsedFor: 0, Processor: '{}' },
  credit: { UsedFor: 20 },
  points: { UsedFor: 10, LoyaltyPointClaimRatio: 20 },
  'a method that only earns points': { UsedFor: 10, LoyaltyPointCollectionRatio: 1 },
};

const RIGHTS = { mayMarkPaid: true, mayRefund: true };

// Each row holds the amount offered, the method, what is due, the outcome and any overrides. A
// number is the amount accepted, a string the refusal.
it.each<[number, keyof typeof METHODS, number, string | number, Partial<Proposal>?]>([
  [20, 'cash', 12, 20],
  [20, 'a method that only earns points', 12, 20],
  [20, 'card', 12, 12],
  [20, 'credit', 12, 12],
  [20, 'points', 12, 12],
  [5, 'cash', 0, 5],
  [5, 'card', 0, 'nothingOwing'],
  [12, 'credit', -12, 'missingMinus'],
  [12, 'cash', -12, 'missingMinus'],
  [-500, 'credit', 12, 'noRefundDue'],
  [-5, 'card', 0, 'noRefundDue'],
  [-12.01, 'cash', -12, 'refundTooLarge'],
  [-12, 'card', -12, -12, { refundsThroughProcessor: true }],
  [-12, 'card', -12, 'cardRefundInBulk', { refundsThroughProcessor: true, inBulk: true }],
  [12, 'points', 12, 'pointsInBulk', { inBulk: true }],
  [12, 'cash', 12, 'noRight', { mayMarkPaid: false }],
  [12, 'cash', 12, 12, { mayRefund: false }],
  [12, 'cash', -12, 'noRefundRight', { mayRefund: false }],
])('%d by %s with %d due: %s', (amount, name, due, expected, more = {}) => {
  // `givesBack` follows the sign of `due`, so taking `mayRefund` away leaves 12 against 12
  // accepted. With -12 due the answer is `noRefundRight` and not `missingMinus`, because the debt
  // is judged before the amount.
  const debt = { due, isVoided: false, needsRight: true, givesBack: due < 0 };
  const verdict = judgePayment({ debt, amount, method: METHODS[name] as PaymentMethod, ...RIGHTS, ...more });
  expect(verdict).toEqual(typeof expected === 'number' ? { amount: expected } : { refusal: expected });
});

it.each([
  [-24, 'refusal'],
  [-12, 'amount'],
])('of a sale for which 12 was paid, a return of %d ends in a(n) %s', (price, outcome) => {
  // The limit is the 12 paid: giving back 24 exceeds it, while giving back exactly 12 does not.
  const returnedSale = { transactionId: 'sold', number: '1', paid: 12 };
  const debt = debtOf(openShop().sale([line(price)], { returnedSale }));
  const verdict = judgePayment({ debt, amount: price, method: METHODS.cash as PaymentMethod, ...RIGHTS });
  // An accepted verdict has no `refusal` key at all, so the single key names the outcome.
  expect(Object.keys(verdict)).toEqual([outcome]);
});

// The limit here is the larger of `total` and `paid`. Unpaid goods sold for 12 can therefore come
// back for 12, but not for 12.01. Without a returned sale there is no limit.
it.each([
  ['a return of goods that were paid for', [-12], { total: 12, paid: 12 }, false],
  ['a return of more than was sold', [-12, -12], { total: 12, paid: 12 }, true],
  ['a return of goods that were never paid for', [-12], { total: 12, paid: 0 }, false],
  ['a return of more than was sold and never paid for', [-12.01], { total: 12, paid: 0 }, true],
  ['goods that the shop buys in', [-12], undefined, false],
])('%s: too much to be left as credit? (%#)', (_, prices, returned, expected) => {
  const returnedSale = returned && { transactionId: 'sold', number: '1', ...returned };
  const sale = openShop().sale(
    prices.map((price) => line(price)),
    { returnedSale },
  );
  expect(creditsTooMuch(sale)).toBe(expected);
});

const { sale } = openShop();
/**
 * The payment has an `Id`, so it counts as saved. With 20 paid and goods of 12, the sale comes to
 * -8, like the new sales below.
 */
const PAID = { Id: 1, Payments: [{ Id: 7, Amount: 20 }] };
const GIVING_BACK = {
  'a new sale': sale([line(-8)]),
  'a parked sale': sale([line(-8)], { Id: 1, TransactionStatuses: [{ Status: Status.PARKED }] }),
  'an edit of a paid sale': sale([line(12)], PAID),
  'a booking whose deposit is more than it costs': sale([line(12)], {
    ...PAID,
    TransactionStatuses: [{ Status: Status.CONVERTED }],
  }),
};

// Pairs each sale with each method, since the right to refund must not depend on how the money
// goes back.
it.each(
  Object.entries(GIVING_BACK).flatMap(([way, of]) =>
    Object.entries(METHODS).map(([name, method]) => [way, name, of, method as PaymentMethod] as const),
  ),
)('%s gives nothing back by %s without the right to', (_, _name, of, method) => {
  const refund = { debt: debtOf(of), amount: -8, method, ...RIGHTS };
  expect(judgePayment(refund)).toEqual({ amount: -8 });
  expect(judgePayment({ ...refund, mayRefund: false })).toEqual({ refusal: 'noRefundRight' });
});

it('lets the next user pay out a return as it was begun, and nobody more than was paid', () => {
  // `agreed` defaults to the price. A return of -9 agreed at -8 needs the right again; -96 agreed
  // at -96 does not, but exceeds the 20 paid.
  const returned = (price: number, agreed = price) =>
    debtOf(sale([line(price)], { returnedSale: { transactionId: 'sold', number: '1', paid: 20, agreed } }));
  const refund = { method: METHODS.cash as PaymentMethod, ...RIGHTS, mayRefund: false };
  expect(judgePayment({ ...refund, debt: returned(-8), amount: -8 })).toEqual({ amount: -8 });
  expect(judgePayment({ ...refund, debt: returned(-9, -8), amount: -9 })).toEqual({ refusal: 'noRefundRight' });
  expect(judgePayment({ ...refund, debt: returned(-96), amount: -96 })).toEqual({ refusal: 'overReturn' });
});

it('asks for the right to refund for each of several orders, also when the others come to more', () => {
  // The joint due is 40 - 8 = 32, yet the one order that gives back still sets `givesBack`.
  const debt = jointDebtOf([sale([line(40)], { Id: 2 }), GIVING_BACK['an edit of a paid sale']]);
  const payment = { debt, amount: 32, method: METHODS.cash as PaymentMethod, inBulk: true, ...RIGHTS };
  expect(judgePayment(payment)).toEqual({ amount: 32 });
  expect(judgePayment({ ...payment, mayRefund: false })).toEqual({ refusal: 'noRefundRight' });
});

it.each([
  ['a new sale', 0, [], [Status.ONACCOUNT], false],
  ['a parked sale', 1, [Status.PARKED], [Status.EDITED], false],
  ['a quote that is being converted', 1, [Status.QUOTE], [Status.CONVERTED], false],
  ['an edited sale', 1, [Status.ONACCOUNT], [Status.EDITED], true],
  ['a sale that was converted earlier', 1, [Status.QUOTE, Status.CONVERTED], [], true],
])('asks for the right to mark paid on %s', (_, Id, saved, added, needsRight) => {
  // A `TransactionStatusId` marks a status as stored already. That separates a conversion under
  // way, which needs no right, from an earlier one, which does.
  const TransactionStatuses = [
    ...saved.map((code) => ({ Status: code, TransactionStatusId: 'saved' })),
    ...added.map((code) => ({ Status: code })),
  ];
  expect(debtOf(openShop().sale([], { Id, TransactionStatuses }))).toMatchObject({ needsRight });
});
