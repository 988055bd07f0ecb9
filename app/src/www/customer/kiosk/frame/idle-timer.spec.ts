/*
 * Checks the idle timer and the exit gesture against exact times. The timer runs on fake time, and
 * each step yields a pair: the count-down's progress and how often the time was up.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ExitGesture } from './exit-gesture';
import { IdleTimer } from './idle-timer';

describe('IdleTimer', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  function start(seconds: number | null, mayCountDown = true) {
    const timer = new IdleTimer(() => mayCountDown);
    const timeUp = vi.fn();
    timer.timeUp.subscribe(timeUp);
    timer.restart(seconds);
    const after = (ms: number) => {
      vi.advanceTimersByTime(ms);
      return [timer.timeoutValue(), timeUp.mock.calls.length];
    };
    return { timer, after };
  }

  // Null, 0 and -5 all fall back to the default of 50 seconds. The count-down steps every 100 ms,
  // so 5 seconds into it the progress is 50.
  it.each([50, null, 0, -5])('with %s counts down from the 40th second, and ends at the 50th', (seconds) => {
    const { after } = start(seconds);
    expect([after(40_000), after(5000), after(4999), after(1)]).toEqual([
      [0, 0],
      [50, 0],
      [99, 0],
      [0, 1],
    ]);
  });

  it('starts again with each tap, and leaves nothing running once stopped', () => {
    const { timer, after } = start(20);
    after(15_000);
    timer.restart(20);
    expect(after(10_000)).toEqual([0, 0]);
    timer.stop();
    expect(vi.getTimerCount()).toBe(0);
  });

  it('waits with a customer who waits', () => {
    const { timer, after } = start(20);
    // The 60 seconds of waiting are added to the 20, so the end moves to 80 and the count-down
    // starts at 70.
    timer.busyUntil = performance.now() + 60_000;
    timer.restart(20);
    expect([after(75_000), after(5000)]).toEqual([
      [50, 0],
      [0, 1],
    ]);
  });

  it('times out without a count-down while that is held off', () => {
    const { after } = start(20, false);
    expect([after(15_000), after(5000)].flat()).toEqual([0, 0, 0, 1]);
  });
});

// The tenth tap comes nine gaps after the first: 2700 ms keeps all ten within the 3000, while 3150
// ms drops the first.
it.each([
  [300, 10],
  [350, 9],
])('of ten taps %i ms apart the exit gesture counts %i', (gap, counted) => {
  const gesture = new ExitGesture();
  expect(Array.from({ length: 10 }, (_, tap) => gesture.count(tap * gap)).at(-1)).toBe(counted);
});
