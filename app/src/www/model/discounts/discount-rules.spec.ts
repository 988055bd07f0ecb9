/*
 * Runs rule sets through `DiscountRules.evaluate` and compares the exact sentence, or null where
 * nothing refuses. Each row names only what differs from an enabled rule set and from the sale in
 * `AT_THE_COUNTER`. The clock stands at noon on 1 June 2024, so expiry dates and days since the
 * first visit give the same result on every run. A second table covers texts that `parse` turns
 * into the defaults.
 */
import { dayjs } from '@core/utilities/dates';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DiscountRuleContext } from './discount-refusals';
import { DiscountRules } from './discount-rules';

const line = (PriceXQuantityXAmount: number, CategoryId = 'wash') => ({ PriceXQuantityXAmount, Item: { CategoryId } });
/**
 * Added 29 days and 23 hours before the frozen noon. Only whole days count, so a minimum of 29
 * passes and one of 30 refuses.
 */
const usage = { contactId: 'al', counts: { label: 3 }, customerSince: '2024-05-02T13:00:00' };
const FIRST_ORDER = { Id: 7, CustomerId: 'al', TransactionDateTime: dayjs('2024-05-30T12:00:00Z') };
/**
 * The sale's own time is that of the test run, so only `wasMadeAt` can match it to the first
 * transaction.
 */
const CONVERTED = { ...FIRST_ORDER, TransactionDateTime: dayjs(), wasMadeAt: '2024-05-30T12:00:00.000Z' };
/**
 * The counts are empty because a single recorded use of the label stops the sale from passing as
 * the customer's first.
 */
const SINCE_FIRST_ORDER = { ...usage, counts: {}, firstTransactionDate: '2024-05-30T12:00:00Z' };
/**
 * In floating point these lines add up to slightly less than 50, so the row with a minimum of 50
 * passes only because the total is rounded to cents.
 */
const AT_THE_COUNTER: DiscountRuleContext = {
  transaction: { CustomerId: 'al', TransactionDetails: [line(3 * 10.7), line(17.9, 'mend')] },
  online: true,
  usage,
  // It knows only `wash`; the id `gone` therefore drops out of the names in the refusal.
  categoryName: (id) => ({ wash: 'Washing' })[id],
  formatAmount: (amount) => `$${amount.toFixed(2)}`,
};

describe('DiscountRules', () => {
  beforeEach(() => void vi.setSystemTime('2024-06-01T12:00:00'));
  afterEach(() => void vi.useRealTimers());

  it.each<[object, DiscountRuleContext, string | null]>([
    [{ Enabled: false, ExpiryDate: '2020-01-01' }, {}, null],
    [{ ExpiryDate: '2024-06-01' }, {}, null],
    [{ ExpiryDate: '2024-05-31' }, {}, 'Expired on 05/31/2024.'],
    [{ MinTransactionTotal: 50 }, {}, null],
    [{ MinTransactionTotal: 50.01 }, {}, 'Requires a minimum transaction total of $50.01 (currently $50.00).'],
    [{ CategoryIds: ['wash', 'gone'] }, {}, 'Every item in the transaction must be in: Washing.'],
    [{ CategoryIds: ['wash'] }, { transaction: {} }, 'Every item in the transaction must be in: Washing.'],
    [{ CategoryIds: ['wash'] }, { transactionDetail: line(1) }, null],
    [{ CategoryIds: ['wash'] }, { transactionDetail: line(1, 'mend') }, 'Only for items in: Washing.'],
    [
      { NewCustomersOnly: true },
      { transaction: {} },
      'This discount is limited per customer - select a customer first.',
    ],
    [
      { NewCustomersOnly: true },
      { online: false },
      'This discount is limited per customer - an internet connection is needed to verify usage.',
    ],
    [
      { NewCustomersOnly: true },
      { usage: { ...usage, contactId: 'bo' } },
      'Limited discount - verifying usage, try again in a moment.',
    ],
    [
      { NewCustomersOnly: true },
      { usage: { ...usage, firstTransactionDate: '2024-05-03' } },
      'Only for new customers - this customer has previous transactions.',
    ],
    [{ NewCustomersOnly: true }, { transaction: FIRST_ORDER, usage: SINCE_FIRST_ORDER }, null],
    [{ NewCustomersOnly: true }, { transaction: CONVERTED, usage: SINCE_FIRST_ORDER }, null],
    [
      { NewCustomersOnly: true },
      { transaction: FIRST_ORDER, usage: { ...SINCE_FIRST_ORDER, counts: { label: 1 } } },
      'Only for new customers - this customer has previous transactions.',
    ],
    [
      { NewCustomersOnly: true },
      { transaction: { ...FIRST_ORDER, Id: 0 }, usage: SINCE_FIRST_ORDER },
      'Only for new customers - this customer has previous transactions.',
    ],
    [{ OneTimeUse: true }, {}, 'Already used by this customer (one-time discount).'],
    [{ OneTimeUse: true, MaxUsesPerCustomer: 4 }, {}, null],
    [{ MaxUsesPerCustomer: 3 }, {}, 'Already used 3 of 3 allowed times by this customer.'],
    [{ MinDaysSinceFirstVisit: 29 }, {}, null],
    [{ MinDaysSinceFirstVisit: 30 }, {}, 'Available from 06/01/2024 (30 days after the customer was added).'],
    [
      { MinDaysSinceFirstVisit: 5, FirstVisitReference: 'FirstTransaction' },
      {},
      'Available 5 days after the first transaction - this customer has none yet.',
    ],
  ])('%j with %j', (rules, context, refusal) => {
    // The rules travel as JSON, so `parse` and its handling of `OneTimeUse` are tested too.
    // `Enabled` comes first so that a row can switch it off.
    const label = { SurchargeDiscountLabelId: 'label', Rules: JSON.stringify({ Enabled: true, ...rules }) };
    // The spread is shallow: a row with its own `transaction` replaces the whole sale, customer
    // and lines included.
    expect(DiscountRules.evaluate(label, { ...AT_THE_COUNTER, ...context })).toBe(refusal);
  });

  // `{oops` fails in the JSON parser, while `null` parses and fails only when it is destructured;
  // both end in the same catch.
  it.each(['', '{oops', 'null'])('reads %j as no rules', (text) => {
    expect(DiscountRules.parse(text)).toEqual(new DiscountRules());
  });
});
