/*
 * Checks when the application switches between online and offline, on a fake clock and with stubs
 * for the realtime service and the back-end. A test steers the watch through reports, through
 * isAlive and through the doubts and answers of ConnectionStatusProvider, then advances the clock
 * and reads IsOnline. The times add up from the watch's own periods: 3 s of grace, 6 to 12 s of
 * patience for an answer, and a tick every 30 s. The subjects and mocks are shared by the tests,
 * so the hooks reset the mocks and end the subscription around each one.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { type CallOutcome, NOT_REACHED } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Realtime } from '@www/integrations/realtime/realtime';
import { coreTestProviders } from '@www/testing/test-session';
import { defer, NEVER, type Observable, of, Subject, type Subscription, switchMap, timer } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ConnectionWatch } from './connection-watch';
import { LocalDataSync } from './local-data-sync';

/**
 * The watch looks at the kind alone, so a null reply still counts as a sign of life.
 */
const EMPTY_ANSWER = of({ kind: 'answered', reply: null } as const);

const reports = new Subject<boolean>();
const catchUp = vi.fn();
/**
 * Has to return a promise, because the watch hands the result to exhaustMap. That is why it is
 * cleared between tests and not reset, which catchUp can bear.
 */
const pushLeftovers = vi.fn(() => Promise.resolve());
/**
 * Read through defer at each call, so a test may replace it midway and the next question gets the
 * new answer.
 */
let isAlive: Observable<CallOutcome>;
let connection: ConnectionStatusProvider;
let watch: Subscription;

function setHidden(isHidden: boolean): void {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
  document.dispatchEvent(new Event('visibilitychange'));
}

/**
 * The default wait is exactly the grace period, after which the watch asks the back-end.
 */
async function loseConnection(wait = 3000): Promise<void> {
  reports.next(false);
  await vi.advanceTimersByTimeAsync(wait);
}

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      coreTestProviders(),
      { provide: Realtime, useValue: { connected: () => reports } },
      { provide: LocalDataSync, useValue: { catchUp: catchUp.mockReset(), pushLeftovers: pushLeftovers.mockClear() } },
      { provide: HttpServiceProvider, useValue: { send: () => defer(() => isAlive) } },
    ],
  });
  // Must come before the start, since the watch sets up its 30 s interval there.
  vi.useFakeTimers();
  isAlive = of(NOT_REACHED);
  connection = TestBed.inject(ConnectionStatusProvider);
  watch = TestBed.inject(ConnectionWatch).start('company');
});

