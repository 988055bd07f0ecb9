import type { Contact } from '@model/contact/contact';
import type { Transaction } from '@model/transaction/transaction';

/** What the user had in hand at one moment. */
export interface InHand {
  sale: Transaction | undefined;
  /** The sale changes in place. Empty while nothing has been begun with it. */
  content: string;
  contact: Contact | undefined;
}

/** @param defaultCustomerId whom the register gives to each new sale */
export function contentOf(sale: Transaction | undefined, defaultCustomerId?: string | null): string {
  if (!sale) return '';
  const { TransactionDetails: lines, Payments: payments } = sale;
  const customerId = sale.Customer?.ContactId ?? sale.CustomerId;
  if (!lines.length && !payments.length && (!customerId || customerId === defaultCustomerId)) return '';
  return JSON.stringify([
    customerId,
    payments.length,
    lines.map(({ ItemId, Quantity, Price }) => [ItemId, Quantity, Price]),
  ]);
}
