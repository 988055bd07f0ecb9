import { Utilities } from '@core/utilities/utilities';
import { Address, storedAddressText } from '@model/contact/address';
import type { Contact } from '@model/contact/contact';
import { dropOffersPerCustomer } from '@model/transaction/agreed-prices';
import { customerGroupOf, leaveOwnGroup } from '@model/transaction/linked-group';
import type { Transaction } from '@model/transaction/transaction';

const ADDRESSES = ['PickupAddress', 'DeliveryAddress'] as const;

/** A customer's move. Addresses are compared as they read. */
export interface Move {
  from: string;
  to: Address;
}

/** An order keeps its addresses as texts. Sends what goes to the old one to the new one, and tells whether anything did. */
export function followMove(order: Pick<Transaction, (typeof ADDRESSES)[number]>, { from, to }: Move): boolean {
  const behind = ADDRESSES.filter((field) => storedAddressText(order[field]) === from);
  for (const field of behind) order[field] = to.getText() ? Utilities.stringify(to) : null;
  return behind.length > 0;
}

/** What was to go to the house of whoever the sale was for goes to its new customer's, and so do the points it has earned. */
export function setCustomer(sale: Transaction, customer: Contact | null): void {
  const { Customer: before, ReferrerContactId } = sale;
  const isAnother = before?.ContactId !== customer?.ContactId;
  const from = isAnother && before?.address.getText();
  if (from) followMove(sale, { from, to: customer?.address ?? new Address() });
  if (isAnother) {
    leaveOwnGroup(sale);
    dropOffersPerCustomer(sale);
  }
  sale.Customer = customer;
  sale.CustomerId = customer?.ContactId ?? null;
  // A new sale takes it as it is saved.
  if (isAnother && (sale.Id || sale.isRefund)) sale.CustomerGroupContactId = customerGroupOf(sale);
  sale.movePointsFrom({ Customer: before, ReferrerContactId });
}
