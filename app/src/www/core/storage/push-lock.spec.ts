/*
 * Starts two failing pieces of work for one table together and checks that they run in turn, with
 * and without Web Locks.
 */
import type { Table } from 'dexie';
import { expect, it, onTestFinished, vi } from 'vitest';
import { withPushLock } from './push-lock';

const SALES = { db: { name: 'push-lock' }, name: 'Transactions' } as Table;

it.each([true, false])('runs one push at a time, also after one that failed; Web Locks: %s', async (hasLocks) => {
  const locks = vi.spyOn(navigator, 'locks', 'get');
  onTestFinished(() => locks.mockRestore());
  if (!hasLocks) locks.mockReturnValue(undefined as never);
  const steps: string[] = [];
  const push = (name: string) =>
    withPushLock(SALES, async () => {
      steps.push(`${name} starts`);
      // Leaves the second push time to start too early, which would put `second starts` before
      // `first ends`.
      await new Promise((resolve) => setTimeout(resolve));
      steps.push(`${name} ends`);
      throw new Error('Not reached');
    });

  // Both pushes reject, which `Promise.all` would pass on.
  await Promise.allSettled([push('first'), push('second')]);
  expect(steps).toEqual(['first starts', 'first ends', 'second starts', 'second ends']);
});
