/*
 * Turns a name and password, or the claims of a session that is already open, into a new access
 * token. The log-in route settles what kind of account was opened, in a fixed order: reseller's
 * user, account without a company, customer, staff. The other routes give a token for a named
 * store or for the reseller portal, and answer null when the caller has no right to it. The claims
 * are put together first and signed last, in `tokenReply`.
 */
import { z } from 'zod';
import { customerLogIn, customersAt } from '../customer-app/customer-accounts';
import type { Context } from '../frame/context';
import { accountRoute, publicRoute } from '../frame/route';
import { mayWorkAs } from '../resellers/portal-access';
import { portalClaims, resellerUsers } from '../resellers/reseller-users';
import { renewSetupLink } from '../sign-up/sign-ups';
import {
  authenticate,
  findAccount,
  isActiveUser,
  openedBy,
  signedInClaims,
  storesOfUser,
  worksInStore,
} from './accounts';
import type { Claims } from './tokens';

const credentials = z.object({ UserName: z.string(), Password: z.string(), CurrentStoreId: z.string().nullish() });

async function tokenReply({ tokens }: Context, claims: Claims) {
  return { access_token: await tokens.issue(claims) };
}

export const signInRoutes = [
  publicRoute('POST jwt/login', { body: credentials }, async (context, { body }) => {
    const named = findAccount(context, body.UserName);
    // One name may belong to an account and to customers as well, so the password is tried on all
    // of them together. A missing account becomes an empty list, which `flat` drops.
    const account = await openedBy(body.Password, [named ?? [], customersAt(context, body.UserName)].flat());
    if (!account) return { error: 'InvalidUser' };
    const { companyId, userId } = account;
    // This comes before the company check, or a reseller's user without a company would be told to
    // finish a setup.
    if (resellerUsers.findPublic(context, userId)) return tokenReply(context, portalClaims(context, userId));
    // Sign-up creates accounts with no company. Such a visitor gets the id of the setup link
    // instead of a token.
    if (!companyId) {
      renewSetupLink(context, account.setupUrlId);
      return { error: 'NotSetup', url: { UrlId: account.setupUrlId } };
    }
    const customer = customerLogIn({ ...context, companyId }, userId, body.CurrentStoreId ?? '');
    // There are three outcomes: an error is passed on as it is, claims become a token, and nothing
    // at all means that the account is treated as staff below.
    if (customer) return 'error' in customer ? customer : tokenReply(context, customer);
    if (!isActiveUser({ ...context, companyId }, userId)) return { error: 'InactiveUser' };

    // A token without a store makes the client offer the choice.
    const choices = storesOfUser({ ...context, companyId }, userId);
    // With one store its id goes into the token; with none or two it stays undefined.
    const storeId = choices.length === 1 ? choices[0]?.StoreId : undefined;
    return tokenReply(context, signedInClaims({ ...context, companyId }, userId, storeId));
  }),

  publicRoute(
    'POST jwt/GetToken',
    { params: { storeId: z.string() }, body: credentials.nullish() },
    async (context, { storeId, body }) => {
      const account = body && (await authenticate(context, body.UserName, body.Password));
      if (!account?.companyId) return null;
      const { companyId, userId } = account;
      if (!worksInStore({ ...context, companyId }, userId, storeId)) return null;
      return tokenReply(context, signedInClaims({ ...context, companyId }, userId, storeId));
    },
  ),

  // The user named is whoever stands at the counter, who need not be the one that signed the device in.
  accountRoute(
    'GET jwt/SwitchStore',
    { params: { userId: z.string(), newStoreId: z.string() } },
    (context, { userId, newStoreId }) => {
      const { CompanyId: companyId, ResellerUserId } = context.claims;
      if (!companyId || !worksInStore({ ...context, companyId }, userId, newStoreId)) return null;
      // A reseller's right is checked for the new pair of store and user, since the right to the
      // present pair says nothing about the next.
      if (ResellerUserId && !mayWorkAs(context, ResellerUserId, { storeId: newStoreId, userId })) return null;
      // The remaining claims are carried over, so `ResellerUserId` survives and the check above
      // applies to the next switch too.
      return tokenReply(context, { ...context.claims, UserId: userId, StoreId: newStoreId });
    },
  ),

  accountRoute(
    'GET jwt/GetResellerUserToken',
    { params: { resellerUserId: z.string() } },
    (context, { resellerUserId }) =>
      context.claims.ResellerUserId === resellerUserId
        ? tokenReply(context, portalClaims(context, resellerUserId))
        : null,
  ),
];
