/*
 * Turns a contact's figures into labelled texts for one role. Each line carries its own
 * permission, and those without it are dropped while the rest keep their order. Amounts are
 * written by the function the caller passes in.
 */
import type { Role } from '@model/access/role';
import type { Contact } from '@model/contact/contact';

export interface Total {
  key: string;
  value: string;
}

/** The summary lines that the role may see. */
export function contactTotals(contact: Contact, role: Role, money: (amount: number) => string): Total[] {
  const lines: [key: string, isAllowed: boolean | undefined, value: string | number | undefined][] = [
    ['Transactions Qty', role.canViewTransactionsQuantityCustomerPageSummary, contact.TransactionsCount],
    ['Unpaid transactions', role.canViewUnpaidTransactionsCustomerPageSummary, contact.UnpaidCount],
    ['Uncollected items', role.canViewUncollectedTransactionsCustomerPageSummary, contact.UncollectedItems],
    ['Total transactions', role.canViewTransactionsTotalCustomerPageSummary, money(contact.TotalIncludingTax)],
    ['Outstanding balance', role.canViewTotalOutstandingCustomerPageSummary, money(contact.OutstandingBalance)],
  ];
  // Only a missing value becomes empty text: a count of 0 is shown as "0".
  return lines.filter(([, isAllowed]) => isAllowed).map(([key, , value]) => ({ key, value: String(value ?? '') }));
}
