/*
 * Times the kiosk's order search, from pressing Search to the heading of the transaction found.
 * Each round enters the order number and phone afresh.
 */
import { KioskPage } from '../../e2e/pages/kiosk';
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const SEARCHES = 20;

/** The demo's order 1 owes money, so showing it changes nothing. */
export async function kiosk(counter: Counter): Promise<Readings> {
  const screen = new KioskPage(counter.page);
  await counter.unlock();
  await counter.shell.visit('tools/kiosk');
  await screen.start();
  const kioskSearch = await sample(SEARCHES, async () => {
    await screen.press('Collection');
    await screen.type('Enter order number', '1');
    await screen.type('Phone', '0491570006');
    const elapsed = await counter.time(() => screen.press('Search'), 'kiosk-transaction h1');
    // Left out of the measured time, but the next round needs it, since it begins by pressing
    // Collection.
    await screen.goHome();
    return elapsed;
  });
  await screen.leave();
  await counter.shell.menu.waitFor();
  return { kioskSearch };
}
