/*
 * Runs the HTTP service against a test back-end that is told to fail, hold or lose its replies. A
 * test prepares the fault first, then makes the call and compares what the caller gets with what
 * the back-end received and what the user was told. The pauses before resends are collected in a
 * list, so their number and length can be checked too. A fault without `times` lasts through all
 * resends of a call, while one with `times` is used up and lets later calls through.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { actAsBuild } from '@www/testing/act-as-build';
import { setUpDevice, skipResendPauses } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { ContactsApiProvider } from '../databases/contacts-api-provider';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { ToastProvider } from '../dialogs/toast-provider';
import { ErrorQueueProvider } from '../log/error-queue-provider';
import { newGuid } from '../utilities/guid';
import { HttpServiceProvider } from './http-service-provider';

const PATH = 'Stores/GetStoresList';
/**
 * Ten counts the resends only: with the first send, the back-end sees eleven calls.
 */
const GAVE_UP = 'Oops! Error while processing your request. We tried 10 times but no success.';

/**
 * Both tokens are on the device before a test makes its call, so that a 401 can lead to a refresh.
 */
async function setUp() {
  const { backend, alert } = await setUpDevice();
  const keys = TestBed.inject(LocalStorageProvider);
  await keys.refreshJWT(await backend.token());
  const refreshToken = await backend.call('GET', `jwt/GetNewRefreshToken?deviceId=${newGuid()}`);
  await firstValueFrom(keys.setItem(LocalKey.RefreshToken, refreshToken));
  const http = TestBed.inject(HttpServiceProvider);
  const sends = async (path = PATH) => (await backend.calls(path)).length;
  return {
    backend,
    alert,
    keys,
    http,
    sends,
    pauses: skipResendPauses(),
    get: () => firstValueFrom(http.get(PATH)),
  };
}

describe('resends', () => {
  it('sends a call that is answered 500 eleven times, half a second apart, and then says so', async () => {
    const { backend, alert, sends, pauses, get } = await setUp();
    await backend.fail({ path: PATH });

    expect(await get()).toBeNull();
    expect(await sends()).toBe(11);
    expect(pauses).toEqual(Array(10).fill(500));
    expect(alert.mock.calls).toEqual([[GAVE_UP]]);
  });

  it('tells whoever is on another page by then without a box over it', async () => {
    const { backend, alert, get } = await setUp();
    await backend.fail({ path: PATH });
    const toastError = vi.spyOn(TestBed.inject(ToastProvider), 'toastError');
    const page = location.href;
    // Puts the address back even when an expectation fails, since it outlives the test.
    onTestFinished(() => history.replaceState(null, '', page));

    const reply = get();
    // The address changes while the call is still under way, so its failure is reported on a page
    // that did not start it.
    history.replaceState(null, '', '#sale');
    await reply;
    expect(toastError).toHaveBeenCalledWith(GAVE_UP);
    expect(alert).not.toHaveBeenCalled();
  });

  it('counts 401 answers towards the ten resends', async () => {
    const { backend, alert, sends, get } = await setUp();
    await backend.fail({ path: PATH, status: 401, times: 2 });
    await backend.fail({ path: PATH });

    expect(await get()).toBeNull();
    // Two 401 answers and nine 500 answers make eleven. With a separate count for each status
    // there would be thirteen sends.
    expect(await sends()).toBe(11);
    expect(alert).toHaveBeenCalledOnce();
  });

  // A 440 means that the session is over, so one send is enough. A 401 may be cured by a new
  // token, so five resends follow the first send before the call is dropped.
  it.each([
    { status: 440, expected: 1 },
    { status: 401, expected: 6 },
  ])('silently gives up a call that keeps getting $status', async ({ status, expected }) => {
    const { backend, alert, sends, get } = await setUp();
    await backend.fail({ path: PATH, status });

    expect(await get()).toBeNull();
    expect(await sends()).toBe(expected);
    expect(alert).not.toHaveBeenCalled();
  });

  it('does not resend from the mobile host when there is no network', async () => {
    const { backend, alert, pauses, get } = await setUp();
    await backend.goDown();
    actAsBuild({ isMobileApp: true });

    expect(await get()).toBeNull();
    // Resends leave their pauses in this list, so an empty one shows that the call was not tried
    // again.
    expect(pauses).toEqual([]);
    expect(alert).not.toHaveBeenCalled();
  });

  it('applies a loyalty adjustment once when its reply is lost', async () => {
    const { backend, alert } = await setUp();
    const ContactId = newGuid();
    await backend.call('POST', 'Contacts', { ContactId });
    await backend.dropReply({ path: 'Contacts/AdjustLoyaltyPoints' });

    expect(
      (await firstValueFrom(TestBed.inject(ContactsApiProvider).adjustLoyaltyPoints(ContactId, 5, 'Goodwill'))).reply,
    ).toBeNull();
    // The back-end applied the write although its reply was lost. A resend would have added the 5
    // points again and made 10, so the caller gets null and has to live with not knowing.
    expect(await backend.record('Contacts', ContactId)).toMatchObject({ TotalPoints: 5 });
    expect(alert).not.toHaveBeenCalled();
  });
});

