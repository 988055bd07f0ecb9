/*
 * Drives a real browser through a sale in the seeded demo and saves three screenshots under
 * `docs/images`. The steps build on each other: the order paid for in the till is the one opened
 * afterwards in the history, so they cannot be reordered freely.
 */
import { chromium } from '@playwright/test';
import { pressDeliberately } from '../e2e/deliberate-presses';
import { PinPad } from '../e2e/pages/pin-pad';
import { Shell } from '../e2e/pages/shell';
import { StartPage } from '../e2e/pages/start-page';
import { Till } from '../e2e/pages/till';
import { TransactionDialog } from '../e2e/pages/transaction-dialog';
import { spawnBackend } from './backend-process';
import { chromiumLaunchOptions, ensureChromium } from './chromium';
import { ensureLocalBuild, LOCAL_BUILD } from './local-build';

// Makes the README's pictures anew, on a fresh demo.

if (!(await ensureLocalBuild())) process.exit(1);
ensureChromium();
/**
 * These settings override the test defaults of `spawnBackend`, which would leave the demo out and
 * switch the test controls on.
 */
const backend = await spawnBackend({ STATIC_DIR: LOCAL_BUILD, SEED_DEMO: '1', TEST_CONTROLS: '0' });
const browser = await chromium.launch(chromiumLaunchOptions());
const page = await browser.newPage({ baseURL: backend.url, viewport: { width: 1280, height: 800 }, locale: 'en-AU' });
pressDeliberately(page.context());

async function take(name: string): Promise<void> {
  // A screenshot does not wait for images that are still loading, so they would be missing from
  // the picture.
  await page.waitForFunction(() => [...document.images].every((image) => image.complete));
  await page.screenshot({ path: `docs/images/${name}.png`, animations: 'disabled' });
}

// The browser and the back-end are closed even when a step fails; a back-end left running would
// outlive the error.
try {
  await photograph();
} finally {
  await browser.close();
  await backend.stop();
}

async function photograph(): Promise<void> {
  await page.goto('/app/start');
  const start = new StartPage(page);
  await start.logIn({ userName: 'owner@harbourcleaners.example', password: 'demo1234' });
  await start.selectStore('Quay Street');
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await new PinPad(page).enter('1111');
  const shell = new Shell(page);
  await shell.waitUntilOpen();

  const till = new Till(page);
  await till.cart.chooseCustomer('Alice Morgan');
  await till.grid.showLayout('Dry cleaning');
  // "Trousers" has to stay among these, because the last picture processes that line of the order.
  for (const item of ['Shirt', 'Trousers', 'Jacket', 'Skirt']) await till.grid.pick(item);
  await take('cart');
  await till.cart.pay();
  await till.pay.amount.waitFor();
  await take('pay');
  await till.pay.onAccount();
  await till.summary.finish();

  // The newest order stands first.
  await shell.goTo('transactionhistory/bydate');
  const newest = page.locator('transaction-row').filter({ hasText: 'Alice Morgan' }).first();
  await newest.getByRole('button', { name: /^Open / }).click();
  const order = new TransactionDialog(page);
  await order.process('Trousers');
  await shell.answer('50% - Cleaned');
  // The progress bar shows that the answer has reached the order's line, so the picture cannot
  // come too early.
  await order.line('Trousers').getByRole('progressbar').waitFor();
  await page.getByText('Invoice No:').scrollIntoViewIfNeeded();
  await take('processing');
}
