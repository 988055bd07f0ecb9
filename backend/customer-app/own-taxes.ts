import { taxesInForce } from '@model/transaction/linked-group';
import { z } from 'zod';
import { type Contact, findContact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import { optionalText, parseList } from '../storage/fields';
import { stores } from '../stores/store-records';

/** How a customer is taxed in one store. */
const preference = z
  .object({
    StoreId: optionalText,
    UseTransactionTaxes: z.boolean().catch(true),
    Taxes: z.array(z.string()).catch([]),
  })
  .transform(({ StoreId, UseTransactionTaxes, Taxes }) => ({
    StoreId,
    ownTaxes: UseTransactionTaxes ? undefined : Taxes,
  }));

/** In place of the items' own, as at the till. */
export function ownTaxesOf(context: CompanyContext, customer: Contact, storeId: string): string[] | undefined {
  const group = findContact(context, customer.ContactGroupId);
  const [own, shared] = [customer, group?.IsDeleted ? undefined : group].map((contact) =>
    parseList(contact?.['Preferences'], preference).find(({ StoreId }) => StoreId === storeId),
  );
  return taxesInForce(own, shared);
}

/** All that the customer's browser needs of their preferences in each store. */
export function taxPreferences(context: CompanyContext, customer: Contact) {
  return stores.list(context).map(({ StoreId }) => {
    const Taxes = ownTaxesOf(context, customer, StoreId);
    return { StoreId, UseTransactionTaxes: !Taxes, Taxes };
  });
}
