/*
 * Makes cash sales in a row and records the time of each, with the heap size after 30 and after
 * 300 sales. The ratio of the two shows how far memory grows.
 */
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const [EARLY, LATE] = [30, 300];
const MEGABYTE = 1e6;

/** Cash sales of one shirt, one after the other. The demo store only makes the first few, for comparison. */
export async function sales(counter: Counter): Promise<Readings> {
  await counter.unlock();
  const cash = await sample(EARLY, () => sell(counter));
  const early = await counter.heapSize();
  if (counter.store.size === 'demo') return { cash, heapEarly: [early / MEGABYTE] };

  // Adds 270 sales to the first 30, so cash holds 300 times.
  cash.push(...(await sample(LATE - EARLY, () => sell(counter))));
  const late = await counter.heapSize();
  return { cash, heapEarly: [early / MEGABYTE], heapLate: [late / MEGABYTE], heapRatio: [late / early] };
}

/**
 * Only the step from Cash to the Finish button is timed. Pressing Finish afterwards clears the way
 * for the next sale.
 */
async function sell(counter: Counter): Promise<number> {
  await counter.press('button.tile', 'Shirt');
  await counter.press('cart-footer button', 'Pay');
  const elapsed = await counter.time(() => counter.press('tender-pad button', 'Cash'), 'transact-review .finish');
  await counter.press('transact-review .finish', 'Finish');
  return elapsed;
}
