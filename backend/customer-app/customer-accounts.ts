import { randomUUID } from 'node:crypto';
import { ADDRESSES, mailAddresses } from '@core/utilities/mail-addresses';
import { ACCOUNT_CLOSED } from '@model/booking/refusals';
import type { ProfileField } from '@model/contact/detail-fields';
import { z } from 'zod';
import { type Account, accountOf, createAccount, customerClaims } from '../accounts/accounts';
import type { Claims } from '../accounts/tokens';
import { contactsWith } from '../contacts/contact-search';
import { type Contact, findContact } from '../contacts/contacts';
import type { CompanyContext, Context, StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { followMerges, idsMergedInto } from '../merges/merged-ids';
import { type Fields, parseList, textOf } from '../storage/fields';
import { Collection } from '../storage/records';
import { stores } from '../stores/store-records';

/** Which contact a customer's log-in belongs to. One log-in can serve the stores of several companies. */
export const customerAccounts = new Collection<{ UserId: string; ContactId: string; HomeStoreId: string }>({
  controller: 'CustomerAccounts',
  key: 'UserId',
  owner: 'company',
  parent: 'ContactId',
  perCompany: true,
});

/** The call of a signed-in customer. */
export type CustomerCall = CompanyContext & { storeId: string; contactId: string };

const text = z.string().trim().max(200).nullish();
const degrees = z.number().min(-180).max(180).nullish();
export const phone = z.object({ Name: text, Number: text, EnableTextMessage: z.boolean().nullish() });

const MAX_NAMESAKES = 10;

const isAddress = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
const email = z.string().trim().max(200);
/** The name of a log-in. */
export const oneAddress = email.refine(isAddress);

/** Of several, the first is the one to log in with: the others may be read by somebody else. */
export function logInAddress({ Email }: Fields): string | undefined {
  return mailAddresses(textOf(Email)).at(0);
}

/** All that customers may say about themselves. */
export const profile = z.object({
  // The store may have entered several.
  Email: email.regex(ADDRESSES),
  DisplayName: z.string().trim().min(1).max(200),
  FirstName: text,
  MiddleName: text,
  LastName: text,
  Street: text,
  CitySuburb: text,
  ZipPostCode: text,
  State: text,
  Country: text,
  Latitude: degrees,
  Longitude: degrees,
  Phones: z
    .string()
    .max(2000)
    .nullish()
    .transform((list) => JSON.stringify(parseList(list, phone).filter((entry) => entry.Number))),
} satisfies Record<ProfileField, z.ZodType>);

export function openCustomerAccount(
  shop: StoreContext,
  ContactId: string,
  login: { userName: string; passwordHash: string },
): void {
  const userId = randomUUID();
  createAccount(shop, { ...login, userId, companyId: shop.companyId, setupUrlId: null });
  joinStore(shop, ContactId, userId);
}

export function joinStore(shop: StoreContext, ContactId: string, UserId: string): void {
  customerAccounts.create(shop, { UserId, ContactId, HomeStoreId: shop.storeId });
}

/** Before a company goes: who is also a customer elsewhere keeps the log-in. */
export function handOnLogIns({ db, companyId }: CompanyContext): void {
  const elsewhere = 'SELECT company_id FROM records WHERE key = user_id AND kind = ?1 AND company_id <> ?2 LIMIT 1';
  const sql = `UPDATE accounts SET company_id = coalesce((${elsewhere}), company_id) WHERE company_id = ?2`;
  db.run(sql, customerAccounts.controller, companyId);
}

/**
 * The log-ins of the customers whose record has that address. The store may have corrected it, or have joined them to a
 * record with another one, while the log-in kept its name.
 */
export function customersAt(context: Context, address: string): Account[] {
  const sql = 'SELECT DISTINCT company_id AS companyId FROM accounts WHERE company_id NOT NULL';
  const userIds = context.db.all<{ companyId: string }>(sql).flatMap(({ companyId }) => {
    const company = { ...context, companyId };
    return contactsWith(company, 'email', address, { limit: MAX_NAMESAKES })
      .filter((contact) => logInAddress(contact)?.toLowerCase() === address.trim().toLowerCase())
      .flatMap(({ ContactId }) => [ContactId, ...idsMergedInto(company, ContactId)])
      .flatMap((id) => customerAccounts.childrenOf(company, id).map(({ UserId }) => UserId));
  });
  return [...new Set(userIds)].flatMap((userId) => accountOf(context, userId) ?? []);
}

/** Whether it opens the stores of several companies. */
export function isSharedLogIn({ db }: Context, userId: string): boolean {
  return db.number('SELECT count(*) FROM records WHERE key = ? AND kind = ?', userId, customerAccounts.controller) > 1;
}

/** The claims of a customer who has given the password at a store's address, or at none. Nothing for other accounts. */
export function customerLogIn(
  context: CompanyContext,
  userId: string,
  atStoreId: string,
): Claims | { error: string } | undefined {
  const home = customerAccounts.find(context, userId);
  if (!home) return undefined;
  const store = stores.findPublic(context, atStoreId.toLowerCase());
  const company = { ...context, companyId: store?.CompanyId ?? context.companyId };
  const account = customerAccounts.find(company, userId);
  if (!account) return { error: 'CustomerBelongsToAnotherCompany' };
  if (!customerNamed(company, account.ContactId)) return { error: 'InactiveUser' };
  const { companyId } = company;
  const storeId = store?.StoreId ?? account.HomeStoreId;
  return customerClaims({ companyId, storeId, userId, contactId: account.ContactId });
}

/** The contact, or the one that the store has merged it into. Nothing once that is deleted. */
export function customerNamed(context: CompanyContext, contactId: string): Contact | undefined {
  const contact = findContact(context, followMerges(context, contactId));
  return contact?.IsDeleted ? undefined : contact;
}

/** The token's customer, and its store with nobody at the counter. */
export function customerAt(call: CustomerCall): { shop: StoreContext; customer: Contact } {
  const customer = customerNamed(call, call.contactId);
  if (!customer) throw new Refusal(ACCOUNT_CLOSED);
  return { shop: { ...call, userId: '' }, customer };
}
