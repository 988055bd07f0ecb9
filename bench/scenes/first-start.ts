import type { Page, Request } from '@playwright/test';
import { StartPage } from '../../e2e/pages/start-page';
import { waitUntilApplicationIsKept } from '../../e2e/service-worker';
import { Counter, pageScript } from '../counter';
import type { Readings } from '../rows';
import type { GeneratedStore } from '../stores';

const LOAD_LIMIT_MS = 400_000;
/** One start swings with the disk by more than the goal leaves, so each has a bare write of its own, and the median counts. */
const NEW_DEVICES = 3;

/** A new device logs in, takes in the customers and rings up a line. Every other scene starts from there. */
export async function firstStart(counter: Counter) {
  const { page } = counter;
  await page.goto('/');
  const [padAt, chosenAt, { askedAt, answeredAt, writtenAt }] = await Promise.all([
    page.evaluate(() => window.probe.shown('pin-pad')),
    logIn(counter),
    customerLoad(page),
  ]);
  const lineAt = await counter.firstLine();
  await counter.cancelSale();
  await waitUntilApplicationIsKept(page);
  await counter.quiet();
  return {
    script: [await scriptBefore(page, padAt)],
    scriptToLine: [await scriptBefore(page, lineAt)],
    newDevice: [lineAt - chosenAt],
    newDeviceFreeze: [await counter.longestFreeze(0)],
    customersReply: [answeredAt - askedAt],
    customersLoad: [writtenAt - answeredAt],
  };
}

export async function customers(counter: Counter, { customersLoad = [], newDevice = [] }: Readings): Promise<Readings> {
  const bare = await bareWrite(counter);
  const starts = newDevice.map((start) => ({ start, bare }));
  while (starts.length < NEW_DEVICES) starts.push(await startAnother(counter.store));
  return {
    customersBare: [bare],
    customersRatio: customersLoad.map((load) => load / bare),
    newDevice: starts.map(({ start }) => start),
    newDeviceRatio: starts.map(({ start, bare }) => start / bare),
  };
}

async function startAnother(store: GeneratedStore): Promise<{ start: number; bare: number }> {
  const counter = await Counter.open(store);
  try {
    const { newDevice } = await firstStart(counter);
    return { start: newDevice[0], bare: await bareWrite(counter) };
  } finally {
    await counter.close();
  }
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

/**
 * Logs in and trusts the device. Gives the time since the navigation at which the store was chosen; the log-in itself
 * chooses a company's only store.
 */
async function logIn({ page, shell, store }: Counter): Promise<number> {
  const start = new StartPage(page);
  const now = () => page.evaluate(() => performance.now());
  await start.enterName(store.userName);
  await page.getByLabel('Password').waitFor();
  let chosenAt = await now();
  await start.enterPassword(store.password);
  if (store.storeIds.length > 1) {
    await page.getByRole('button', { name: 'Quay Street' }).waitFor();
    chosenAt = await now();
    await start.selectStore('Quay Street');
  }
  await shell.answer('Yes');
  await page.getByRole('textbox', { name: 'Trusted device name' }).press('Enter');
  return chosenAt;
}

/** In kilobytes, as the back-end sends them. */
async function scriptBefore(page: Page, time: number): Promise<number> {
  const scripts = await page.evaluate((time) => window.probe.scriptsBefore(time), time);
  const sizes = await Promise.all(scripts.map(sentSize));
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
