/*
 * Creates resellers and their users, and lists, reads and saves what those users may do. The calls
 * on existing users first check the caller's stored rights through `portalUser`, and look up
 * others only under the caller's own reseller. A save passes through `mayGiveStores`, then
 * `storesToSave`, then the update, and last a check that somebody can still administer.
 * Throughout, an empty store list means all stores, so emptying a list widens it.
 */
import { z } from 'zod';
import { refuseWeakPassword } from '../accounts/identity-rules';
import { withHash } from '../accounts/passwords';
import type { Context } from '../frame/context';
import { AccountRefusal, NotAllowed } from '../frame/errors';
import { resellerRoute, routeFor } from '../frame/route';
import { claimUserName } from '../sign-up/sign-ups';
import { optionalText } from '../storage/fields';
import { openReseller } from './brands';
import { allowedStores, portalUser } from './portal-access';
import {
  createResellerUser,
  EVERY_RIGHT,
  type ResellerUser,
  resellerUsers,
  type Rights,
  rightsOf,
  rightsText,
  storeLimitOf,
} from './reseller-users';
import { atReseller } from './resellers';

const LOCK_OUT = 'One user must keep the right to view and edit users, with all stores.';

const colleaguesOf = (context: Context, { ResellerId }: ResellerUser) =>
  resellerUsers.list(atReseller(context, ResellerId));

/**
 * Searches under the caller's own reseller, so the id of another reseller's user is refused just
 * like an unknown one.
 */
function colleague(context: Context, { ResellerId }: ResellerUser, userId: string) {
  const user = resellerUsers.find(atReseller(context, ResellerId), userId);
  if (!user) throw new NotAllowed();
  return user;
}

/** Nobody can open to a user a store that is closed to themselves. */
function mayGiveStores(context: Context, editor: ResellerUser, before: Rights, after: Rights): boolean {
  const [had, wanted] = [storeLimitOf(before), storeLimitOf(after)];
  // Asking for all stores is allowed if the user had them already or the editor has no limit.
  if (!wanted.length) return !had.length || !storeLimitOf(rightsOf(editor)).length;
  // Stores that the user already had count too, so a limited editor can send them back unchanged.
  const reachable = [...had, ...allowedStores(context, editor).map(({ StoreId }) => StoreId)];
  return wanted.every((storeId) => reachable.includes(storeId));
}

/**
 * The editor sends the ticked ones of the stores that they can see. The user keeps the others, and whoever leaves all
 * their own ticked keeps the clients to come as well.
 */
function storesToSave(context: Context, editor: ResellerUser, user: ResellerUser, sent: Rights): string {
  const ticked = storeLimitOf(sent);
  // The empty list is saved as it came. That is sound only because `mayGiveStores` has judged it
  // before.
  if (!ticked.length) return sent.stores;
  const idsOf = (holder: ResellerUser) => allowedStores(context, holder).map(({ StoreId }) => StoreId);
  const [offered, had] = [idsOf(editor), idsOf(user)];
  // Writing the ids out here would turn "all stores" into a fixed list and shut out later clients.
  if (user.UserId === editor.UserId && had.every((id) => ticked.includes(id))) return rightsOf(user).stores;
  // With A ticked, only A offered and A and C held before, the result is A and C. Had C been
  // offered, leaving it unticked would remove it.
  return JSON.stringify([...new Set([...ticked, ...had.filter((id) => !offered.includes(id))])]);
}

/** Without such a user, nobody could ever be given a new client's store. */
const canAdminister = (rights: Rights) => rights.canViewUsers && rights.canEditUsers && !storeLimitOf(rights).length;

export const resellerUserRoutes = [
  routeFor('reseller', 'anyone')(
    'POST ResellerApp/CreateResellerAppUser',
    {
      params: { password: z.string().transform(withHash) },
      body: z.object({ ResellerId: optionalText, Name: optionalText, Email: z.string().trim() }),
    },
    (context, { password, body: { ResellerId, Name, Email } }) => {
      const adder = ResellerId && context.caller === 'reseller' ? portalUser(context, 'canAddUsers') : undefined;
      // Without an adder this compares undefined with the id, so a caller who is no reseller's
      // user cannot name one. Without an id the call opens a new reseller.
      if (ResellerId && adder?.ResellerId !== ResellerId) throw new NotAllowed();
      if (!z.email().safeParse(Email).success) throw new AccountRefusal('Please enter a valid email address.');
      if (!adder && !Name?.trim()) throw new AccountRefusal('Company name is required');
      refuseWeakPassword(password.text);
      claimUserName(context, Email);

      const user = { Email, passwordHash: password.hash };
      if (adder) {
        const rights = rightsOf(adder);
        // Only the store limit is handed on, and the other rights take their defaults. An adder
        // without a limit hands on nothing.
        const inherited = storeLimitOf(rights).length ? { stores: rights.stores } : undefined;
        createResellerUser(context, { ...user, ResellerId: adder.ResellerId }, inherited);
      } else {
        const reseller = openReseller(context, { Name: Name?.trim(), Email });
        createResellerUser(context, { ...user, ResellerId: reseller.ResellerId }, EVERY_RIGHT);
      }
      return { message: 'User created' };
    },
  ),

  resellerRoute('GET jwt/GetResellerUsers', {}, (context) =>
    colleaguesOf(context, portalUser(context, 'canViewUsers')).map(({ UserId, Email }) => ({
      Id: UserId,
      Email,
      UserName: Email,
    })),
  ),

  resellerRoute('GET jwt/GetAuthorizationClaims', { params: { userId: z.string() } }, (context, { userId }) => {
    const { Auth } = colleague(context, portalUser(context, 'canEditUsers'), userId);
    // Empty until rights are first saved; the defaults apply until then.
    return Auth ? [Auth] : [];
  }),

  resellerRoute(
    'POST jwt/SaveAuthorizationClaims',
    { params: { userId: z.string() }, body: rightsText },
    (context, { userId, body: rights }) => {
      const editor = portalUser(context, 'canEditUsers');
      const user = colleague(context, editor, userId);
      if (!mayGiveStores(context, editor, rightsOf(user), rights)) throw new NotAllowed();

      const Auth = JSON.stringify({ ...rights, stores: storesToSave(context, editor, user, rights) });
      resellerUsers.update(atReseller(context, user.ResellerId), user, { Auth });
      // Reads the users after the update, so it judges the rights as they would now stand. The
      // refusal must undo that update too.
      if (!colleaguesOf(context, editor).map(rightsOf).some(canAdminister)) throw new AccountRefusal(LOCK_OUT);
      return { message: 'Claims saved' };
    },
  ),
];
