import type { Page, Request } from '@playwright/test';
import { StartPage } from '../../e2e/pages/start-page';
import { waitUntilApplicationIsKept } from '../../e2e/service-worker';
import { type Counter, pageScript } from '../counter';
import type { Readings } from '../rows';

const LOAD_LIMIT_MS = 400_000;

/** A new device logs in and takes in the customers. Every other scene starts from there. */
export async function firstStart(counter: Counter): Promise<Readings> {
  const { page, shell } = counter;
  const [script, { askedAt, answeredAt, writtenAt }] = await Promise.all([logIn(counter), customerLoad(page)]);
  const freeze = await counter.longestFreeze(answeredAt);
  await page.getByRole('dialog', { name: 'Loading customers', includeHidden: true }).waitFor({ state: 'detached' });
  await shell.answer('Yes');
  await page.getByRole('textbox', { name: 'Trusted device name' }).press('Enter');
  await waitUntilApplicationIsKept(page);
  await counter.quiet();
  return {
    script: [script],
    customersReply: [answeredAt - askedAt],
    customersLoad: [writtenAt - answeredAt],
    customersFreeze: [freeze],
  };
}

export async function customers(counter: Counter, { customersLoad = [] }: Readings): Promise<Readings> {
  const bare = await bareWrite(counter);
  return { customersBare: [bare], customersRatio: customersLoad.map((load) => load / bare) };
}

/** What the browser needs for the same rows and indexes with nothing around it. */
export async function bareWrite(counter: Counter): Promise<number> {
  const page = await counter.context.newPage();
  await page.goto('/assets/images/teamviewerlogo.svg');
  await page.evaluate(pageScript('bare-put'));
  const bare = await page.evaluate((name) => window.barePut(name, 'Contacts'), counter.store.companyId);
  await page.close();
  return bare;
}

/** Gives the kilobytes of script that the page has asked for when the pad appears, as the back-end sends them. */
async function logIn({ page, store }: Counter): Promise<number> {
  const scripts = new Set<string>();
  const note = (request: Request) => {
    if (request.url().endsWith('.js')) scripts.add(request.url());
  };
  page.on('request', note);

  const start = new StartPage(page);
  await page.goto('/');
  await start.logIn(store);
  if (store.storeIds.length > 1) await start.selectStore('Quay Street');
  await page.locator('pin-pad').waitFor();

  page.off('request', note);
  const sizes = await Promise.all([...scripts].map(sentSize));
  return sizes.reduce((sum, size) => sum + size) / 1000;
}

/** Asked again, because the page sees no size for a file that came through the service worker. */
async function sentSize(url: string): Promise<number> {
  const { headers } = await fetch(url, { method: 'HEAD', headers: { 'accept-encoding': 'br, gzip' } });
  return Number(headers.get('content-length'));
}

/** The order counters are asked for as soon as the last customer is written. */
async function customerLoad(page: Page) {
  const callTo = (path: string) => (request: Request) => !!request.postData()?.includes(path);
  const [load, next] = await Promise.all(
    ['Contacts/GetAll', 'GetMaxTransactionIds'].map((path) =>
      page.waitForEvent('requestfinished', { predicate: callTo(path), timeout: LOAD_LIMIT_MS }),
    ),
  );
  const { startTime, responseEnd } = load.timing();
  return { askedAt: startTime, answeredAt: startTime + responseEnd, writtenAt: next.timing().startTime };
}
