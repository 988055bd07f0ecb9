/*
 * Exercises the till's maintenance pages: clearing and re-creating the local databases, the
 * dashboard's test buttons, and pages that open without a session. The first two journeys take the
 * backend down, sell a shirt offline and bring it back, then count the sales that arrive. The
 * others watch the calls made, the mails sent and the scripts loaded.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { localRows } from '../../local-rows';
import type { Till } from '../../pages/till';
import { expectPresentable } from '../../screen-checks';
import { localDataStart } from '../../session';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Needs an empty cart, since it expects exactly one line after the pick, and leaves it empty
 * again. It waits for no call to the backend, so it serves both offline and online.
 */
async function sellShirt(page: Page, till: Till): Promise<void> {
  await page.getByRole('button', { name: /^Shirt .*6\.50/ }).click();
  await expect(till.cart.lines).toHaveCount(1);
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await expect(till.cart.lines).toHaveCount(0);
}

test('the local databases are not deleted unasked while a sale waits in them', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  await signIn();
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await sellShirt(page, till);
  // A second shirt stays in the cart unpaid. That gives one sale of each kind for the warning
  // below: one unsent, one unsaved.
  await till.grid.pick('Shirt');
  await expect(till.cart.lines).toHaveCount(1);
  await shell.open('Sync');
  const waiting = page.getByText(/Paid\s+\$6\.50/);
  await expect(waiting).toBeVisible();
  await press(page, 'Sync to server');
  await expect(shell.toast('There is no connection.')).toBeVisible();
  await press(page, 'Clear local dataBase');
  await expect(page.getByRole('dialog')).toContainText('1 unsent sale(s), 1 unsaved sale(s)');
  await shell.answer('Cancel');
  await backend.comeBack();
  await expect.poll(() => backend.sales()).toHaveLength(1);
  await expect(waiting).toBeHidden();

  // Arrival at the backend is not enough: the local row must also have left the Sync state, or the
  // next dialog would still count an unsent sale.
  const queued = () => localRows(page, backend.storeId, 'Transactions');
  await expect.poll(async () => (await queued()).filter((row) => row['SyncStatus'] === 'Sync')).toEqual([]);
  await press(page, 'Re-Create local dataBase');
  await expect(page.getByRole('dialog')).toContainText('This device holds 1 unsaved sale(s).');
  await shell.answer('Yes, delete');
  // Contacts are kept under the company id and transactions under the store id, so this looks at
  // the other database.
  await expect.poll(() => localRows(page, backend.companyId, 'Contacts')).toEqual([]);
  // Started before the reload and awaited after it, so that a quick start of the local data is not
  // missed.
  const started = localDataStart(page);
  await page.reload();
  await started;
  await pinPad.enter(backend.users.owner.pin);
  await sellShirt(page, till);
  // Two sales: the one made offline and the one made after the databases were re-created.
  await expect.poll(() => backend.sales()).toHaveLength(2);
});

test('a till whose databases were cleared still keeps an offline sale', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await shell.open('Sync');
  await press(page, 'Clear local dataBase');
  const databases = () => page.evaluate(async () => (await indexedDB.databases()).map(({ name }) => name));
  // The deletion runs on after the click, so the list of names is polled until the store's
  // database is gone.
  await expect.poll(databases).not.toContain(backend.storeId);
  await shell.visit('transact/cart');
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await sellShirt(page, till);
  await backend.comeBack();
  await expect.poll(() => backend.sales()).toHaveLength(1);
});

test('the dashboard opens by its address, and every call of it is answered @main', async ({
  page,
  backend,
  signIn,
}) => {
  await backend.patch('Stores', backend.storeId, { DebugMode: true });
  await signIn();
  await page.goto('/app/dashboard');
  await expect(page.getByRole('heading', { name: 'Shirt', exact: true })).toBeVisible();
  await expectPresentable(page, 'dashboard');

  const tests = ['Test Email', 'Get reports', 'Get daily payments', 'Get monthly payments', 'Send ip address'];
  // The buttons are pressed in turn, with Test transaction last. Its sale, which has no payments,
  // is the only one expected.
  for (const name of [...tests, 'Show visitor info', 'Calculate Delay', 'Test transaction']) await press(page, name);
  await expect.poll(() => backend.sales()).toMatchObject([{ TransactionType: 1, Payments: [] }]);

  // This one error in the page is wanted, and must not fail the journey.
  await page.evaluate(() => addEventListener('error', (event) => event.preventDefault(), { once: true }));
  // The listener above removes itself after one error, so a second one would still count.
  await press(page, 'Throw error');
  const mails = async () => JSON.stringify((await backend.outbox()).emails);
  await expect.poll(mails).toContain('Error message: test');
  // An outcome that is not a number becomes NaN, which is never 400 or more, so this lists failing
  // status codes only.
  expect((await backend.calls()).filter(({ outcome }) => Number(outcome) >= 400)).toEqual([]);
});

test('the placeholder pages and the test page need no session', async ({ page }) => {
  const scripts: Promise<string>[] = [];
  // Attached before the first goto, so that the scripts of the first load are collected too. The
  // bodies are kept as promises and awaited in hasFiller.
  page.on('response', (response) => response.ok() && response.url().endsWith('.js') && scripts.push(response.text()));
  const hasFiller = async () => (await Promise.all(scripts)).some((script) => script.includes('Lorem ipsum'));

  await page.goto('/homÍe');
  await expect(page.getByText('Is navigatuing: false')).toBeVisible();
  // The filler text must be absent until the Lazy link is followed, which shows that its script is
  // loaded on demand.
  expect(await hasFiller()).toBe(false);
  await page.getByRole('link', { name: 'Lazy' }).click();
  await expect(page.getByRole('heading', { name: 'lazy!' })).toBeVisible();
  expect(await hasFiller()).toBe(true);

  await page.goto('/test');
  await press(page, 'Print');
  await press(page, 'Find contacts');
  // The test page itself opens without a session, but looking for contacts leads to the start
  // page.
  await expect(page).toHaveURL(/\/app\/start/);
});
