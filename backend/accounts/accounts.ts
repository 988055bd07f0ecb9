/*
 * Keeps the log-ins in the `accounts` table, checks passwords against them and builds the claims
 * that go into tokens. A password only proves who somebody is: `authenticate` does not ask whether
 * the user is active or where they work. `isActiveUser` and `storesOfUser` answer that from the
 * company's own records, so a caller needs both steps before it hands out staff claims. The claim
 * builders check nothing and trust the ids they are given.
 */
import type { CompanyContext, Context } from '../frame/context';
import { stores, storeUsers, users } from '../stores/store-records';
import { isPassword } from './passwords';
import type { Claims } from './tokens';

/** A log-in. It has no company until the set-up that `setupUrlId` leads to is finished; a reseller's never has one. */
export interface Account {
  userId: string;
  userName: string;
  companyId: string | null;
  /**
   * Null while no password is set; `openedBy` then passes the account over, whatever is typed.
   */
  passwordHash: string | null;
  setupUrlId: string | null;
}

/**
 * The aliases turn the column names into the fields of `Account`, so a row can be used as it
 * comes. Each caller adds its own WHERE.
 */
const SELECT = `SELECT user_id AS userId, user_name AS userName, company_id AS companyId,
                       password_hash AS passwordHash, setup_url_id AS setupUrlId FROM accounts`;

/**
 * Trims the name as `createAccount` and `renameAccount` do before storing it, so " anna " finds
 * "anna".
 */
export function findAccount({ db }: Context, userName: string): Account | undefined {
  return db.first<Account>(`${SELECT} WHERE user_name = ?`, userName.trim());
}

export function accountOf({ db }: Context, userId: string): Account | undefined {
  return db.first<Account>(`${SELECT} WHERE user_id = ?`, userId);
}

export function createAccount({ db }: Context, account: Account): void {
  const { userId, userName, companyId, passwordHash, setupUrlId } = account;
  // The values go in by position, so their order must stay that of the table's columns.
  db.run('INSERT INTO accounts VALUES (?, ?, ?, ?, ?)', userId, userName.trim(), companyId, passwordHash, setupUrlId);
}

export function removeAccount({ db }: Context, userId: string): void {
  db.run('DELETE FROM accounts WHERE user_id = ?', userId);
}

/**
 * The company comes from the context, so an account can only be joined to the company the caller
 * is working in.
 */
export function joinCompany({ db, companyId }: CompanyContext, userId: string): void {
  db.run('UPDATE accounts SET company_id = ? WHERE user_id = ?', companyId, userId);
}

export function userNameOf({ db }: Context, userId: string): string | undefined {
  return db.first<{ name: string }>('SELECT user_name AS name FROM accounts WHERE user_id = ?', userId)?.name;
}

export function renameAccount({ db }: Context, userId: string, userName: string): void {
  db.run('UPDATE accounts SET user_name = ? WHERE user_id = ?', userName.trim(), userId);
}

export function setPasswordHash({ db }: Context, userId: string, passwordHash: string): void {
  db.run('UPDATE accounts SET password_hash = ? WHERE user_id = ?', passwordHash, userId);
}

/** The first of them that has this password. */
export async function openedBy(password: string, accounts: Account[]): Promise<Account | undefined> {
  // Checks one account after another and stops at the first match, so the order of the list
  // decides when several share a password. An empty list gives undefined.
  for (const account of accounts) {
    if (account.passwordHash && (await isPassword(password, account.passwordHash))) return account;
  }
  return undefined;
}

export function authenticate(context: Context, userName: string, password: string): Promise<Account | undefined> {
  // An unknown name becomes an empty list, so the caller gets undefined just as for a wrong
  // password.
  return openedBy(password, [findAccount(context, userName) ?? []].flat());
}

export function isActiveUser(context: CompanyContext, userId: string): boolean {
  // A user who is not in this company's records counts as inactive.
  return users.find(context, userId)?.IsActive === true;
}

/** The stores in which the user is an active store user. */
export function storesOfUser(context: CompanyContext, userId: string) {
  // Being switched off as a user outweighs the store users, which may still be marked active.
  if (!isActiveUser(context, userId)) return [];
  return storeUsers
    .childrenOf(context, userId)
    .filter((storeUser) => storeUser.IsActive)
    .flatMap((storeUser) => stores.find(context, storeUser.StoreId) ?? []);
}

export function worksInStore(context: CompanyContext, userId: string, storeId: string): boolean {
  return storesOfUser(context, userId).some((store) => store.StoreId === storeId);
}

export function staffClaims(companyId: string, userId: string, storeId?: string): Claims {
  // Without a store the `StoreId` key is left out altogether, not set to undefined. That is the
  // token of someone who still has to choose.
  return { Role: 'StoreUser', UserId: userId, CompanyId: companyId, ...(storeId && { StoreId: storeId }) };
}

/**
 * Takes one object with named fields, since four strings in a row could be swapped without a type
 * error.
 */
export function customerClaims(customer: Record<'companyId' | 'storeId' | 'userId' | 'contactId', string>): Claims {
  const { companyId, storeId, userId, contactId } = customer;
  return { Role: 'Customer', UserId: userId, CompanyId: companyId, StoreId: storeId, ContactId: contactId };
}

export function resellerClaims(resellerUserId: string): Claims {
  // Carries no company, in line with a reseller's account, which never has one.
  return { Role: 'Reseller', UserId: resellerUserId };
}

/** No route does this, so that no company can give itself the right to write the service's pages. */
export function makeAuthor({ db }: Context, userId: string): void {
  db.put('authors', { user_id: userId });
}

/** The claims of a user who has just given the password. */
export function signedInClaims({ db, companyId }: CompanyContext, userId: string, storeId?: string): Claims {
  // Looked up each time claims are built, so a new author gets the right with the next sign-in.
  // For everyone else the claim is absent, not false, and `staffClaims` alone never grants it.
  const isAuthor = db.exists('SELECT 1 FROM authors WHERE user_id = ?', userId);
  return { ...staffClaims(companyId, userId, storeId), ...(isAuthor && { IsAuthor: true }) };
}
