/*
 * Gives the customer app's tests a store with card payments and a way to open the app in separate
 * browsers. Pages opened through one test's visits report into a shared list of errors, and the
 * test fails at the end if that list is not empty. The helpers below it supply log-in names and
 * change a store's settings before a visit.
 */
import type { Row, TestCompany } from '@backend/testing/controls-client';
import type { BrowserContext, BrowserContextOptions } from '@playwright/test';
import { expect, test as base } from '../../fixtures';
import { CustomerApp } from '../../pages/customer-app';

export const test = base.extend<{ visit: (address: string, browser?: BrowserContextOptions) => Promise<CustomerApp> }>({
  company: { cardMethods: true, customerApp: true },

  /** Opens an address below "/customerapp/" in a browser of its own. */
  visit: async ({ browser, backend, baseURL }, use) => {
    const contexts: BrowserContext[] = [];
    const errors: string[] = [];
    await use(async (address, options) => {
      const context = await browser.newContext({ baseURL, ...options });
      contexts.push(context);
      // Both listeners are attached before the page opens, so that errors during loading count
      // too.
      context.on('weberror', (event) => errors.push(String(event.error().stack)));
      // A dialog that is listened for blocks the page until it is answered. Its text then counts
      // as an error.
      context.on('dialog', (box) => void box.dismiss().then(() => errors.push(box.message())));
      // Set before the first load, so that already the first request carries it.
      await context.addCookies([backend.cookie]);
      const page = await context.newPage();
      await page.goto(`/customerapp/${address}`);
      return new CustomerApp(page);
    });
    await Promise.all(contexts.map((context) => context.close()));
    expect(errors, 'errors and message boxes in the customers’ pages').toEqual([]);
  },
});

/** Alice Morgan's. */
export const customerLogIn = ({ userName }: TestCompany) => userName.replace(/^[^@]+/, 'customer');
/**
 * Random, so that no sign-up meets an address that is already taken.
 */
export const newEmail = () => `${crypto.randomUUID()}@example.com`;

/**
 * Merges at the top level only: named keys are replaced whole, others stay. Because it reads and
 * then writes, calls must be awaited one after another, or the later write drops the earlier
 * change.
 */
export async function changeSettings(backend: TestCompany, kind: 'Appointment' | 'PickupDelivery', changes: Row) {
  const field = `${kind}SettingsJson`;
  // An empty column works as well: String(null) parses back to null, and spreading null adds
  // nothing.
  const stored = JSON.parse(String((await backend.record('Stores', backend.storeId))[field])) as Row;
  await backend.patch('Stores', backend.storeId, { [field]: JSON.stringify({ ...stored, ...changes }) });
}
