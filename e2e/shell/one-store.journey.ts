/*
 * Opens several windows in one browser context, where they share the stored log-in token, and
 * checks how one reacts when another changes store or logs in as someone else. Each window keeps
 * its own cart, so the tests put a line in it first and look for the same line after the staff
 * have come back. Two helpers open the further windows: one enters the owner's PIN on a till, the
 * other logs in to the customer app.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { LocalKey } from '@core/databases/local-key';
import type { Page, Response } from '@playwright/test';
import { expect, test } from '../fixtures';
import { CustomerApp } from '../pages/customer-app';
import { PinPad } from '../pages/pin-pad';
import { ResellerPortal } from '../pages/reseller-portal';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { sessionValue, setSessionValue } from '../session';

const LINT_ROLLER = '9300000000019';

// Holds for the whole file: the windows need a second store to switch to, and a customer and a
// reseller who can log in.
test.use({ company: { stores: 2, customerApp: true, reseller: true } });

/**
 * Needs a log-in already made in the same context, as it enters just the PIN. The returned page
 * objects act on this window and not on the fixtures' one.
 */
async function openWindow(page: Page, { users }: TestCompany): Promise<{ shell: Shell; till: Till; pinPad: PinPad }> {
  await page.goto('/app/pin');
  const pinPad = new PinPad(page);
  await pinPad.enter(users.owner.pin);
  const shell = new Shell(page);
  await shell.waitUntilOpen();
  return { shell, till: new Till(page), pinPad };
}

async function logInAsCustomer(page: Page, { storeId, userName, password }: TestCompany): Promise<CustomerApp> {
  const app = new CustomerApp(page);
  await page.goto(`/customerapp/login/${storeId}`);
  // The last call of the home page. Until then it may still notice another log-in by itself.
  const isLast = (reply: Response) => !!reply.request().postData()?.includes('GetUpcomingBookings');
  // Starts listening before the log-in, so that a fast reply cannot slip by; it is awaited only
  // afterwards.
  const lastReply = page.waitForResponse(isLast, { timeout: 60_000 });
  await app.logIn(userName.replace(/^[^@]+/, 'customer'), password);
  await lastReply;
  return app;
}

test('a window that nobody touches follows the other one into its store, and its sale comes back with the old one', async ({
  context,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  const [first, second] = await backend.records<{ Name: string }>('Stores');
  await signIn();
  await till.cart.scan(LINT_ROLLER);
  await expect(till.cart.lines).toHaveCount(1);
  const other = await openWindow(await context.newPage(), backend);
  // The first window has a line by now, so an empty cart here shows that the windows do not share
  // their sales.
  await expect(other.till.cart.lines).toHaveCount(0);
  await other.till.grid.pick('Trousers');
  await expect(other.till.cart.lines).toHaveCount(1);

  await other.shell.choose('Switch store', second.Name);
  await expect(pinPad.root).toContainText(second.Name);
  await expect(pinPad.root).toContainText(`so this one has left ${first.Name}. Its unsaved sale is kept`);
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.grid.tiles).not.toHaveCount(0);
  // The lint roller belongs to the first store and must not turn up in the second.
  await expect(till.cart.lines).toHaveCount(0);

  // Now the roles are reversed: the fixtures' window switches and the other one has to follow.
  await shell.choose('Switch store', first.Name);
  await expect(other.pinPad.root).toContainText(`has left ${second.Name}.`);
  await pinPad.enter(backend.users.owner.pin);
  // An array asks for exactly as many lines as it has entries, so this also rules out the other
  // window's trousers.
  await expect(till.cart.lines).toHaveText([/Lint roller/]);
  await other.pinPad.enter(backend.users.owner.pin);
  await expect(other.till.cart.lines).toHaveText([/Trousers/]);
});

test('a window that has not heard of the other store sends nothing there', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
}) => {
  const [, second] = await backend.records<{ Name: string; StoreId: string }>('Stores');
  await signIn({ at: 'settings/notes' });
  await shell.waitUntilOpen();
  // Written past the application, as by a window that the system has put to sleep.
  const { userId: UserId } = backend.users.owner;
  await setSessionValue(page, LocalKey.Jwt, await backend.token({ UserId, StoreId: second.StoreId }));
  // Counted after the token is swapped and before the click, so that the slice holds what the
  // window sends from then on.
  const before = (await backend.calls()).length;
  await shell.open('Transaction History');
  await expect(pinPad.root).toContainText(second.Name);
  const reload = (await backend.calls()).slice(before).map(({ path }) => path);
  // The first call must load the store anew, before the window asks for any records with the other
  // store's token.
  expect(reload[0]).toBe('Stores');
});

for (const role of ['customer', 'reseller']) {
  test(`a ${role}'s log-in ends the staff's with a word, and their sale is there when they are back`, async ({
    page,
    context,
    backend,
    signIn,
    startPage,
    pinPad,
    till,
  }) => {
    await signIn();
    await till.cart.scan(LINT_ROLLER);
    await expect(till.cart.lines).toHaveCount(1);
    const other = await context.newPage();
    if (role === 'customer') await logInAsCustomer(other, backend);
    else await new ResellerPortal(other).logIn(backend.reseller?.userName ?? '', backend.password);
    await expect(page.getByText(`A ${role} has logged in from another window`)).toContainText('sale is kept');

    await startPage.logIn(backend);
    // The log-in is gone and not merely locked, so the staff go through password, store and PIN
    // again.
    await startPage.selectStore('Quay Street');
    await pinPad.enter(backend.users.owner.pin);
    await expect(till.cart.lines).toHaveText([/Lint roller/]);
  });
}

test("a customer's page that was left open does not end the log-in of the staff", async ({
  page,
  context,
  backend,
  signIn,
  pinPad,
}) => {
  // The customer logs in first, so that the staff's log-in afterwards replaces the shared token
  // under the open customer page.
  const app = await logInAsCustomer(await context.newPage(), backend);
  await signIn({ at: 'pin' });
  await expect(pinPad.root).toBeVisible();
  const token = await sessionValue(page, LocalKey.Jwt);

  await app.press('New appointment');
  await expect(new PinPad(app.page).root).toBeVisible();
  // The customer's window has given way to the PIN pad, and in doing so must leave the staff's
  // token untouched.
  expect(await sessionValue(page, LocalKey.Jwt)).toBe(token);
});
