import type { Contact } from '@model/contact/contact';

/** What the back-end works out over a contact's transactions. */
export interface ContactSummary {
  Count: number;
  OutstandingBalance: number;
  TotalIncludingTax: number;
  UnpaidCount: number;
  UncollectedItems: number;
}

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
