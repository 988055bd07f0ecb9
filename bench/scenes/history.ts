/*
 * Times the work on the transaction history as a fixed sequence on one open page. loadRows unlocks
 * the till, opens the history and moves the start date back 56 days, which yields the load time
 * and the longest freeze. The three sampled loops then page, sort and filter the rows it has left
 * in the list, so it has to finish first. Paging and sorting are timed against the rows, filtering
 * against the totals.
 */
import dayjs from 'dayjs';
import { setTimeout as pause } from 'node:timers/promises';
import { History } from '../../e2e/pages/history';
import { menuEntry } from '../../e2e/pages/menu-entry';
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

/** The large store takes 91 orders a day. The demo has fewer in all. */
const DAYS = 56;
/**
 * At 91 orders a day, 56 days come to 5096 rows, so this bound leaves a little room.
 */
const LEAST_ROWS = 5000;
const SAMPLES = 20;
const SORTS = ['Customer name', 'Total due', 'Due date'];
const FILTERS = ['Not paid', 'Voided'];
/** Menus and sheets have come to rest by then. */
const ANIMATION_MS = 250;

const ROWS = 'transactions-list [role=list]';
const TOTALS = 'transactions-summary';

export async function history(counter: Counter): Promise<Readings> {
  const { page } = counter;
  const { list } = new History(page);
  const loading = await loadRows(counter);

  const historyPage = await sample(SAMPLES, async (index) => {
    // Five pages forward, then five back: indexes 0 to 4 go on, 5 to 9 return, and the 20 samples
    // end on the page where they began.
    const name = index % 10 < 5 ? 'Next page' : 'Previous page';
    return counter.time(() => page.locator(`button[aria-label="${name}"]`).click({ force: true }), ROWS);
  });

  const historySort = await sample(SAMPLES, async (index) => {
    await list.button('Sort').click();
    await pause(ANIMATION_MS);
    return counter.time(() => menuEntry(page, SORTS[index % SORTS.length]).click(), ROWS);
  });

  // Taking a filter off again counts too: it is the larger list that is then sorted and added up.
  const historyFilter = await sample(SAMPLES, async (index) => {
    // Samples come in pairs: 0 applies Not paid and 1 removes it, 2 applies Voided and 3 removes
    // it. The number of samples must stay even, or a filter is left on.
    const name = FILTERS[Math.floor(index / 2) % FILTERS.length];
    if (index % 2) return counter.time(() => list.button(`Remove filter ${name}`).click(), TOTALS);
    const sheet = page.locator('transactionFilters');
    await list.button('Filters').click();
    await sheet.getByRole('button', { name, exact: true }).click();
    const elapsed = await counter.time(() => sheet.getByRole('button', { name: 'Apply' }).click(), TOTALS);
    await sheet.waitFor({ state: 'detached' });
    return elapsed;
  });

  return { ...loading, historyPage, historySort, historyFilter };
}

async function loadRows(counter: Counter): Promise<Readings> {
  const { page, store } = counter;
  await counter.unlock();
  await new History(page).open();
  await counter.quiet();

  const firstDay = page.getByLabel('Start date');
  await firstDay.fill(dayjs(store.generatedAt).subtract(DAYS, 'days').format('DD/MM/YYYY'));
  const since = Date.now();
  const elapsed = await counter.time(() => firstDay.blur(), TOTALS, 'change');
  await counter.quiet();

  // A text ending in "of 5096" gives 5096. Without a total the result is NaN, which the negated
  // comparison below rejects as well; count < LEAST_ROWS would let it through.
  const count = Number(/of (\d+)/.exec(await page.locator('mat-paginator').innerText())?.[1]);
  if (store.size === 'large' && !(count >= LEAST_ROWS)) throw new Error(`The history shows only ${count} rows.`);
  return { historyLoad: [elapsed], historyFreeze: [await counter.longestFreeze(since)] };
}
