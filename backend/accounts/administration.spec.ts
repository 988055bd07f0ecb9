/*
 * Exercises the administration of users, store users, roles, API keys and extra fields through a
 * test company's client, checking both the replies and the stored records. Every test opens a
 * fresh company through `open`, so nothing carries over from one test to the next. Within a test
 * the order matters, because later steps build on what earlier ones stored. Refusals are read from
 * the reply's body as `Code`, `Error`, `false` or `null`, and several tests compare the state
 * before and after to show that a refused call wrote nothing.
 */
import { randomUUID } from 'node:crypto';
import { isPinHash, verifyPin } from '@core/access/pin-hash';
import { describe, expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { clientOf, useBackend } from '../testing/test-backend';

const backend = useBackend();

async function open(options?: Parameters<typeof backend.open>[0]) {
  const { company, client } = await backend.open(options);
  // The rows are read once, at opening. A test that sends `owner` or `manager` back later is
  // therefore sending the original values, whatever it has changed since.
  const members = await company.records<Row & { StoreUserId: string; Pin: string }>('StoreUsers');
  // The client is made from the host alone, so a log-in is judged by its name and password and not
  // by the session that `client` already has.
  const logIn = (UserName: string, Password: string) =>
    clientOf(company.host).post('jwt/login', { UserName, Password });
  return { company, client, members, logIn };
}

describe('users', () => {
  it('get one log-in however often the call arrives, by the rules for names and passwords', async () => {
    const { company, client, logIn } = await open();
    const user = { UserId: randomUUID(), UserName: `sam${company.companyId}`, Password: 'needle-42' };
    const codesFor = async (changes: Row) =>
      (await client.post<Row[]>('Jwt', { ...user, ...changes })).map(({ Code }) => Code);

    // 'sam' has three characters where five are needed, and 'no digits' is long enough but has no
    // digit. One call must report both faults, the name's first.
    expect(await codesFor({ UserName: 'sam', Password: 'no digits' })).toEqual(['InvalidUserName', 'PasswordTooWeak']);
    // The name differs from a taken one only in case, so this shows that names are compared
    // without regard to case.
    expect(await codesFor({ UserName: company.userName.toUpperCase() })).toEqual(['DuplicateUserName']);
    // The second post carries the same `UserId`, as a resent call would, and must get the same
    // answer as the first.
    expect(await client.post('Jwt', user)).toEqual(await client.post('Jwt', user));
    // Four includes one record for Sam. Had the repeated call added another, there would be five.
    expect(await company.records('Users')).toHaveLength(4);
    expect(JSON.stringify(await client.get('Stores'))).not.toContain(user.Password);

    // Both the query and the body ask for a new name, yet the log-in name must stay as it was
    // created.
    await client.put('Jwt/1?userName=other', { UserId: user.UserId, UserName: 'other', JobTitle: 'Tailor' });
    expect(await client.get(`JWT/GetUserName?userId=${user.UserId}`)).toEqual({ UserName: user.UserName });

    const reset = (newPassword: string) => client.post('JWT/ResetPassword', { userId: user.UserId, newPassword });
    // 'short1' has a digit but only six characters, so here it is the length that fails. A refusal
    // is a list of codes, while success is an object with a message.
    expect(await reset('short1')).toMatchObject([{ Code: 'PasswordTooWeak' }]);
    expect(await reset('thimble-43')).toHaveProperty('message');
    expect(await logIn(user.UserName, user.Password)).toEqual({ error: 'InvalidUser' });
    expect(await logIn(user.UserName, 'thimble-43')).toHaveProperty('access_token');
  });
});

describe('store users', () => {
  it('need a PIN of their own, a role that can be given, and are in a store once', async () => {
    // Only the owner is staff at first, which leaves the cashier's user free to be added to the
    // store below.
    const { company, client, members } = await open({ staff: ['owner'] });
    const [owner] = members;
    const { RoleId } = await company.record('Roles', 'Cashier');
    const cashier = {
      StoreUserId: randomUUID(),
      StoreId: company.storeId,
      UserId: company.users.cashier.userId,
      RoleId,
    };
    const add = (changes: Row) => client.post<typeof owner>('StoreUsers', { ...cashier, Pin: '77', ...changes });

    expect(await client.get(`StoreUsers/IsSoleUser?storeId=${company.storeId}`)).toBe(true);
    // An owner who works alone may have an empty PIN. The same request is refused at the end of
    // this test, when a second person is in the store.
    expect(await client.put('StoreUsers/1', { ...owner, Pin: '' })).toMatchObject({ Pin: '' });
    // The stored PIN goes back in as it was read and must come out unchanged, as happens when a
    // client saves a whole row.
    expect(await client.put('StoreUsers/1', owner)).toMatchObject({ Pin: owner.Pin });
    // Without changes the same body is accepted further down, so each refusal here points to the
    // one field that differs: a PIN that is unsuitable, or a user who is in the store already.
    for (const changes of [
      { Pin: '1111' },
      { Pin: owner.Pin },
      { Pin: '' },
      { Pin: 'abc' },
      { UserId: owner['UserId'] },
    ])
      expect(await add(changes), JSON.stringify(changes)).toHaveProperty('Error');
    // 370 is the permission that `canBeGiven` reads. With it off the role cannot be given, so the
    // otherwise valid body is refused until it is on again.
    await company.setPermissions('Cashier', { 370: false });
    expect(await add({})).toHaveProperty('Error');
    await company.setPermissions('Cashier', { 370: true });

    const added = await add({});
    // The reply holds the PIN's hash and not '77', so the PIN can only be checked by verifying it
    // against that hash.
    expect(isPinHash(added.Pin) && (await verifyPin('77', added.Pin))).toBe(true);
    // A repeated `StoreUserId` changes the row that exists: the `Id` stays the same while the new
    // time-out is taken over.
    expect(await add({ TimeOutSecs: 9 })).toMatchObject({ Id: added['Id'], TimeOutSecs: 9 });
    await company.setPermissions('Cashier', { 370: false });
    // Only giving the role is barred. Somebody who already holds it can still be edited without
    // losing it.
    expect(await client.put('StoreUsers/1', { ...added, TimeOutSecs: 5 })).toMatchObject({ TimeOutSecs: 5 });
    expect(await client.put('StoreUsers/1', { ...owner, Pin: '' })).toHaveProperty('Error');
  });

  it('take that store’s schedules along, and hold their role while they work anywhere', async () => {
    const { company, client, members } = await open({ stores: 2 });
    // This member works in both stores, so the schedules of one store can be removed while those
    // of the other must stay.
    const { StoreUserId, UserId, RoleId } = members[2];
    const rangesIn = async (storeId: string) =>
      (await company.records('UserScheduleRanges', storeId)).filter((range) => range['UserId'] === UserId);

    expect(await client.delete(`StoreUsers/${StoreUserId}`)).toBe(true);
    // A second delete finds nothing left to remove and still answers true, so a resent call does
    // not look like a failure.
    expect(await client.delete(`StoreUsers/${StoreUserId}`)).toBe(true);
    expect(await rangesIn(company.storeId)).toEqual([]);
    expect(await rangesIn(company.storeIds[1])).not.toEqual([]);
    // The role is still held in the second store, so it cannot be deleted although the first
    // store's row is gone.
    expect(await client.delete(`Roles/${String(RoleId)}`)).toBe(false);
  });
});

it('keeps the last administrator, whichever way they would go', async () => {
  const { company, client, members } = await open();
  const [owner, manager] = members;
  // The manager loses one of the two permissions an administrator needs, and the cashier the
  // other. That leaves the owner as the only administrator and shows that one of the two is not
  // enough.
  await company.patch('Roles', 'Manager', { BooleanPermissions: '[{"type":173,"value":false}]' });
  await company.patch('Roles', 'Cashier', { BooleanPermissions: '[{"type":172,"value":false}]' });
  // The copy keeps the owner role's id, so sending it changes the stored role instead of adding
  // another.
  const closedRole = {
    ...(await company.record('Roles', 'Owner')),
    BooleanPermissions: '[{"type":172,"value":false}]',
  };
  const deactivate = () => client.put('Jwt/1', { UserId: owner['UserId'], IsActive: false });
  // Compared after the refusals below, to prove that none of them left a change half made.
  const before = await client.get('Stores');

  expect(await deactivate()).toMatchObject([{ Code: 'LastAdministrator' }]);
  expect(await client.put('StoreUsers/1', { ...owner, IsActive: false })).toHaveProperty('Error');
  expect(await client.put('StoreUsers/1', { ...owner, RoleId: manager['RoleId'] })).toHaveProperty('Error');
  expect(await client.put('Roles/1', closedRole)).toHaveProperty('Error');
  expect(await client.post('Roles', closedRole)).toHaveProperty('Error');
  expect(await client.delete(`StoreUsers/${owner.StoreUserId}`)).toBe(false);
  expect(await client.get('Stores')).toEqual(before);

  // With the manager in the owner's role there is a second administrator, so the deactivation
  // refused above now goes through.
  await client.put('StoreUsers/1', { ...manager, RoleId: owner['RoleId'] });
  expect(await deactivate()).toMatchObject({ IsActive: false });
});

it('gives an API key out once, with scopes that never change and a revocation that is final', async () => {
  const { company, client } = await open();
  const { storeId, companyId } = company;
  const request = { platform: 'VD', storeId, companyId, scopes: ['contacts.read'], name: 'Books', expiresAt: null };

  // 'everything' is not one of the known scopes, so the request fails before a key is made.
  expect(await client.post('ApiKeysAdmin', { ...request, scopes: ['everything'] })).toHaveProperty('Error');
  const { ApiKey, ApiKeyId } = await client.post<Record<string, string>>('ApiKeysAdmin', request);
  // The text from the reply must not be found anywhere in the stored records, which hold only its
  // hash.
  expect(JSON.stringify(await company.records('ApiKeys'))).not.toContain(ApiKey);
  // An API key is no session token, so these routes answer it with 401.
  expect((await clientOf(company.host, ApiKey).send('GET', 'Stores')).status).toBe(401);

  // The name is changed but the scopes sent along are ignored, as the comparison with
  // 'contacts.read' below confirms.
  await client.post(`ApiKeysAdmin/${ApiKeyId}/update`, { name: 'Ledger', scopes: ['contacts.write'] });
  const revoked = await client.post(`ApiKeysAdmin/${ApiKeyId}/revoke`);
  expect(await client.post(`ApiKeysAdmin/${ApiKeyId}/update`, { name: 'Again' })).toHaveProperty('Error');
  // Equality with the revocation's reply shows that the refused update to 'Again' changed nothing.
  expect(await client.get(`ApiKeysAdmin?storeId=${storeId}`)).toEqual([revoked]);
  expect(revoked).toMatchObject({
    Name: 'Ledger',
    Scopes: ['contacts.read'],
    RevokedAtUtc: expect.any(String) as unknown,
  });
  expect(revoked).not.toHaveProperty('KeyHash');
});

it('neither tells nor changes anything for another company’s ids', async () => {
  const [
    {
      client,
      members: [own],
    },
    {
      company: theirs,
      client: theirClient,
      members: [member],
      logIn,
    },
  ] = [await open(), await open()];
  const { storeId, companyId, userName, password } = theirs;
  const [role, field] = [await theirs.record('Roles', 'Cashier'), await theirs.record('ExtraFields', 'Rail')];
  const userId = theirs.users.owner.userId;
  const newKey = { platform: 'VD', storeId, companyId, scopes: [], name: 'Key' };
  const keyId = String((await theirClient.post('ApiKeysAdmin', newKey))['ApiKeyId']);
  const urlId = String((await theirClient.get(`jwt/SendResetStoreEmail?storeId=${storeId}`))['urlId']);
  // The real code is read from the mail, so the reset and deletion calls below fail because of who
  // makes them and not because of a wrong code.
  const code = /\d{6}/.exec((await theirs.serviceMails(userName))[0].Copy)?.[0];
  // This call registers a device, so that there is one to list and to try to remove.
  await theirClient.get('jwt/GetNewRefreshToken?deviceId=till');
  const [device] = await theirClient.get<Row[]>('Companies/GetTrustedDevices');
  const state = () =>
    Promise.all(
      ['Stores', `ApiKeysAdmin?storeId=${storeId}`, 'Companies/GetTrustedDevices'].map((url) => theirClient.get(url)),
    );
  // Both snapshots are taken after the set-up above, which itself changes the other company.
  const [before, ownBefore] = [await state(), await client.get('Stores')];

  // A null id asks for a new store user, so these calls test adding somebody to a foreign store,
  // or a foreign user to one's own.
  const newMember = { ...own, StoreUserId: null, Pin: '909' };
  const calls: [method: string, url: string, body?: unknown][] = [
    ['PUT', 'Stores/1', { StoreId: storeId, Name: 'Mine' }],
    ['PUT', 'Companies/1', { CompanyId: companyId, Name: 'Mine' }],
    ['POST', 'Jwt', { UserId: userId, UserName: `x${userId}`, Password: 'needle-42' }],
    ['PUT', 'Jwt/1', { UserId: userId, DisplayName: 'Mine' }],
    ['GET', `JWT/GetUserName?userId=${userId}`],
    ['POST', 'JWT/ResetPassword', { userId, newPassword: 'needle-42' }],
    ['GET', `StoreUsers/IsSoleUser?storeId=${storeId}`],
    ['POST', 'StoreUsers', { ...newMember, StoreId: storeId }],
    ['POST', 'StoreUsers', { ...newMember, UserId: userId }],
    ['PUT', 'StoreUsers/1', { ...own, RoleId: role['RoleId'] }],
    ['PUT', 'StoreUsers/1', { ...member, Pin: '909' }],
    ['DELETE', `StoreUsers/${member.StoreUserId}`],
    ['PUT', 'Roles/1', { ...role, Name: 'Mine' }],
    ['DELETE', `Roles/${String(role['RoleId'])}`],
    ['PUT', 'ExtraFields/1', { ...field, Name: 'Mine' }],
    ['DELETE', `ExtraFields/${String(field['ExtraFieldId'])}`],
    ['GET', `ApiKeysAdmin?storeId=${storeId}`],
    ['POST', 'ApiKeysAdmin', newKey],
    ['POST', `ApiKeysAdmin/${keyId}/update`, { name: 'Mine' }],
    ['POST', `ApiKeysAdmin/${keyId}/revoke`],
    ['GET', `Companies/RemoveTrustedDevice?refreshTokenId=${String(device['RefreshTokenId'])}`],
    ['GET', `jwt/GetNewRefreshToken?deviceId=till&companyId=${companyId}`],
    ['GET', `jwt/SendResetStoreEmail?storeId=${storeId}`],
    ['GET', `jwt/SendDeleteAccountEmail?storeId=${storeId}`],
    ['GET', `jwt/ResetStore?urlId=${urlId}&code=${code}`],
    ['GET', `jwt/DeleteAccount?urlId=${urlId}&code=${code}`],
  ];
  for (const [method, url, body] of calls) {
    const reply = await client.send(method, url, body);
    // The accepted answers are null, false, an empty list, an error or a list of codes. Real data
    // in a reply would fail the match, and the label names the call that gave it.
    expect(await reply.text(), `${method} ${url}`).toMatch(/^(null|false|\[\]|\{"[Ee]rror":.*|\[\{"Code":.*)$/);
  }
  expect([await state(), await client.get('Stores')]).toEqual([before, ownBefore]);
  // The old password still works, so neither the reset nor the attempt to create the user again
  // touched the log-in.
  expect(await logIn(userName, password)).toHaveProperty('access_token');
});

it('carries an extra field’s values to its new name, and removes them with it', async () => {
  const { company, client } = await open();
  const values = (Key: string) => JSON.stringify([{ Key, Value: 'A1' }]);
  // The fields are taken by position: the first must be Starch and the second Rail.
  const [starch, rail] = await company.records<{ ExtraFieldId: string }>('ExtraFields');
  await company.patch('Contacts', 'Ben Carter', { ExtraData: values('Starch') });
  await company.patch('Registers', 'Front counter', {
    ExtraFields: JSON.stringify([starch, rail].map((f) => f.ExtraFieldId)),
  });
  const sale = await company.addOrder({ lines: [{ item: 'Shirt' }] });
  // The contact holds a Starch value and the sale a Rail value, so each kind of record shows
  // whether it is changed for the right field only.
  await client.put('Transactions/1', { ...sale, ExtraData: values('Rail') });
  const stored = async () => [
    (await company.record('Contacts', 'Ben Carter'))['ExtraData'],
    (await company.sales())[0]['ExtraData'],
  ];

  await client.put('ExtraFields/1', { ...starch, Name: 'Finish' });
  expect(await stored()).toEqual([values('Finish'), values('Rail')]);
  // Removing Rail empties the sale's list and also takes the field's id out of the register's,
  // while the contact keeps its value.
  await client.delete(`ExtraFields/${rail.ExtraFieldId}`);
  expect(await stored()).toEqual([values('Finish'), '[]']);
  expect(await company.record('Registers', 'Front counter')).toMatchObject({
    ExtraFields: `["${starch.ExtraFieldId}"]`,
  });
  // By now the value is stored under 'Finish', so the removal has to go by the field's present
  // name and not its first one.
  await client.delete(`ExtraFields/${starch.ExtraFieldId}`);
  expect(await stored()).toEqual(['[]', '[]']);
});
