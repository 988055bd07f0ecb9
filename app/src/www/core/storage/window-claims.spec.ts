/*
 * Checks that a contested name goes to a single asker and comes free once released, with and
 * without Web Locks.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { askOtherWindows, hold, release } from './window-claims';

it('gives what several windows ask for at once to one of them, until it lets go', async () => {
  // A channel also reaches its namesakes in the same window, so five calls compete like five
  // windows.
  const answers = await Promise.all(Array.from({ length: 5 }, () => askOtherWindows('left')));
  const [letGo, ...others] = answers.filter((answer) => answer !== undefined);
  expect(letGo).toBeDefined();
  expect(others).toEqual([]);

  expect(await askOtherWindows('left')).toBeUndefined();
  letGo?.();
  expect(await askOtherWindows('left')).toBeDefined();
});

it('refuses what this window works on, also without Web Locks', async () => {
  // With Web Locks, hold would take a lock, which askOtherWindows never looks at.
  const locks = vi.spyOn(navigator, 'locks', 'get').mockReturnValue(undefined as never);
  onTestFinished(() => locks.mockRestore());
  await hold('begun');
  expect(await askOtherWindows('begun')).toBeUndefined();
  release('begun');
  expect(await askOtherWindows('begun')).toBeDefined();
});
