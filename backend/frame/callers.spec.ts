/*
 * Checks who may call what, by sending tokens of several kinds of caller to the routes and looking
 * only at whether they are turned away. Claims are built without stored accounts and signed by the
 * backend's own `tokens`; the last test instead signs in over HTTP to see that the author mark
 * reaches the token.
 */
import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import { customerClaims, makeAuthor, resellerClaims, staffClaims } from '../accounts/accounts';
import type { Claims } from '../accounts/tokens';
import { ROUTES } from '../routes';
import { clientOf, useBackend } from '../testing/test-backend';
import type { CallerKind } from './callers';
import { Unauthorized, WrongCaller } from './errors';
import { authorRoute, customerRoute, resellerRoute, type Route, routeFor } from './route';

const backend = useBackend();

async function answer(route: Route, bearer: string): Promise<unknown> {
  return route.answer(await backend.context(), { bearer, params: {}, body: null });
}

/**
 * Only these two errors count as turned away. The calls carry no parameters and no body, so many a
 * route may fail later for another reason, and that still proves the caller was let in.
 */
const isTurnedAway = (route: Route, bearer: string) =>
  answer(route, bearer).then(
    () => false,
    (error) => error instanceof Unauthorized || error instanceof WrongCaller,
  );

const [companyId, storeId, userId, contactId] = [randomUUID(), randomUUID(), randomUUID(), randomUUID()];
const staff = staffClaims(companyId, userId, storeId);
const customer = customerClaims({ companyId, storeId, userId, contactId });
/**
 * Without claims the bearer is a text that was never issued as a token.
 */
const tokenOf = async (claims?: Claims) => (claims ? (await backend.context()).tokens.issue(claims) : 'forged');

/**
 * Makes sure that these three kinds are tested even if `ROUTES` had no route for one of them.
 */
const ONE_OF_EACH = [customerRoute, resellerRoute, authorRoute].map((make) => make('GET Probe', {}, () => true));

it.each<[string, Claims | undefined, CallerKind[]]>([
  ['a stranger', undefined, []],
  ['an account without a store', staffClaims(companyId, userId), ['account']],
  ['staff', staff, ['account', 'staff']],
  ['an author', { ...staff, IsAuthor: true }, ['account', 'staff', 'author']],
  ['a customer', { ...customer, IsAuthor: true }, ['customer']],
  ['a reseller', { ...resellerClaims(userId), CompanyId: companyId, StoreId: storeId }, ['reseller']],
])('turns %s away from every route that serves others', async (_, claims, kinds) => {
  const bearer = await tokenOf(claims);
  for (const route of [...ROUTES, ...ONE_OF_EACH]) {
    // Staff hold the kinds account and staff, so a route that serves only customers must turn them
    // away, and one for anyone must not.
    const isServed = route.serves.some((kind) => kind === 'anyone' || kinds.includes(kind));
    expect(await isTurnedAway(route, bearer), route.address).toBe(!isServed);
  }
});

it('tells a route for several kinds which one calls', async () => {
  // `identify` takes the first kind that fits, and `anyone` fits everybody, so `customer` has to
  // stand first.
  const route = routeFor('customer', 'anyone')('GET Probe', {}, (context) =>
    context.caller === 'customer' ? context.contactId : context.caller,
  );
  expect(await answer(route, await tokenOf(customer))).toBe(contactId);
  expect(await answer(route, await tokenOf(staff))).toBe('anyone');
});

it('makes an author of whoever signs in to a marked account', async () => {
  const { company } = await backend.open();
  const { owner, manager } = company.users;
  // Has to come before the sign-in below, since the token's claims say whether its holder is an
  // author.
  makeAuthor(await backend.context(), owner.userId);
  const mayWrite = async (UserName: string) => {
    const credentials = { UserName, Password: company.password };
    const reply = await clientOf(backend.url).post<{ access_token: string }>('jwt/login', credentials);
    return !(await isTurnedAway(
      authorRoute('GET Probe', {}, () => true),
      reply.access_token,
    ));
  };
  expect([await mayWrite(owner.userName), await mayWrite(manager.userName)]).toEqual([true, false]);
});
