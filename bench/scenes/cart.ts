import { setTimeout as pause } from 'node:timers/promises';
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const LINES = 100;
const SAMPLES = 40;
/** As fast as a practised hand. */
const BETWEEN_TAPS_MS = 150;
/** The last article of each catalogue. */
const CODES = { demo: '9300000000057', large: 'ART20000' };

const NEW_LINE = `ul[aria-label=Lines] > li:nth-child(${LINES + 1})`;

export async function cart(counter: Counter): Promise<Readings> {
  const { page, till } = counter;
  await counter.unlock();
  const tile = await till.grid.tile('Shirt').elementHandle();
  for (let line = 0; line < LINES; line++) await tile.dispatchEvent('click');
  await counter.quiet();

  const timeLine = async (add: () => Promise<void>, event: string) => {
    const elapsed = await counter.time(add, NEW_LINE, event);
    await pause(BETWEEN_TAPS_MS);
    await page.locator(`${NEW_LINE} button[aria-label^=Delete]`).dispatchEvent('click');
    await page.locator(NEW_LINE).waitFor({ state: 'detached' });
    await pause(BETWEEN_TAPS_MS);
    return elapsed;
  };

  const tap = await sample(SAMPLES, () => timeLine(() => tile.click(), 'click'));
  await till.cart.search('');
  const scan = await sample(SAMPLES, async () => {
    await page.locator('finder input').fill(CODES[counter.store.size]);
    return timeLine(() => page.keyboard.press('Enter'), 'keydown');
  });

  await till.cart.saleMenu('Cancel');
  await page.getByText('The cart is empty').waitFor();
  return { tap, scan };
}
