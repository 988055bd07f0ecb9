import type { Page, Request } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { brotliCompressSync, gzipSync } from 'node:zlib';
import { StartPage } from '../../e2e/pages/start-page';
import { waitUntilApplicationIsKept } from '../../e2e/service-worker';
import { LOCAL_BUILD } from '../../scripts/local-build';
import { type Counter, pageScript } from '../counter';
import type { Readings } from '../rows';

const LOAD_LIMIT_MS = 400_000;

/** A new device logs in and takes in the customers. Every other scene starts from there. */
export async function firstStart(counter: Counter): Promise<Readings> {
  const { page, shell } = counter;
  const [scripts, { askedAt, answeredAt, writtenAt }] = await Promise.all([logIn(counter), customerLoad(page)]);
  const freeze = await counter.longestFreeze(answeredAt);
  await page.getByRole('dialog', { name: 'Loading customers', includeHidden: true }).waitFor({ state: 'detached' });
  await shell.answer('Yes');
  await page.getByRole('textbox', { name: 'Trusted device name' }).press('Enter');
  await waitUntilApplicationIsKept(page);
  await counter.quiet();
  return {
    script: [kilobytes(scripts, brotliCompressSync)],
    scriptGzip: [kilobytes(scripts, gzipSync)],
    customersReply: [answeredAt - askedAt],
    customersLoad: [writtenAt - answeredAt],
    customersFreeze: [freeze],
  };
}

/** What the browser needs for the same rows and indexes with nothing around it. */
export async function customers(counter: Counter, { customersLoad = [] }: Readings): Promise<Readings> {
  const page = await counter.context.newPage();
  await page.goto('/assets/images/teamviewerlogo.svg');
  await page.evaluate(pageScript('bare-put'));
  const bare = await page.evaluate((name) => window.barePut(name, 'Contacts'), counter.store.companyId);
  await page.close();
  return { customersBare: [bare], customersRatio: customersLoad.map((load) => load / bare) };
}

/** Gives the scripts that the page has fetched when the pad appears. */
async function logIn({ page, store }: Counter): Promise<string[]> {
  const scripts = new Set<string>();
  const note = (request: Request) => {
    const { pathname } = new URL(request.url());
    if (pathname.endsWith('.js')) scripts.add(pathname);
  };
  page.on('request', note);

  const start = new StartPage(page);
  await page.goto('/');
  await start.logIn(store);
  if (store.storeIds.length > 1) await start.selectStore('Quay Street');
  await page.locator('pin-pad').waitFor();

  page.off('request', note);
  return [...scripts];
}

/** The local back-end sends files as they are; a web server would compress them. */
function kilobytes(paths: string[], compress: (file: Buffer) => Buffer): number {
  return paths.reduce((sum, path) => sum + compress(readFileSync(LOCAL_BUILD + path)).length, 0) / 1000;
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
