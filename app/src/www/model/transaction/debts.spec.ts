/*
 * Checks `countsAsOwed` on bare sales that have only a type and a list of statuses.
 */
import { TransactionType } from '@core/state/transaction-type';
import { describe, expect, it } from 'vitest';
import { countsAsOwed } from './debts';
import { TransactionStatusCode as Status } from './status-code';

describe('a debt', () => {
  // Goods taken home make even a quote owed, but a void outweighs that. A parked sale counts once
  // it has a status such as ONACCOUNT, which cannot occur while it is unsold.
  it.each([
    ['an order', TransactionType.Invoice, [Status.ONACCOUNT], true],
    ['a quote', TransactionType.Quote, [Status.QUOTE, Status.ONACCOUNT], false],
    ['a quote whose goods are taken home', TransactionType.Quote, [Status.QUOTE, Status.COLLECTEDBYCUSTOMER], true],
    ['a parked sale', TransactionType.Invoice, [Status.PARKED, Status.EDITED], false],
    ['a parked sale that was continued', TransactionType.Invoice, [Status.PARKED, Status.ONACCOUNT], true],
    ['a voided order', TransactionType.Invoice, [Status.COLLECTEDBYCUSTOMER, Status.VOIDED], false],
  ])('of %s: %#', (_, type, codes, isOwed) => {
    const sale = { TransactionType: type, TransactionStatuses: codes.map((code) => ({ Status: code })) };
    expect(countsAsOwed(sale)).toBe(isOwed);
  });
});
