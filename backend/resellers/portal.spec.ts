/*
 * Drives the reseller portal over HTTP against a test back-end. A test opens one or two portals
 * through `openPortal`, each a company with its reseller, and compares what the full user, the
 * limited user and sometimes another reseller's user get from the same call. Rights are changed by
 * calls to the same API, so later steps in a test depend on the saves before them. The expected
 * lists also prove absence, because an array in `toMatchObject` must have the same length.
 */
import { randomUUID } from 'node:crypto';
import { decodeJwt } from 'jose';
import { expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { clientOf, useBackend } from '../testing/test-backend';

const backend = useBackend();

/**
 * The shape of a refusal by the rules. A body that fails its schema is answered under `Error`
 * instead, so the two cannot be mistaken for each other.
 */
const REFUSED = { error: expect.any(String) as string };
const COMPANIES = 'ResellerApp/GetCompanies?skip=0&pageSize=100';

interface TokenReply {
  access_token: string;
}

/**
 * Both users log in with the company's password. The company has two stores, of which the limited
 * user reaches only the first, and the reseller has a second client that is closed to that user.
 */
async function openPortal() {
  const { company } = await backend.open({ stores: 2, reseller: true });
  const { reseller, password } = company;
  if (!reseller) throw new Error('The company has no reseller');
  const logIn = async (UserName: string, Password = password) => {
    const reply = await clientOf(backend.url).post<TokenReply>('jwt/login', { UserName, Password });
    // `Auth` is the rights text as the token carried it at log-in. It does not follow later saves,
    // so a test that wants the current text must log in again.
    const { UserId, Auth } = decodeJwt<{ UserId: string; Auth?: string }>(reply.access_token);
    return { ...clientOf(backend.url, reply.access_token), userId: UserId, Auth };
  };
  const [full, limited] = [await logIn(reseller.userName), await logIn(reseller.limitedUserName)];
  // The rights travel as JSON text inside the body. A save replaces the whole set: a right left
  // out goes back to its default, and left out `stores` means all stores.
  const save = (editor: typeof full, userId: string, rights: Row) =>
    editor.post(`jwt/SaveAuthorizationClaims?userId=${userId}`, JSON.stringify(rights));
  const seat = (storeId: string, userId = company.users.cashier.userId) =>
    `jwt/GetResellerToken?storeId=${storeId}&companyId=${company.companyId}&userId=${userId}`;
  return { company, reseller, full, limited, logIn, save, seat };
}

it('lists the allowed stores of its own clients, and nothing secret of them', async () => {
  // The second portal is opened only to be absent from the answers: its clients must not turn up
  // in the first reseller's list.
  const [{ company, full, limited }] = [await openPortal(), await openPortal()];
  // Plants a value that the pattern at the end of this test would find, if the settings of a store
  // were sent along.
  await company.patch('Stores', 'Quay Street', { KioskSettingsJson: '{"exitPin":"secret"}' });
  const all = await full.get(COMPANIES);
  expect(all).toMatchObject([{ Stores: [{}, {}] }, { Name: 'Stitch in Time', PrePaidTextMessageBalance: 500 }]);
  // The second client is missing altogether rather than listed with no stores, since a client
  // without a reachable store is left out.
  expect(await limited.get(COMPANIES)).toMatchObject([{ Stores: [{ Name: 'Quay Street' }] }]);

  const { RoleId } = await company.record<{ RoleId: string }>('Roles', 'Cashier');
  const usersIn = (storeId: string) =>
    limited.get(`ResellerApp/getStoreUsersByRoleId?roleId=${RoleId}&storeId=${storeId}`);
  const cashiers = await usersIn(company.storeId);
  expect([cashiers, await usersIn(company.storeIds[1])]).toMatchObject([
    [{ User: { DisplayName: 'Chloe Nguyen' } }],
    [],
  ]);
  expect(JSON.stringify([all, cashiers])).not.toMatch(/pin|secret|rate/i);
});

it('moves whole text messages, within both balances', async () => {
  const { company, full } = await openPortal();
  const move = (quantity: unknown) =>
    full.get(`ResellerApp/AddTextMessage?companyId=${company.companyId}&quantity=${String(quantity)}`);
  // The company starts with 500 messages and the reseller with 2000, so 2001 and -501 each
  // overshoot by one. The others are not whole numbers. The exact balances below also show that
  // these refusals moved nothing.
  for (const quantity of [2001, -501, 1.5, 'ten', 'Infinity']) expect(await move(quantity)).toEqual(REFUSED);
  expect(await move(2000)).toEqual({ companyTextMessageBalance: 2500, resellerTextMessageBalance: 0 });
  expect(await move(-2500)).toEqual({ companyTextMessageBalance: 0, resellerTextMessageBalance: 2500 });
});

it("refuses what is another reseller's, and what the stored rights leave out", async () => {
  const [{ company, reseller, full, limited, seat }, other] = [await openPortal(), await openPortal()];
  const addUser = [
    'ResellerApp/CreateResellerAppUser?password=chosen-123',
    { ResellerId: reseller.resellerId, Email: 'in@truder.example' },
  ] as const;
  // The same six calls fail for different reasons: the other reseller's user has full rights but
  // does not own the client, while the limited user belongs to the right reseller but lacks the
  // right or the store.
  const replies = [
    ...[other.full, limited].flatMap((caller) => [
      caller.get(`ResellerApp/AddTextMessage?companyId=${company.companyId}&quantity=-1`),
      caller.get(`ResellerApp/GetCompanyRoles?companyId=${reseller.secondClient.companyId}`),
      caller.get(seat(company.storeIds[1])),
      caller.get(`jwt/GetAuthorizationClaims?userId=${full.userId}`),
      caller.post(`jwt/SaveAuthorizationClaims?userId=${limited.userId}`, '{}'),
      caller.post(...addUser),
    ]),
    clientOf(backend.url).post(...addUser),
    limited.get('jwt/GetResellerUsers'),
    full.get(seat(company.storeId, other.company.users.owner.userId)),
    full.get(seat(reseller.secondClient.storeId, reseller.secondClient.users.owner.userId)),
  ];
  expect(await Promise.all(replies)).toEqual(replies.map(() => REFUSED));
});

it('keeps to the allowed stores and roles inside a client, and brings the rights back', async () => {
  const { company, full, limited, seat } = await openPortal();
  const { owner, cashier } = company.users;
  // This closes the Owner role to the limited user, who without such a step does get the owner's
  // seat in the last test. The full user may take hidden roles as well.
  await company.setPermissions('Owner', { 370: false });
  expect(await limited.get(`ResellerApp/GetCompanyRoles?companyId=${company.companyId}`)).toHaveLength(2);
  expect(await limited.get(seat(company.storeId, owner.userId))).toEqual(REFUSED);
  expect(await full.get(seat(company.storeId, owner.userId))).toHaveProperty('access_token');

  const inside = clientOf(backend.url, (await limited.get<TokenReply>(seat(company.storeId))).access_token);
  const switchTo = (userId: string, storeId: string) =>
    inside.get(`jwt/SwitchStore?userId=${userId}&newStoreId=${storeId}`);
  // Inside a client a refused switch is answered with null, not with an error. The first try fails
  // on the store, the second on the role.
  expect(await switchTo(cashier.userId, company.storeIds[1])).toBeNull();
  expect(await switchTo(owner.userId, company.storeId)).toBeNull();
  const back = await inside.get<TokenReply>(`jwt/GetResellerUserToken?resellerUserId=${limited.userId}`);
  // The fallback text makes the test fail when the log-in token had no rights to compare with.
  expect(decodeJwt(back.access_token)).toMatchObject({ Role: 'Reseller', Auth: limited.Auth ?? 'missing' });
});

it('reports on the allowed stores of its clients, to a user with that right', async () => {
  const [{ company, full, limited, save }, other] = [await openPortal(), await openPortal()];
  for (const storeId of company.storeIds)
    await company.addOrder({ storeId, state: 'ready', lines: [{ item: 'Coat' }] });
  // Counts the stores in the daily report, the sales of the second store, and the different stores
  // in the owner's work.
  const sizes = async (reader: typeof full) => {
    const daily = await reader.post<{ list: Row[] }>('MultiStoreReports/GetDailyTransactions', company.storeIds);
    const sales = await reader.post<{ Count: number }>(
      'TransactionsReport/GetStoreTransactions?fromDate=2000-01-01&toDate=2999-01-01&take=10',
      company.storeIds[1],
    );
    const work = await reader.get<Row[]>(
      `EmployeesReport/GetEmployeeProcesses?employeeId=${company.users.owner.userId}`,
    );
    return [daily.list.length, sales.Count, new Set(work.map((row) => row['StoreId'])).size];
  };
  // With one order in each store, the limited user loses the second store from all three counts. A
  // closed store gives zero, not a refusal.
  expect([await sizes(full), await sizes(limited), await sizes(other.full)]).toEqual([
    [2, 1, 2],
    [1, 0, 1],
    [0, 0, 0],
  ]);

  // This save also lifts the store limit, as `stores` is left out, so the refusal below can only
  // come from the missing report right.
  await save(full, limited.userId, { canAccessReports: false });
  expect(await limited.post('MultiStoreReports/GetDailyTransactions', company.storeIds)).toEqual(REFUSED);
});

it('lets nobody hand out more stores than they have, or lock everybody out', async () => {
  const { company, reseller, full, limited, logIn, save } = await openPortal();
  const stores = JSON.stringify([company.storeId]);
  // The full user is the only one who can administer. The saves that follow also show that the
  // refused one did not stick.
  expect(await save(full, full.userId, { canEditUsers: false })).toEqual(REFUSED);
  expect(await save(full, limited.userId, { stores: 'all' })).toHaveProperty('Error');
  // Left out `canEditUsers` defaults to true, so the limited user can edit from here on and the
  // refusals below are about stores.
  expect(await save(full, limited.userId, { stores, canAddUsers: true })).toHaveProperty('message');

  // An empty list would open all stores, so it counts as wider, just like naming both.
  for (const wider of ['[]', JSON.stringify(company.storeIds)])
    expect(await save(limited, limited.userId, { stores: wider })).toEqual(REFUSED);
  const Email = `new@${randomUUID()}.example`;
  await limited.post(`ResellerApp/CreateResellerAppUser?password=chosen-123`, {
    ResellerId: reseller.resellerId,
    Email,
  });
  // Only the store limit is inherited. The right to add users, which the adder has, falls back to
  // false.
  expect(JSON.parse((await logIn(Email, 'chosen-123')).Auth ?? '')).toMatchObject({ stores, canAddUsers: false });
});

it("lets a reseller try a client's set-up again, which stays the reseller's whoever finishes it", async () => {
  const { full } = await openPortal();
  const Email = `owner@${randomUUID()}.example`;
  const create = () => full.post<{ urlId: string }>('jwt/CreateUser', { Email, Password: 'chosen-123' });
  await create();
  const stranger = clientOf(backend.url);
  expect([await full.get(`jwt?userName=${Email}`), await stranger.get(`jwt?userName=${Email}`)]).toEqual([null, true]);

  // The second `create` for the same address succeeds while the set-up is unfinished, and its
  // `urlId` is the one used.
  const Data = JSON.stringify({ FullName: 'Ann', CompanyName: 'A1', MobileCell: '1', UrlId: (await create()).urlId });
  await stranger.post('jwt/setupNewCompany', { Data });
  // The client was finished by a caller without a token and still joins this reseller's list,
  // first by name.
  expect(await full.get(COMPANIES)).toMatchObject([{ Name: 'A1' }, {}, {}]);
  expect(await create()).toEqual(REFUSED);
});

it('keeps one user who can open new clients to the others, and takes no store that the editor cannot see', async () => {
  const { company, reseller, full, limited, logIn, save } = await openPortal();
  const [quay, northside, market] = [...company.storeIds, reseller.secondClient.storeId];
  const only = (...storeIds: string[]) => ({ stores: JSON.stringify(storeIds) });
  const rightsOf = async (userName: string) => JSON.parse((await logIn(userName)).Auth ?? '') as Row;

  // Ticking all three of one's own stores keeps the stored empty list, so clients still to come
  // stay included.
  expect(await save(full, full.userId, { ...only(quay, northside, market), canAddUsers: true })).toHaveProperty(
    'message',
  );
  expect(await rightsOf(reseller.userName)).toMatchObject(only());
  await save(full, limited.userId, only(quay));
  // The limited editor sees only Quay Street, so the other two stores would be kept. Even that
  // full list is a limit, and nobody without one would remain.
  for (const editor of [full, limited]) expect(await save(editor, full.userId, only(quay))).toEqual(REFUSED);

  const Email = `new@${randomUUID()}.example`;
  await full.post(`ResellerApp/CreateResellerAppUser?password=${encodeURIComponent(company.password)}`, {
    ResellerId: reseller.resellerId,
    Email,
  });
  const { userId } = await logIn(Email);
  await save(full, userId, only(quay, market));
  // The editor ticks the one store they can see. Market is hidden from them, so it stays, while
  // the report right changes as sent.
  await save(limited, userId, { ...only(quay), canAccessReports: false });
  expect(await rightsOf(Email)).toMatchObject({ ...only(quay, market), canAccessReports: false });
});

it('shows no other store from inside a client, and renews no visit that is no longer allowed', async () => {
  const { company, full, limited, save, seat } = await openPortal();
  for (const storeId of company.storeIds) await company.addOrder({ storeId, lines: [{ item: 'Coat' }] });
  const token = (await limited.get<TokenReply>(seat(company.storeId, company.users.owner.userId))).access_token;
  const inside = clientOf(backend.url, token);
  const onlyQuay = [{ StoreId: company.storeId }];
  expect.soft(await inside.get('Stores/GetStoresList')).toMatchObject(onlyQuay);
  expect
    .soft(await inside.post('MultiStoreReports/GetDailyTransactions', company.storeIds))
    .toMatchObject({ list: onlyQuay });

  const refreshToken = await inside.get<string>('jwt/GetNewRefreshToken?deviceId=laptop');
  const renew = () => inside.post('jwt/refresh', { token, refreshToken });
  // Proves that the refresh token works, so the null after the save is due to the lost right
  // alone.
  expect(await renew()).toHaveProperty('token');
  await save(full, limited.userId, { canAccessStores: false });
  expect(await renew()).toBeNull();
});
