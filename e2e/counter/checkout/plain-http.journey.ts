/*
 * Runs the till in a browser that reaches it over plain HTTP under another host name, where the
 * page is no secure context and lacks such things as crypto.subtle and service workers. The set-up
 * maps that name to this machine, and each test gives the back-end's cookie to it before signing
 * in. The tests then cover a PIN entered online, a PIN entered offline and a second window of the
 * same browser.
 */
import { chromiumLaunchOptions } from '../../../scripts/chromium';
import { expect, test } from '../../fixtures';
import { PinPad } from '../../pages/pin-pad';
import { Till } from '../../pages/till';
import { books, GOODS, ringUp } from './sales';

const SHOP_SERVER = 'till.example';
const { args = [], ...launchOptions } = chromiumLaunchOptions();

// A browser withholds much from a page that comes over plain HTTP from another machine.
test.use({
  company: { cardMethods: true },
  baseURL: ({ server }, use) => use(server.url.replace(/localhost|127\.0\.0\.1/, SHOP_SERVER)),
  launchOptions: { ...launchOptions, args: [...args, `--host-resolver-rules=MAP ${SHOP_SERVER} 127.0.0.1`] },
});

test("a tablet that opens the till over the shop's own network lets staff in and sells", async ({
  page,
  baseURL,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  await page.context().addCookies([{ ...backend.cookie, url: baseURL }]);
  await signIn({ at: 'pin' });
  // Guards the set-up: in a secure context this test would prove nothing about plain HTTP.
  expect(await page.evaluate(() => isSecureContext)).toBe(false);
  await pinPad.enter('9999');
  await expect(shell.toast('Incorrect PIN')).toBeVisible();
  await pinPad.enter(backend.users.cashier.pin);
  await shell.waitUntilOpen();

  await ringUp(till, 'Shop', GOODS);
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect(await books(backend)).toEqual([{ paid: [42], statuses: ['PAID', 'COMPLETED'] }]);
});

test('the PIN pad there also lets staff back to their sale once the network is down', async ({
  page,
  baseURL,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  await page.context().addCookies([{ ...backend.cookie, url: baseURL }]);
  // Handed over from another page, so no PIN has been entered yet.
  await signIn();
  await till.grid.showLayout('Shop');
  await till.grid.pick('Cedar hanger');
  await page.context().setOffline(true);
  await expect(shell.offlineBanner).toBeVisible();
  await shell.switchUser();
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.cart.line('Cedar hanger')).toBeVisible();
});

test("a second window there leaves this one's charged sale alone", async ({
  page,
  baseURL,
  backend,
  signIn,
  shell,
  till,
}) => {
  await page.context().addCookies([{ ...backend.cookie, url: baseURL }]);
  await signIn();
  await ringUp(till, 'Shop', GOODS);
  // $20 of the $42 is on the card, so the sale must survive with 22 left to take.
  await till.pay.by('Pay terminal', 20);
  await expect(shell.toast('Payment added.')).toBeVisible();

  // A page of the same context shares cookies and local storage with the first.
  const other = await page.context().newPage();
  await other.goto('/app/pin');
  await new PinPad(other).enter(backend.users.owner.pin);
  const { cart, grid } = new Till(other);
  await grid.pick('Shirt');
  await expect(cart.lines).toHaveCount(1);

  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect(await books(backend)).toEqual([{ paid: [20, 22], statuses: ['PAID', 'COMPLETED'] }]);
});
