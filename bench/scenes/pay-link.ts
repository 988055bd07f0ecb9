/*
 * Times how long a payment link takes to show its card form. It picks one unpaid sale from the
 * store's data file, then opens its address in a new page for each sample, and closes the browser
 * even when a sample fails.
 */
import { chromium } from '@playwright/test';
import { DatabaseSync } from 'node:sqlite';
import { chromiumLaunchOptions } from '../../scripts/chromium';
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const OPENINGS = 20;

/** Each link is opened with nothing cached, as a customer would open it. */
export async function payLink({ store, backend }: Counter): Promise<Readings> {
  const address = `${backend.url}/transaction/pay/${unpaidOrderIn(store.dataFile)}`;
  const browser = await chromium.launch(chromiumLaunchOptions());
  try {
    return {
      payLink: await sample(OPENINGS, async () => {
        const page = await browser.newPage({ viewport: { width: 375, height: 740 } });
        await page.goto(address, { waitUntil: 'commit' });
        // The condition gives null until the input exists, so the wait goes on. After that it
        // gives performance.now(), which the page counts from its own navigation, so the time
        // spent starting the page is not included.
        const shownAt = await page.waitForFunction(
          () => document.querySelector('card-form input') && performance.now(),
        );
        return Number(await shownAt.jsonValue().finally(() => page.close()));
      }),
    };
  } finally {
    await browser.close();
  }
}

function unpaidOrderIn(dataFile: string): string {
  const data = new DatabaseSync(dataFile, { readOnly: true });
  const sql = `SELECT transaction_id AS id FROM transactions WHERE state = 'sale' AND total_due > 0 ORDER BY rowid DESC`;
  const { id } = data.prepare(sql).get() as { id: string };
  data.close();
  return id;
}
