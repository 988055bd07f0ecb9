import type { TestCompany } from '@backend/testing/controls-client';
import { expect, type Page } from '@playwright/test';
import { test as base } from '../../fixtures';
import { AccountPages } from '../../pages/account';

export const test = base.extend<{ account: AccountPages }>({
  account: ({ page }, use) => use(new AccountPages(page)),
});

export { expect };

/** The six digits in the latest mail to the account's founder. */
export async function mailedCode(backend: TestCompany): Promise<string> {
  return /\d{6}/.exec((await backend.serviceMails(backend.userName)).at(-1)?.Copy ?? '')?.[0] ?? '';
}

/** The device's log, which a store in `DebugMode` mails when the page raises an error. */
export async function mailedLog(page: Page, backend: TestCompany): Promise<string> {
  const logs = async () => (await backend.outbox()).emails.map(({ Copy }) => String(Copy));
  const before = (await logs()).length;
  await page.evaluate(() => dispatchEvent(new ErrorEvent('error', { error: new Error('Boom'), cancelable: true })));
  await expect.poll(async () => (await logs()).length).toBeGreaterThan(before);
  return (await logs()).join();
}

export const PAY_DETAILS = { 'Base hourly rate': '28', 'Transactions commission': '2', 'Processes commission': '0' };