afterEach(() => {
  watch.unsubscribe();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('goes offline after three seconds, and catches up once however many sources announce the return', async () => {
  await loseConnection(2999);
  expect(connection.IsOnline).toBe(true);
  // The second report falls into a check that is already running and is ignored, so this 1 ms
  // completes the first 3000.
  await loseConnection(1);
  expect(connection.IsOnline).toBe(false);

  window.dispatchEvent(new Event('online'));
  reports.next(true);
  expect(connection.IsOnline).toBe(true);
  expect(catchUp).toHaveBeenCalledOnce();
});

it('stays online when the back-end answers, if only emptily, or the connection returns in time', async () => {
  isAlive = EMPTY_ANSWER;
  await loseConnection();
  isAlive = of(NOT_REACHED);
  await loseConnection(1000);
  reports.next(true);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(connection.IsOnline).toBe(true);
});

it('goes offline when calls find no back-end, though the realtime service is connected', async () => {
  reports.next(true);
  connection.doubts.next();
  await vi.advanceTimersByTimeAsync(3000);
  expect(connection.IsOnline).toBe(false);
});

it('goes offline when the question is never answered, even in a hidden window whose call is silent', async () => {
  isAlive = NEVER;
  // 3 s of grace and 6 s without an answer make 9 s.
  await loseConnection(9000);
  expect(connection.IsOnline).toBe(false);

  reports.next(true);
  setHidden(true);
  connection.doubts.next();
  await vi.advanceTimersByTimeAsync(9000);
  expect(connection.IsOnline).toBe(false);
});

it('comes back on a line that answers after eleven seconds, and stays', async () => {
  isAlive = timer(11_000).pipe(switchMap(() => EMPTY_ANSWER));
  await loseConnection(9000);
  expect(connection.IsOnline).toBe(false);
  // The tick at 30 s asks with 30 s of patience and is answered at 41 s. That answer sets
  // lastAnswerMs to 11,000, so the next doubt waits 12 s, the upper limit, instead of 6.
  await vi.advanceTimersByTimeAsync(45_000);
  expect(connection.IsOnline).toBe(true);
  connection.doubts.next();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(connection.IsOnline).toBe(true);
});

// The first answer falls into the grace period, the second comes while the question is open.
it.each([1000, 4000])(
  'takes an answer to any call after %i ms for a sign of life, and tells the silent ones',
  async (ms) => {
    const verdicts: boolean[] = [];
    connection.verdicts.subscribe((isAlive) => verdicts.push(isAlive));
    isAlive = NEVER;
    connection.doubts.next();
    await vi.advanceTimersByTimeAsync(ms);
    connection.answers.next();
    await vi.advanceTimersByTimeAsync(20_000);
    expect([connection.IsOnline, verdicts]).toEqual([true, [true]]);
  },
);

it('gives a line that took sixteen seconds for its last answer the time to answer again', async () => {
  connection.lastAnswerMs = 16_000;
  isAlive = timer(16_000).pipe(switchMap(() => EMPTY_ANSWER));
  connection.doubts.next();
  // The question goes out at 3 s and is given 12 s, twice 16 being over the limit. The answer at
  // 14 s is just in time, where 6 s of patience would have ended at 9.
  await vi.advanceTimersByTimeAsync(14_000);
  connection.answers.next();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(connection.IsOnline).toBe(true);
});

it('goes offline although an answer was still on its way when the line broke', async () => {
  connection.doubts.next();
  await loseConnection(100);
  // Settles the doubt, but not the reported loss, which takes no answers as proof during its own 3
  // s.
  connection.answers.next();
  await vi.advanceTimersByTimeAsync(2900);
  expect(connection.IsOnline).toBe(false);
});

it('finds the back-end again when no report ever comes', async () => {
  await loseConnection(60_000);
  expect(connection.IsOnline).toBe(false);
  isAlive = EMPTY_ANSWER;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(catchUp).toHaveBeenCalledOnce();
});

it('ignores reports while hidden, and asks when shown again', async () => {
  setHidden(true);
  await loseConnection();
  expect(connection.IsOnline).toBe(true);
  setHidden(false);
  await vi.advanceTimersByTimeAsync(3000);
  expect(connection.IsOnline).toBe(false);

  setHidden(true);
  reports.next(true);
  expect(connection.IsOnline).toBe(false);
  isAlive = EMPTY_ANSWER;
  setHidden(false);
  expect(connection.IsOnline).toBe(true);
});

it.each([
  ['/app/settings/notes', '/app/transact/cart'],
  ['/app/transact/pay', '/app/transact/pay'],
  ['/app/pin', '/app/pin'],
])('going offline on %s ends on %s', async (from, to) => {
  const router = TestBed.inject(Router);
  await router.navigateByUrl(from);
  // Leaves room for the 100 ms between closing the dialogs and the navigation.
  await loseConnection(3200);
  expect(router.url).toBe(to);
});

it('pushes what is still queued every 30 s, while online', async () => {
  await vi.advanceTimersByTimeAsync(60_000);
  // Offline from the third second on, so the ticks at 90 and 120 s push nothing and the count
  // stays at 2.
  await loseConnection(60_000);
  expect(pushLeftovers).toHaveBeenCalledTimes(2);
});
