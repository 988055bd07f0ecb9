/*
 * Drives log-in, the look-up of user names and log-out against a test back-end that records its
 * calls. Logging in takes two tokens: one for the account, then one for the chosen store, fetched
 * with the credentials that the service has kept. The tests store each token themselves through
 * `refreshJWT`, because `login` only hands over the reply.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { setUpDevice, signInTestSession } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { expect, it } from 'vitest';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { ErrorQueueProvider } from '../log/error-queue-provider';
import { StateProvider } from '../state/state-provider';
import { StorageProvider } from '../storage/storage-provider';
import { AuthProvider, type LogInReply } from './auth-provider';

const auth = () => TestBed.inject(AuthProvider);
const keys = () => TestBed.inject(LocalStorageProvider);

it('logs in, fetches the token of the chosen store and loads it, logging no secret', async () => {
  const { backend } = await setUpDevice({ stores: 2 });
  const storeId = backend.storeIds[1];
  expect(await firstValueFrom(auth().checkLogInStatus())).toBe(false);

  const account = await firstValueFrom(auth().login(backend.userName, backend.password));
  await keys().refreshJWT(String(account?.access_token));
  expect(await firstValueFrom(auth().checkLogInStatus())).toBe(true);
  // The account's token names no store yet.
  expect(keys().Token?.StoreId).toBeUndefined();

  const http = TestBed.inject(HttpServiceProvider);
  const store = await firstValueFrom(
    http.postObject<LogInReply>(`jwt/GetToken?storeId=${storeId}`, auth().userLoggingIn),
  );
  await keys().refreshJWT(String(store?.access_token));
  await TestBed.inject(IndexedDbProvider).loadGlobalDataBase(backend.companyId);

  expect(await firstValueFrom(TestBed.inject(StorageProvider).getCompanyAndStore())).toMatchObject({
    Store: { StoreId: storeId },
    Company: { CompanyId: backend.companyId },
  });
  // The store was loaded with a single request, which carried a version number.
  expect(await backend.calls('Stores')).toMatchObject([{ query: expect.stringMatching(/^version=\d+$/) as string }]);
  const log = TestBed.inject(ErrorQueueProvider).Logs.join();
  for (const secret of [backend.password, backend.userName, store?.access_token]) expect(log).not.toContain(secret);
});

it('refuses an empty password without asking, and encodes a user name', async () => {
  const { backend } = await setUpDevice();
  expect(await firstValueFrom(auth().login(backend.userName, ''))).toEqual({ error: 'InvalidUser' });
  await firstValueFrom(auth().userNameExist('a+b@example.com'));
  // The only call recorded is the one for the user name, which proves that the empty password
  // never left the device. An unencoded "+" in a query would commonly be read as a space.
  expect(await backend.calls()).toMatchObject([{ path: 'jwt', query: 'userName=a%2Bb%40example.com' }]);
});

it.each([false, true])('logs out, forgetting the device: %s', async (forgetDevice) => {
  const { backend } = await signInTestSession();
  const state = TestBed.inject(StateProvider);
  const device = { CompanyId: backend.companyId };
  // Stored in both runs, so that there is something to keep or to lose.
  await firstValueFrom(keys().setItem(LocalKey.TrustedDevice, device));

  await auth().logOut('', forgetDevice);

  // Removed keys read as an empty string. The company is not among the credentials, so it outlives
  // either kind of log-out.
  const kept = [LocalKey.Jwt, LocalKey.StoreId, LocalKey.CompanyId, LocalKey.TrustedDevice];
  expect(await Promise.all(kept.map((key) => firstValueFrom(keys().getItem(key))))).toEqual([
    '',
    '',
    backend.companyId,
    forgetDevice ? '' : device,
  ]);
  expect(await firstValueFrom(auth().checkLogInStatus())).toBe(false);
  expect(TestBed.inject(Router).url).toBe('/app/start');
  expect(state.Store).toBeUndefined();
  // The store is cleared before `logOut` resolves, but the user only by a timer half a second
  // later.
  await expect.poll(() => state.currentStoreUser).toBeUndefined();
});

it('tells the user when the watchdog forces the log-out', async () => {
  const { alert } = await signInTestSession();
  // The provider subscribes to log-out requests in its constructor, so it has to exist before one
  // is sent.
  auth();
  TestBed.inject(StateProvider).logoutRequest.next(true);

  expect(alert).toHaveBeenCalledWith(expect.stringContaining('The wait time is more than usual.'));
  // The subscriber does not wait for `logOut`, so the address changes some time after the alert.
  await expect.poll(() => TestBed.inject(Router).url).toBe('/app/start');
});
