import type { ContactPreferences } from '../contact/contact-preferences';
import { ContactType } from '../contact/contact-type';
import type { Transaction } from './transaction';

type Grouped = Pick<Transaction, 'Customer' | 'CustomerGroupContactId' | 'linkedGroupId'>;

export function linkGroup(sale: Grouped, groupId: string | null): void {
  sale.CustomerGroupContactId = sale.linkedGroupId = groupId;
}

/**
 * Takes the group of its customer off a sale, which was written onto it as it was placed. One that was linked by hand stays.
 * Older sales do not tell them apart, but without a customer it can only be a link.
 */
export function leaveOwnGroup(sale: Grouped): void {
  if (!sale.Customer) sale.linkedGroupId ??= sale.CustomerGroupContactId;
  sale.CustomerGroupContactId = sale.linkedGroupId ?? null;
}

interface Billed {
  Customer?: { ContactId: string; ContactType?: number | null; ContactGroupId?: string | null } | null;
  CustomerGroupContactId?: string | null;
}

/** The customer's group, or else the one that was chosen for the sale. */
export function customerGroupOf({ Customer: customer, CustomerGroupContactId }: Billed): string | null | undefined {
  const isGroup = customer?.ContactType === ContactType.Group;
  return (isGroup ? customer.ContactId : customer?.ContactGroupId) || CustomerGroupContactId;
}

type Taxed = Pick<ContactPreferences, 'ownTaxes'> | undefined;

/** In place of the items' own: the customer's taxes, or else their group's, whichever of them the prices go by. */
export function taxesInForce(customer: Taxed, group: Taxed): string[] | undefined {
  return customer?.ownTaxes ?? group?.ownTaxes;
}