describe('tokens', () => {
  it('refreshes once for three calls that are answered 401 together, and all succeed', async () => {
    const { backend, keys, sends, pauses, get } = await setUp();
    await backend.expireTokens();

    const replies = await Promise.all([get(), get(), get()]);

    expect(replies).toMatchObject(Array(3).fill([{ StoreId: backend.storeId }]));
    // Each call is sent twice, first with the old token and then with the new one. The outcomes
    // are sorted because the order in which the calls arrive is not fixed.
    expect((await backend.calls(PATH)).map((call) => call.outcome).sort()).toEqual([200, 200, 200, 401, 401, 401]);
    expect(await sends('JWT/refresh')).toBe(1);
    // Three resends but only two pauses: one call goes out again without this wait.
    expect(pauses).toEqual([3000, 3000]);
    const log = TestBed.inject(ErrorQueueProvider).Logs.join();
    expect(log).not.toContain(await firstValueFrom(keys.getItem(LocalKey.Jwt)));
    expect(log).not.toContain(await firstValueFrom(keys.getItem(LocalKey.RefreshToken)));
  });

  it.each(['a refused one', ''])('ends the session when the refresh token is "%s"', async (refreshToken) => {
    const { backend, keys, get } = await setUp();
    await firstValueFrom(keys.setItem(LocalKey.RefreshToken, refreshToken));
    await backend.expireTokens();

    expect(await get()).toBeNull();
    // The session's three keys must go together.
    for (const key of [LocalKey.Jwt, LocalKey.RefreshToken, LocalKey.TokenExpiry]) {
      expect(await firstValueFrom(keys.getItem(key))).toBeUndefined();
    }
    await expect.poll(() => TestBed.inject(Router).url).toMatch(/^\/app/);
  });

  it('does not undo a log-out that happens during the refresh', async () => {
    const { backend, keys, get, sends } = await setUp();
    await backend.expireTokens();
    await backend.hold({ path: 'JWT/refresh' });
    const call = get();
    // The log-out must fall inside the refresh. Without this wait the key could be gone before the
    // refresh is sent, and the test would miss the case it is for.
    await expect.poll(() => sends('JWT/refresh')).toBe(1);
    await firstValueFrom(keys.deleteItem(LocalKey.Jwt));
    await backend.release();

    // The call is awaited before the key is read, so a token stored late by the refresh would be
    // seen here.
    expect([await call, await firstValueFrom(keys.getItem(LocalKey.Jwt))]).toEqual([null, undefined]);
  });

  it.each([503, 404])(
    'keeps the session when the refresh is answered %i, and refreshes at the next call',
    async (status) => {
      const { backend, http, get } = await setUp();
      await backend.expireTokens();
      await backend.fail({ path: 'JWT/refresh', status, times: 1 });

      // The call was turned away for its token and no new one could be had, so it was not carried
      // out. Even a 404 from the refresh is no verdict on the session.
      const unsent = { kind: 'notReached', wasTurnedAway: true };
      expect(await firstValueFrom(http.send({ method: 'GET', path: PATH }))).toMatchObject(unsent);
      expect(await get()).toMatchObject([{ StoreId: backend.storeId }]);
    },
  );

  // Each case misleads one of the two clocks: after the clock is put back, `Date.now` shows less
  // than no time passed, and after sleep `performance.now` shows none. A recent refresh must not
  // be taken for a fresh one on the word of either alone.
  it.each([
    ['the clock was put back by a day', { running: 60_000, clock: -86_400_000 }],
    ['the computer slept for a minute', { running: 0, clock: 60_000 }],
  ])('refreshes again after %s', async (_, passed) => {
    const { backend, sends, get } = await setUp();
    const [running, clock] = [performance.now(), Date.now()];
    await backend.expireTokens();
    await get();
    vi.spyOn(performance, 'now').mockReturnValue(running + passed.running);
    vi.spyOn(Date, 'now').mockReturnValue(clock + passed.clock);
    await backend.expireTokens();

    expect(await get()).toMatchObject([{ StoreId: backend.storeId }]);
    expect(await sends('JWT/refresh')).toBe(2);
  });

  it('sends nothing with an expired token', async () => {
    const { keys, sends, get } = await setUp();
    // The stored expiry decides before anything is sent: the back-end never sees the call, and the
    // session ends.
    await firstValueFrom(keys.setItem(LocalKey.TokenExpiry, '1'));

    expect(await get()).toBeNull();
    expect(await sends()).toBe(0);
    await expect.poll(() => TestBed.inject(Router).url).toMatch(/^\/app/);
  });
});

