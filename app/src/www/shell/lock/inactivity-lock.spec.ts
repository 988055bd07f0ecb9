/*
 * Runs the inactivity lock against fake timers and checks when it warns, when it locks and what
 * starts it over. Each test begins with the lock subscribed and a user whose limit is 30 seconds,
 * then moves the clock with pass(). Results are read from the dialog in the document and from the
 * user in the shared state.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { LockHolds } from '@core/access/lock-holds';
import type { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';
import { setUpWidgets } from '@www/testing/render';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { InactivityLock } from './inactivity-lock';

let state: StateProvider;

const isWarning = () => !!document.querySelector('confirm-dialog');

async function pass(seconds: number): Promise<void> {
  // The lock learns of a changed user or hold through a signal effect, which has to run before the
  // clock moves.
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(seconds * 1000);
}

beforeEach(() => {
  state = setUpWidgets();
  vi.useFakeTimers();
  const watch = TestBed.inject(InactivityLock).watch().subscribe();
  state.currentStoreUser = { TimeOutSecs: 30 } as StoreUser;
  onTestFinished(() => {
    watch.unsubscribe();
    vi.useRealTimers();
  });
});

// The limit of 30 seconds starts after 1 second of settling, which gives 31. The warning then
// counts 100 ticks of 100 ms, which gives 41. The checks fall at 30.9, 40.9 and 41.4 seconds.
it('warns after 31 seconds and locks after 41, also when nobody ever touched the screen', async () => {
  await pass(30.9);
  expect(isWarning()).toBe(false);
  await pass(10);
  expect(isWarning()).toBe(true);
  expect(state.currentStoreUser).toBeDefined();
  await pass(0.5);
  expect(state.currentStoreUser).toBeUndefined();
  expect(TestBed.inject(Router).url).toBe('/app/pin');
  await pass(60);
  expect(isWarning()).toBe(false);
});

// The event comes 50 ms before the lock. Counting anew, the next warning is due 31 seconds later,
// so it is absent after 30 and present after 32.
it.each(['click', 'keyup'])('starts over on a %s at the last moment', async (type) => {
  await pass(40.95);
  document.body.dispatchEvent(new Event(type, { bubbles: true }));
  await pass(30);
  expect(isWarning()).toBe(false);
  expect(state.currentStoreUser).toBeDefined();
  await pass(2);
  expect(isWarning()).toBe(true);
});

it('stays open until the last hold is released, and then counts from the start', async () => {
  await pass(35);
  const holds = TestBed.inject(LockHolds);
  const [first, second] = [holds.hold(), holds.hold()];
  first();
  // Releasing the same hold twice must not use up the second one.
  first();
  await pass(300);
  expect(isWarning()).toBe(false);
  expect(state.currentStoreUser).toBeDefined();
  second();
  await pass(32);
  expect(isWarning()).toBe(true);
});

it('never times out a user whose limit is 0', async () => {
  state.currentStoreUser = { TimeOutSecs: 0 } as StoreUser;
  await pass(3600);
  expect(state.currentStoreUser).toBeDefined();
});
