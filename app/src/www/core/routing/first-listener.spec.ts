/*
 * Claims a step back with `listenFirst`, then lets go and steps forward and back, while ordinary
 * listeners record what reaches them.
 */
import { expect, it, vi } from 'vitest';
import { listenFirst, reserveFirstListener } from './first-listener';

it('keeps a step from all other listeners, also where the address lies behind a "#"', async () => {
  const heard: string[] = [];
  reserveFirstListener();
  for (const name of ['popstate', 'hashchange']) addEventListener(name, () => heard.push(name));
  history.pushState(null, '', '#/there');

  const taken = vi.fn(() => true);
  const letGo = listenFirst(taken);
  history.back();
  await expect.poll(() => taken).toHaveBeenCalledOnce();

  letGo();
  history.forward();
  await expect.poll(() => heard).toEqual(['popstate', 'hashchange']);
  history.back();
  // Two entries from the step forward and two from this one.
  await expect.poll(() => heard).toHaveLength(4);
});
