import { worksInStore } from '../accounts/accounts';
import { canBeGiven } from '../accounts/administrators';
import type { Claims } from '../accounts/tokens';
import type { CompanyContext, Context } from '../frame/context';
import { NotAllowed } from '../frame/errors';
import type { Fields } from '../storage/fields';
import { companies, roles, stores, storeUsers } from '../stores/store-records';
import { type ResellerUser, resellerUsers, type Rights, rightsOf, storeLimitOf } from './reseller-users';

type Right = Exclude<keyof Rights, 'stores'>;

/** The caller's stored record. With rights named, the caller must hold one of them. */
export function portalUser(context: Context & { resellerUserId: string }, ...anyOf: Right[]): ResellerUser {
  const user = resellerUsers.findPublic(context, context.resellerUserId);
  if (!user || (anyOf.length && !anyOf.some((right) => rightsOf(user)[right]))) throw new NotAllowed();
  return user;
}

/** The reseller's clients by name, each with the stores that the user may reach. One without any is left out. */
export function allowedClients(context: Context, user: ResellerUser) {
  const sql = `SELECT body FROM records WHERE company_id IN (SELECT company_id FROM accounts) AND kind = ?
               AND body ->> 'ResellerId' = ? ORDER BY body ->> 'Name' COLLATE NOCASE, company_id`;
  const limit = storeLimitOf(rightsOf(user));
  return context.db
    .bodies<ReturnType<typeof companies.create>>(sql, companies.controller, user.ResellerId)
    .map((company) => ({
      company,
      stores: stores
        .list({ ...context, companyId: company.CompanyId })
        .filter(({ StoreId }) => !limit.length || limit.includes(StoreId)),
    }))
    .filter((client) => client.stores.length);
}

export function allowedStores(context: Context, user: ResellerUser) {
  return allowedClients(context, user).flatMap((client) => client.stores);
}

/** Of a company's stores, those that the caller may see: all, unless a reseller's user is visiting. */
export function visibleStores<Store extends { StoreId: string }>(
  context: Context & { claims: Claims },
  all: Store[],
): Store[] {
  const resellerUserId = context.claims.ResellerUserId;
  if (!resellerUserId) return all;
  const limit = storeLimitOf(rightsOf(portalUser({ ...context, resellerUserId })));
  return all.filter(({ StoreId }) => !limit.length || limit.includes(StoreId));
}

/** The context of a client that the user may reach. */
export function atClient(context: Context, user: ResellerUser, companyId: string | undefined): CompanyContext {
  const client = allowedClients(context, user).find(({ company }) => company.CompanyId === companyId);
  if (!client) throw new NotAllowed();
  return { ...context, companyId: client.company.CompanyId };
}

export function mayTakeRole(user: ResellerUser, role: Fields | undefined): boolean {
  return !!role && (canBeGiven(role) || rightsOf(user).canAccessUsersWithHiddenRoles);
}

/** The store users as whom the user may work in the store. */
export function openSeats(context: Context, user: ResellerUser, storeId: string) {
  const store = allowedStores(context, user).find(({ StoreId }) => StoreId === storeId);
  if (!store || !rightsOf(user).canAccessStores) return [];
  const client = { ...context, companyId: store.CompanyId };
  return storeUsers
    .list({ ...client, storeId })
    .filter(
      ({ UserId, RoleId }) => worksInStore(client, UserId, storeId) && mayTakeRole(user, roles.find(client, RoleId)),
    );
}

export function mayWorkAs(context: Context, resellerUserId: string, seat: { storeId: string; userId: string }) {
  const user = resellerUsers.findPublic(context, resellerUserId);
  return !!user && openSeats(context, user, seat.storeId).some(({ UserId }) => UserId === seat.userId);
}
