/*
 * Pits calls of several kinds against a test back-end that cuts, swallows, halves or replaces its
 * replies, and checks how the calls end. Some tests send through HttpServiceProvider and look at
 * the outcome, others hand onSilentLine a made-up stream of events. Where somebody has to ask
 * after the line, the test plays that part itself: it subscribes to `doubts` and then sets
 * IsOnline or emits on `verdicts`. Device, token and a hastened setInterval are set up anew before
 * each test.
 */
import { HttpEventType, HttpResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import type { TestCompany } from '@backend/testing/controls-client';
import { setUpDevice } from '@www/testing/test-session';
import { concat, firstValueFrom, interval, map, NEVER, of, take } from 'rxjs';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { ToastProvider } from '../dialogs/toast-provider';
import { newGuid } from '../utilities/guid';
import { type BackendCall, LOG_IN_PATIENCE_MS, updateMultiCall } from './backend-call';
import { CHECK_CONNECTION } from './call-outcome';
import { ConnectionStatusProvider } from './connection-status-provider';
import { HttpServiceProvider } from './http-service-provider';
import { LineLostError, onSilentLine } from './silent-line';

const READ = { method: 'GET', path: 'Contacts/GetAll?revision=0' } as const;
const WRITE = { method: 'POST', path: 'Contacts', body: { ContactId: newGuid() } } as const;

const CALLS: Record<string, BackendCall> = {
  'a read': READ,
  'a long list': { ...READ, isLong: true },
  'a write': WRITE,
  'a write that is sent once': { ...WRITE, retryOnFailure: false },
  'a push of the queue': updateMultiCall('Contacts', 0, []),
  'a payment': { ...WRITE, retryOnFailure: false, waitsForAnswer: true },
};

const CONTACTS = { path: 'Contacts' };
const LINES = {
  refused: (backend: TestCompany) => backend.cut(CONTACTS),
  silent: (backend: TestCompany) => backend.swallow(CONTACTS),
  'cut in the middle of a reply': (backend: TestCompany) => backend.halveReply(CONTACTS),
  'answered with a foreign page': (backend: TestCompany) => backend.answerWithForeignPage(CONTACTS),
};

/** RxJS timers run on `setInterval`. */
const HASTE = 40;

let backend: TestCompany;
let connection: ConnectionStatusProvider;
const send = (call: BackendCall) => firstValueFrom(TestBed.inject(HttpServiceProvider).send(call));
const sends = async () => (await backend.calls(CONTACTS.path)).length;

beforeEach(async () => {
  ({ backend } = await setUpDevice());
  await TestBed.inject(LocalStorageProvider).refreshJWT(await backend.token());
  connection = TestBed.inject(ConnectionStatusProvider);
  // Bound before the spy is in place, or the mock would call itself without end. The 4 s between
  // two doubts become 100 ms, and the 30 s of a write 750 ms. setTimeout keeps its real pace.
  const setRealInterval = window.setInterval.bind(window);
  const spy = vi.spyOn(window, 'setInterval').mockImplementation((run, ms = 0) => setRealInterval(run, ms / HASTE));
  onTestFinished(() => spy.mockRestore());
});

describe.each(Object.entries(LINES))('on a line that is %s', (line, cut) => {
  it.each(Object.entries(CALLS))('%s raises doubts, and ends once the line is found dead', async (_, call) => {
    await cut(backend);
    // Plays the watcher who finds the line dead. Offline, a call without patienceMs has a limit of
    // 0, so it ends at the tick after the first doubt at the latest: 8 s, or 200 ms here.
    connection.doubts.subscribe(() => (connection.IsOnline = false));
    const settled = vi.fn();
    const outcome = send(call).then(settled);

    // onSilentLine returns the request of a payment before it sets up any doubts, so a swallowed
    // payment stays open even when the connection goes offline. The 500 ms would have held five
    // hastened ticks.
    if (line === 'silent' && call.waitsForAnswer) {
      await vi.waitFor(async () => expect(await sends()).toBe(1));
      connection.IsOnline = false;
      await new Promise((resolve) => setTimeout(resolve, 500));
      expect(settled).not.toHaveBeenCalled();
      return;
    }
    await outcome;
    expect(settled).toHaveBeenCalledWith({ kind: 'notReached', reply: null });
    expect(connection.IsOnline).toBe(false);
  });
});

it('repeats what was lost while the line was dead for a moment, if the back-end knows a repeat', async () => {
  // The read's first repeat too.
  await backend.swallow({ ...CONTACTS, times: 5 });
  // Each doubt is answered at once with "alive", so the tick that raises it can also release a
  // repeat.
  const { doubts, verdicts } = connection;
  doubts.subscribe(() => verdicts.next(true));
  const once = vi.fn();
  const manyRows = Array.from({ length: 50 }, () => WRITE.body);
  for (const call of [READ, updateMultiCall('Contacts', 0, manyRows)]) void send(call).then(once);
  // These two must be swallowed first. The three losses that remain then fall on the first sending
  // of the repeatable read and write, and on the read's repeat after 8 s.
  await vi.waitFor(async () => expect(await sends()).toBe(2));

  expect(await Promise.all([READ, WRITE].map((call) => send({ ...call, isRepeatable: true })))).toMatchObject([
    { kind: 'answered' },
    { kind: 'answered' },
  ]);
  // Two calls without a repeat, two repeatable ones, the read's repeats at 8 s and 16 s, and the
  // write's at 32 s, the first tick past its 30 s: 2 + 2 + 2 + 1 = 7.
  expect(await sends()).toBe(7);
  expect(once).not.toHaveBeenCalled();
});

it('takes each piece of a long reply for a sign of life, since a slow line has room for nothing else', async () => {
  const signs = vi.fn();
  connection.answers.subscribe(signs);
  const pieces = interval(3000).pipe(
    take(5),
    map(() => ({ type: HttpEventType.DownloadProgress, loaded: 1 }) as const),
  );
  const reply = onSilentLine(connection, READ, concat(pieces, of(new HttpResponse({ body: 'all' }))));
  expect(await firstValueFrom(reply)).toBe('all');
  // The closing HttpResponse is no progress event, so it adds no sixth sign.
  expect(signs).toHaveBeenCalledTimes(5);
});

it('gives a long list up in the end, or whatever waits for it would wait for ever', () => {
  // Takes the place of the hastened setInterval, so the times below are at full length. The tick
  // at 288 s still passes, and the one at 300 s reaches the limit of a long list and throws.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const hasFailed = vi.fn();
  onSilentLine(connection, { ...READ, isLong: true }, NEVER).subscribe({ error: hasFailed });
  vi.advanceTimersByTime(290_000);
  expect(hasFailed).not.toHaveBeenCalled();
  vi.advanceTimersByTime(10_000);
  expect(hasFailed).toHaveBeenCalledWith(LineLostError);
});

it.each([
  ['is made offline', {}, false],
  ['has a limit of its own', { patienceMs: LOG_IN_PATIENCE_MS }, true],
  ['opens a page for strangers', { withAuth: false }, true],
  ['shows a customer their page', { path: 'CustomerApp/GetCustomerApp' }, true],
  ['places a customer’s booking', { ...WRITE, path: 'CustomerApp/InsertTransaction' }, true],
  ['prepares a customer’s payment', { ...WRITE, path: 'StripePayment/GetIntent' }, true],
])('ends a call that %s, though nobody asks after the line', async (_, flags, isOnline) => {
  await backend.swallow();
  connection.IsOnline = isOnline;
  const doubt = vi.spyOn(connection.doubts, 'next');
  // The writes come closest to the bound: their ticks from 4 s to 28 s raise 7 doubts, and the one
  // at 32 s throws before it raises another. Under the general limit of 120 s there would be 29.
  expect(await send({ ...READ, ...flags })).toEqual({ kind: 'notReached', reply: null });
  // Once every 4 s, and not for two minutes.
  expect(doubt.mock.calls.length).toBeLessThan(8);
});

it('lets a customer on a slow line wait for a reply that is still coming', async () => {
  const text = new TextEncoder();
  // Divided by hand, because setTimeout is not hastened. The four pieces take 48 s in all, more
  // than the 30 s allowed to a customer's write, but each piece sets the count of silence back to
  // 0, and no gap comes near the limit.
  const later = () => new Promise((resolve) => setTimeout(resolve, 12_000 / HASTE));
  const reply = new ReadableStream({
    async start(line) {
      for (const piece of ['["', 'a', 'b', '"]']) await later().then(() => line.enqueue(text.encode(piece)));
      line.close();
    },
  });
  const spy = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(reply));
  onTestFinished(() => spy.mockRestore());
  const call = { ...WRITE, path: 'CustomerApp/GetItemsByLayoutIds' };
  expect(await send(call)).toEqual({ kind: 'answered', reply: ['ab'] });
});

it('tells that a call has found no line, unless its caller does or has another way to go on', async () => {
  await backend.swallow(CONTACTS);
  // Offline the limit is 0, so a silent call ends at its first tick.
  connection.IsOnline = false;
  const toast = vi.spyOn(TestBed.inject(ToastProvider), 'toastError');
  const hasWord = [{ reportFailure: false }, { retryOnFailure: false }, { untilOffline: true }];
  await Promise.all(hasWord.map((flags) => send({ ...READ, ...flags })));
  expect(toast).not.toHaveBeenCalled();
  await send(READ);
  expect(toast.mock.calls).toEqual([[CHECK_CONNECTION]]);
});

it('is online again with the network, where nobody asks after the back-end', () => {
  const hearOfNetwork = () => window.dispatchEvent(new Event('online'));
  connection.IsOnline = false;
  // Whoever subscribes to `doubts` counts as asking after the back-end. While somebody does, the
  // return of the network alone does not make the connection online.
  const watch = connection.doubts.subscribe();
  hearOfNetwork();
  expect(connection.IsOnline).toBe(false);
  watch.unsubscribe();
  hearOfNetwork();
  expect(connection.IsOnline).toBe(true);
});
