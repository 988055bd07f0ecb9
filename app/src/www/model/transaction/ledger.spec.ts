/*
 * Pins how the reason for a manual credit is worded and when it is complete, with blank notes
 * counting as none.
 */
import { expect, it } from 'vitest';
import { formatCreditReason, isCreditReasonValid, ManualCreditReasons } from './ledger';

it('words the reason of a manual credit', () => {
  expect(formatCreditReason('Goodwill', '  ')).toBe('Goodwill');
  expect(formatCreditReason('Other', ' Late again ')).toBe('Other: Late again');
});

it('needs a reason, and notes for "Other" only', () => {
  // A reason added to the list later must pass without notes, or this fails.
  const refused = ['', ...ManualCreditReasons].filter((reason) => !isCreditReasonValid(reason, ' '));
  expect(refused).toEqual(['', 'Other']);
  expect(isCreditReasonValid('Other', 'Late again')).toBe(true);
});
