import { z } from 'zod';
import { type Contact, findContact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import { optionalText, parseList } from '../storage/fields';
import { stores } from '../stores/store-records';

/** What a customer is given in one store. */
const preference = z.object({
  StoreId: optionalText,
  PriceBookId: optionalText,
  SurchargeDiscountId: optionalText,
  EntireTransactionSurchargeDiscountId: optionalText,
  UseTransactionTaxes: z.boolean().catch(true),
  Taxes: z.array(z.string()).catch([]),
});

/** In place of the items' own, as at the till. Where that would ask whose terms count, the customer's or their group's, theirs do. */
export function ownTaxesOf(context: CompanyContext, customer: Contact, storeId: string): string[] | undefined {
  const [own, shared] = [customer, findContact(context, customer.ContactGroupId)].map((contact) =>
    parseList(contact?.['Preferences'], preference).find(({ StoreId }) => StoreId === storeId),
  );
  const hasPrices = (terms: typeof own) =>
    !!(terms?.PriceBookId || terms?.SurchargeDiscountId || terms?.EntireTransactionSurchargeDiscountId);
  const inForce = hasPrices(shared) && !hasPrices(own) ? shared : own;
  return inForce?.UseTransactionTaxes === false ? inForce.Taxes : undefined;
}

/** All that the customer's browser needs of their preferences in each store. */
export function taxPreferences(context: CompanyContext, customer: Contact) {
  return stores.list(context).map(({ StoreId }) => {
    const Taxes = ownTaxesOf(context, customer, StoreId);
    return { StoreId, UseTransactionTaxes: !Taxes, Taxes };
  });
}
