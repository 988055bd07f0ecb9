import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

/** The finder waits this long after the last key. */
export const SEARCH_PAUSE_MS = 500;

/** Common and rare beginnings of names, numbers and addresses; both stores know each of them. */
const TERMS = ['a', 'ali', 'Alice Mor', 'morgan', 'ben', 'Patel', '04', '0491570', 'daniel.ok', 'sea'];
const ROUNDS = 3;
const RESULTS = '.finder-suggestions mat-optgroup:not(.items)';

export async function search(counter: Counter): Promise<Readings> {
  const { page, till } = counter;
  await counter.unlock();
  await till.cart.search('');
  const box = page.locator('finder input');

  const search = await sample(TERMS.length * ROUNDS, async (index) => {
    const elapsed = await counter.time(() => box.fill(TERMS[index % TERMS.length]), RESULTS, 'input');
    await box.fill('');
    await page.locator(RESULTS).waitFor({ state: 'detached' });
    return elapsed - SEARCH_PAUSE_MS;
  });
  await page.getByRole('button', { name: 'Close search' }).click();
  return { search };
}
