import { expect, it } from 'vitest';
import { askOtherWindows } from './window-claims';

it('gives what several windows ask for at once to one of them, until it lets go', async () => {
  const answers = await Promise.all(Array.from({ length: 5 }, () => askOtherWindows('sale')));
  const [letGo, ...others] = answers.filter((answer) => answer !== undefined);
  expect(letGo).toBeDefined();
  expect(others).toEqual([]);

  expect(await askOtherWindows('sale')).toBeUndefined();
  letGo?.();
  expect(await askOtherWindows('sale')).toBeDefined();
});
