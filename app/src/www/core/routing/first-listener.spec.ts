import { expect, it } from 'vitest';
import { listenFirst, reserveFirstListener } from './first-listener';

const STEP_MS = 200;

it('keeps a step from all other listeners, also where the address lies behind a "#"', async () => {
  const heard: string[] = [];
  reserveFirstListener();
  for (const name of ['popstate', 'hashchange']) addEventListener(name, () => heard.push(name));
  const go = async (steps: number) => {
    history.go(steps);
    await new Promise((resolve) => setTimeout(resolve, STEP_MS));
  };
  history.pushState(null, '', '#/there');

  const letGo = listenFirst(() => true);
  await go(-1);
  expect(heard).toEqual([]);

  letGo();
  await go(1);
  expect(heard).toEqual(['popstate', 'hashchange']);
  await go(-1);
});
