import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { createAccount, customerClaims } from '../accounts/accounts';
import type { Claims } from '../accounts/tokens';
import { type Contact, findContact } from '../contacts/contacts';
import type { CompanyContext, StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { parseList } from '../storage/fields';
import { Collection } from '../storage/records';
import { stores } from '../stores/store-records';

/** Which contact a customer's log-in belongs to. */
export const customerAccounts = new Collection<{ UserId: string; ContactId: string; HomeStoreId: string }>({
  controller: 'CustomerAccounts',
  key: 'UserId',
  owner: 'company',
  parent: 'ContactId',
});

/** The call of a signed-in customer. */
export type CustomerCall = CompanyContext & { storeId: string; contactId: string };

const text = z.string().trim().max(200).nullish();
const degrees = z.number().min(-180).max(180).nullish();
export const phone = z.object({ Name: text, Number: text, EnableTextMessage: z.boolean().nullish() });

/** All that customers may say about themselves. */
export const profile = z.object({
  Email: z
    .string()
    .trim()
    .max(200)
    .regex(/^[^\s@]+@[^\s@]+\.[^\s@]+$/),
  DisplayName: z.string().trim().min(1).max(200),
  ...{ FirstName: text, MiddleName: text, LastName: text },
  ...{ Street: text, CitySuburb: text, ZipPostCode: text, State: text, Country: text },
  ...{ Latitude: degrees, Longitude: degrees },
  Phones: z
    .string()
    .max(2000)
    .nullish()
    .transform((list) => JSON.stringify(parseList(list, phone).filter((entry) => entry.Number))),
});

export function openCustomerAccount(
  shop: StoreContext,
  ContactId: string,
  login: { userName: string; passwordHash: string },
): void {
  const UserId = randomUUID();
  createAccount(shop, { ...login, userId: UserId, companyId: shop.companyId, setupUrlId: null });
  customerAccounts.create(shop, { UserId, ContactId, HomeStoreId: shop.storeId });
}

/** The claims of a customer who has given the password at a store's address, or at none. Nothing for other accounts. */
export function customerLogIn(
  context: CompanyContext,
  userId: string,
  atStoreId: string,
): Claims | { error: string } | undefined {
  const account = customerAccounts.find(context, userId);
  if (!account) return undefined;
  const contact = findContact(context, account.ContactId);
  if (!contact || contact.IsDeleted) return { error: 'InactiveUser' };
  const store = stores.findPublic(context, atStoreId.toLowerCase());
  if (store && store.CompanyId !== context.companyId) return { error: 'CustomerBelongsToAnotherCompany' };
  const storeId = store?.StoreId ?? account.HomeStoreId;
  return customerClaims({ companyId: context.companyId, storeId, userId, contactId: account.ContactId });
}

/** The token's own contact, and its store with nobody at the counter. */
export function customerAt(call: CustomerCall): { shop: StoreContext; customer: Contact } {
  const customer = findContact(call, call.contactId);
  if (!customer || customer.IsDeleted) throw new Refusal('This account no longer exists.');
  return { shop: { ...call, userId: '' }, customer };
}
