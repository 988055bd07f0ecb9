import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const TURNS = 20;

/** The till catches up with the office at each PIN, and the next customer is waiting. */
export async function turns(counter: Counter): Promise<Readings> {
  const { page, shell, store } = counter;
  await counter.unlock();
  const nextTurn = await sample(TURNS, async () => {
    await shell.switchUser();
    await page.locator('pin-pad').waitFor();
    await counter.quiet();
    for (const key of store.users.owner.pin) await counter.press('pin-pad .keys button', key);
    return counter.time(() => counter.press('pin-pad .keys button', 'OK'), 'button.tile');
  });
  await counter.quiet();
  return { nextTurn };
}
