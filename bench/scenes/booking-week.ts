/*
 * Times the online booking page in a separate browser, against the back-end of the counter. It
 * goes through the customer's steps up to the choice of a day, then moves between two weeks and
 * times each move with the probe.
 */
import { chromium } from '@playwright/test';
import { CustomerApp } from '../../e2e/pages/customer-app';
import { chromiumLaunchOptions } from '../../scripts/chromium';
import { type Counter, pageScript } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const SAMPLES = 20;

/** A customer steps between two weeks of appointments. The days are gone while a week loads. */
export async function bookingWeek({ store, backend }: Counter): Promise<Readings> {
  const browser = await chromium.launch(chromiumLaunchOptions());
  try {
    const page = await browser.newPage();
    const app = new CustomerApp(page);
    await page.addInitScript(pageScript('probe'));
    await page.goto(`${backend.url}/customerapp/booking/${store.storeId}`);
    await app.addItems('Hem trousers');
    await app.press('Book now');
    await app.press('No preference');
    await page.getByRole('group', { name: 'Days' }).waitFor();
    return {
      bookingWeek: await sample(SAMPLES, async (index) => {
        // Started before the press, because the probe waits for the next click and compares with
        // the text shown now.
        await page.evaluate(() => window.probe.startLap('click', 'slot-picker .days'));
        // Even samples go forward and odd ones back, so only two weeks are ever visited.
        await app.press(index % 2 ? 'Previous week' : 'Next week');
        return page.evaluate(() => window.probe.lap());
      }),
    };
  } finally {
    await browser.close();
  }
}
