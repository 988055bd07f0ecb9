import type { Contact } from '@model/contact/contact';
import type { Transaction } from '@model/transaction/transaction';
import type { StateFields } from './state-fields';

/** A sale with nothing that it is for, nor what is known of its customer. */
export const NO_TASK = {
  editAction: undefined,
  convertingTransaction: undefined,
  returnOrRefundingTransaction: undefined,
  currentSubscriber: undefined,
  currentBundleItem: undefined,
  currentServiceRequest: undefined,
  customerDiscountUsage: undefined,
} satisfies Partial<StateFields>;

/** What a sale is in hand for. */
export type SaleTask = Partial<Pick<StateFields, keyof typeof NO_TASK>>;

export type NextInHand =
  | Pick<StateFields, 'currentContact'>
  | (Pick<StateFields, 'currentTransaction'> & SaleTask & Partial<Pick<StateFields, 'currentContact'>>);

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
