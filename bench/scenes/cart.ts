/*
 * Times how long a new line takes to appear in a sale that already has a hundred, by tapping a
 * tile and by entering a code. `cart` fills the sale, and `addToLongSale` adds and removes one
 * line per sample, then cancels the sale so that the next can start empty.
 */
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

const lineAt = (place: number) => `ul[aria-label=Lines] > li:nth-child(${place})`;
/**
 * The 101st line, which exists only while a sample is being taken.
 */
const NEW_LINE = lineAt(LINES + 1);

/** A sale of one item a hundred times; and, where the catalogue has them, of a hundred different ones. */
export async function cart(counter: Counter): Promise<Readings> {
  const { page, till } = counter;
  await counter.unlock();
  const tile = await till.grid.tile('Shirt').elementHandle();
  // Dispatched straight to the element, without the checks and mouse movement of a real click, as
  // these taps are not timed.
  for (let line = 0; line < LINES; line++) await tile.dispatchEvent('click');
  const same = await addToLongSale(counter);
  if (counter.store.size === 'demo') return same;

  await till.cart.search('');
  for (let line = 1; line <= LINES; line++) {
    // Runs from ART199 to ART19900, so the hundred codes all differ and none is the ART20000 that
    // is scanned later.
    await page.locator('finder input').fill(`ART${line * 199}`);
    await page.keyboard.press('Enter');
    await page.locator(lineAt(line)).waitFor();
  }
  await page.getByRole('button', { name: 'Close search' }).click();
  const different = await addToLongSale(counter);
  return { ...same, tapDifferent: different.tap, scanDifferent: different.scan };
}

async function addToLongSale(counter: Counter) {
  const { page, till } = counter;
  const tile = await till.grid.tile('Shirt').elementHandle();
  await counter.quiet();

  const timeLine = async (add: () => Promise<void>, event: string) => {
    const elapsed = await counter.time(add, NEW_LINE, event);
    await pause(BETWEEN_TAPS_MS);
    // Takes the line off again and waits until it is gone, so that each sample starts from a
    // hundred lines and the probe sees a new one appear.
    await page.locator(`${NEW_LINE} button[aria-label^=Delete]`).dispatchEvent('click');
    await page.locator(NEW_LINE).waitFor({ state: 'detached' });
    await pause(BETWEEN_TAPS_MS);
    return elapsed;
  };

  const tap = await sample(SAMPLES, () => timeLine(() => tile.click(), 'click'));
  await till.cart.search('');
  const scan = await sample(SAMPLES, async () => {
    // The code is filled in before the lap starts, so only the time from the Enter key counts.
    await page.locator('finder input').fill(CODES[counter.store.size]);
    return timeLine(() => page.keyboard.press('Enter'), 'keydown');
  });

  await page.getByRole('button', { name: 'Close search' }).click();
  await counter.cancelSale();
  return { tap, scan };
}
