import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { CUSTOMER, line, openShop } from '../transaction/testing/shop';

describe('a subscriber', () => {
  it.each([
    ['main', 30],
    ['north', 0],
  ])('of store %s has a template of %i without ledger rows', (StoreId, TotalDue) => {
    const template = {
      TransactionDetails: [line(30)],
      InStoreCredits: [{ Amount: -5 }],
      LoyaltyPoints: [{ Points: 5 }],
    };
    const source = { StoreId, Customer: CUSTOMER, StartDate: '2024-03-05', TransactionCopy: JSON.stringify(template) };
    const subscriber = filled(openShop().factory.createSubscriber(), source);
    expect(subscriber.Transaction).toMatchObject({ TotalDue, InStoreCredits: [], LoyaltyPoints: [] });
    expect(subscriber.StartDate?.date()).toBe(5);
    expect(subscriber.Customer?.getPhoneNumber()).toBe('');
  });
});
