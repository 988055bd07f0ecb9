/*
 * Puts the totals worked out by the back-end onto a contact, and names the tags that depend on
 * them.
 */
import type { Contact } from './contact';

/** What the back-end works out over a contact's transactions. */
export interface ContactSummary {
  Count: number;
  OutstandingBalance: number;
  TotalIncludingTax: number;
  UnpaidCount: number;
  UncollectedItems: number;
}

/** The tags that show it. */
export const SUMMARY_TAGS = [
  'TransactionsCount',
  'TotalIncludingTax',
  'OutstandingBalance',
  'UnpaidCount',
  'UncollectedItems',
];

/**
 * Changes the contact it is given and returns that same object. `Count` is stored as
 * `TransactionsCount`, the name that the contact and its tag use.
 */
export function withSummary(contact: Contact, summary: ContactSummary): Contact {
  const { Count: TransactionsCount, OutstandingBalance, TotalIncludingTax, UnpaidCount, UncollectedItems } = summary;
  return Object.assign(contact, {
    TransactionsCount,
    OutstandingBalance,
    TotalIncludingTax,
    UnpaidCount,
    UncollectedItems,
  });
}
