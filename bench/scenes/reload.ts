import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const RELOADS = 5;

/** The pad counts as usable once it has shown a digit that was pressed. */
export async function reload(counter: Counter): Promise<Readings> {
  const { page, context } = counter;
  const reloadFreeze: number[] = [];

  const timeReload = async () => {
    await page.reload({ waitUntil: 'commit' });
    const usable = await page.evaluate(() => window.probe.firstKeyPress('pin-pad .keys button', 'pin-pad output'));
    await page.getByRole('button', { name: 'DEL' }).click();
    await counter.unlock();
    reloadFreeze.push(await counter.longestFreeze(0));
    return usable;
  };

  await context.setOffline(true);
  const reloadOffline = await sample(RELOADS, timeReload);
  await context.setOffline(false);
  const reloadOnline = await sample(RELOADS, timeReload);
  return { reloadOnline, reloadOffline, reloadFreeze };
}