it('tells answered, refused, conflict and not reached apart', async () => {
  const { backend, http } = await setUp();
  const outcomeOf = async (status: number, body: unknown) => {
    await backend.fail({ path: 'Roles', status, body, times: 1 });
    // Without resends, each prepared answer meets exactly one send. A resend would come after the
    // answer was used up and hide the outcome under test.
    return firstValueFrom(http.send({ method: 'PUT', path: 'Roles/1', body: {}, retryOnFailure: false }));
  };

  expect(await outcomeOf(200, null)).toEqual({ kind: 'answered', reply: null });
  expect(await outcomeOf(200, { Error: 'No' })).toEqual({ kind: 'refused', reply: { Error: 'No' }, error: 'No' });
  expect(await outcomeOf(403, null)).toMatchObject({ kind: 'refused', reply: null });
  // Revision 0 means a conflict only in the reply to a PUT, and `Collection` then carries the
  // newer row.
  expect(await outcomeOf(200, { Revision: 0, Collection: { Id: 1 } })).toMatchObject({
    kind: 'conflict',
    current: { Id: 1 },
  });
  expect(await outcomeOf(503, null)).toEqual({ kind: 'notReached', reply: null });
  await backend.goDown();
  // The prepared 200 cannot arrive, so a missing connection ends like the 503 above.
  expect(await outcomeOf(200, true)).toEqual({ kind: 'notReached', reply: null });
});

it('addresses a PUT by the Id of its body, and leaves bookkeeping keys out at every depth', async () => {
  const { backend, http } = await setUp();
  await backend.fail({ path: 'Roles', status: 200 });

  await firstValueFrom(http.putObject('Roles', { Id: 7, Rows: [{ Name: 'a', parent: {}, context: 1 }] }, '?x=1'));
  await firstValueFrom(http.putObject('/Roles', { logProvider: {} }));

  // The Id moves the first call to `Roles/7` and stays in the body. Without an Id the path gets no
  // suffix, and its leading slash is dropped.
  expect((await backend.calls('Roles')).map(({ path, query, body }) => [path, query, body])).toEqual([
    ['Roles/7', 'x=1', { Id: 7, Rows: [{ Name: 'a' }] }],
    ['Roles', '', {}],
  ]);
});
