/*
 * Checks over HTTP who gets a token, which store it names and how a trusted device renews it. Each
 * test opens its own company on the shared test back-end, so changes such as switching a user off
 * stay within that test. Replies are judged by decoding the token's claims or by using the token
 * for a further request. Most refusals here arrive as null or an error code in a normal reply, not
 * as a failed request.
 */
import { verifyPin } from '@core/access/pin-hash';
import { decodeJwt } from 'jose';
import { describe, expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { clientOf, useBackend } from '../testing/test-backend';

const backend = useBackend();

interface TokenReply {
  access_token: string;
}

describe('signing in', () => {
  it('names the store in the token only when there is no choice', async () => {
    const [one, two] = [await backend.open(), await backend.open({ stores: 2 })];
    // The name goes out in capitals, so signing in must not depend on its case.
    const logIn = async ({ userName, password }: typeof one.company) =>
      (
        await clientOf(backend.url).post<TokenReply>('jwt/login', {
          UserName: userName.toUpperCase(),
          Password: password,
        })
      ).access_token;

    expect(decodeJwt(await logIn(one.company))).toMatchObject({
      StoreId: one.company.storeId,
      CompanyId: one.company.companyId,
      ExpiryMins: 720,
    });

    // With two stores the first token names none. It is refused for store data but may list the
    // stores to choose from.
    const choosing = clientOf(backend.url, await logIn(two.company));
    expect((await choosing.send('GET', 'Stores')).status).toBe(401);
    expect(await choosing.get('Stores/GetStoresList')).toMatchObject([{ Name: 'Quay Street' }, { Name: 'Northside' }]);

    // Choosing a store takes the password again, even though the request already carries a token.
    const getToken = (Password: string, storeId?: string) =>
      choosing.post<TokenReply>(`jwt/GetToken?storeId=${storeId}`, { UserName: two.company.userName, Password });
    expect(await getToken('wrong', two.company.storeId)).toBeNull();
    // The password is right here, but the store belongs to the other company.
    expect(await getToken(two.company.password, one.company.storeId)).toBeNull();
    // Index 1 is the second store, Northside, so a reply that simply fell back to the first store
    // would fail below.
    const chosen = await getToken(two.company.password, two.company.storeIds[1]);
    expect(await clientOf(backend.url, chosen.access_token).get('Stores?version=1857')).toMatchObject({
      Store: { Name: 'Northside' },
    });
  });

  it('refuses with status 200 and an error code', async () => {
    const { company, client } = await backend.open();
    await company.patch('Users', 'Chloe Nguyen', { IsActive: false });
    const logIn = (UserName: string, Password: string) => client.post('jwt/login', { UserName, Password });

    expect(await logIn(company.userName, 'wrong')).toEqual({ error: 'InvalidUser' });
    // An unknown name gets the same answer as a wrong password, so the reply does not tell which
    // names exist.
    expect(await logIn('nobody@example.com', company.password)).toEqual({ error: 'InvalidUser' });
    // The password is correct in this case; only the switched-off user stands in the way.
    expect(await logIn(company.users.cashier.userName, company.password)).toEqual({ error: 'InactiveUser' });
  });

  it('switches only to a store in which the user is active', async () => {
    const { company, client } = await backend.open({ stores: 2 });
    const northside = company.storeIds[1];
    // Only the store user in Northside is switched off. The user stays active, so the refusal
    // below must come from the store and not from the user.
    await company.patch('StoreUsers', 'Chloe Nguyen', { IsActive: false }, northside);
    const switchAs = (userId: string) =>
      client.get<TokenReply>(`jwt/SwitchStore?userId=${userId}&newStoreId=${northside}`);

    expect(await switchAs(company.users.cashier.userId)).toBeNull();
    expect(decodeJwt((await switchAs(company.users.manager.userId)).access_token)).toMatchObject({
      StoreId: northside,
    });
  });

  it('gives a reseller token only to a token that came from that reseller', async () => {
    const { company, client } = await backend.open();
    const url = 'jwt/GetResellerUserToken?resellerUserId=r1';
    // An ordinary token of the company is not enough. The next one carries the `ResellerUserId`
    // claim that matches the address.
    expect(await client.get(url)).toBeNull();
    const reply = await clientOf(backend.url, await company.token({ ResellerUserId: 'r1' })).get<TokenReply>(url);
    expect(decodeJwt(reply.access_token)).toMatchObject({ Role: 'Reseller', UserId: 'r1' });
  });

  it('sends PINs only as hashes', async () => {
    const { client } = await backend.open();
    const { Store } = await client.get<{ Store: { StoreUsers: { Pin: string }[] } }>('Stores');
    // Only the second of the three store users has the PIN 2222, so a hash that matched everything
    // would fail as well.
    expect(await Promise.all(Store.StoreUsers.map(({ Pin }) => verifyPin('2222', Pin)))).toEqual([false, true, false]);
    // A plain PIN is not accepted in the place of a hash.
    expect(await verifyPin('2222', '2222')).toBe(false);
  });
});

describe('a trusted device', () => {
  it('renews an expired token until it is removed', async () => {
    const { company, client } = await backend.open();
    // Asking this address registers the device and answers with a refresh token. It is used again
    // below for the same device.
    const register = `JWT/GetNewRefreshToken?deviceId=d1&companyId=${company.companyId}&deviceName=Front`;
    const [token, refreshToken] = [await company.token(), await client.get<string>(register)];
    // Sends the valid pair unless the test replaces one half, so each refusal below has a single
    // cause.
    const refresh = (body: Row = {}) => client.post<{ token: string }>('JWT/refresh', { token, refreshToken, ...body });

    await company.expireTokens();
    // The expired token is refused for data, while the alive check still answers, so a client can
    // tell an expired token from a lost connection.
    expect((await client.send('GET', 'Stores')).status).toBe(401);
    expect(await client.get('Stores/IsAlive')).toBe(true);
    expect(await refresh({ refreshToken: 'guess' })).toBeNull();
    // The end of a JWT is its signature. An expired token can be renewed, but not one whose
    // signature no longer fits.
    expect(await refresh({ token: `${token.slice(0, -4)}AAAA` })).toBeNull();

    const renewed = clientOf(backend.url, (await refresh()).token);
    const [device] = await renewed.get<{ RefreshTokenId: string }[]>('Companies/GetTrustedDevices');
    // The device list must not give out the stored hash under any field name.
    expect(Object.keys(device ?? {}).filter((field) => /hash/i.test(field))).toEqual([]);
    const newest = await renewed.get<string>(register);
    // Registering again issues a newer refresh token, but the older one must go on working: a
    // device that lost the reply has only the older one.
    expect([await refresh(), await refresh({ refreshToken: newest })], 'also when the newest never arrived').toEqual([
      expect.anything(),
      expect.anything(),
    ]);
    await renewed.get(`Companies/RemoveTrustedDevice?refreshTokenId=${device?.RefreshTokenId}`);
    // Removal ends both ways back: the refresh token stops working, and a token that is still
    // valid cannot register the same device again.
    expect([await refresh(), await renewed.get(register)]).toEqual([null, null]);
  });
});
