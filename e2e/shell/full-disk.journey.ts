/*
 * Makes every put and add to IndexedDB fail as on a full device, while reading goes on working.
 * The first test sells through a token renewal and a new log-in, and then shows that a sale is
 * refused once the line is gone too. The second test keeps the refusal in force across a reload.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures';

const TOLD = 'This device is full.';

/**
 * Playwright sends this function to the browser as source text, so it must not use anything
 * defined outside itself.
 */
function refuseToStore(): void {
  const refuse = () => {
    throw new DOMException('There is no room left.', 'QuotaExceededError');
  };
  // Changing the prototype reaches all object stores of the page at once, but a reload brings the
  // original methods back.
  Object.assign(IDBObjectStore.prototype, { put: refuse, add: refuse });
}

/** From now on the browser takes nothing more for this page, as at its limit. */
function fillDisk(page: Page): Promise<void> {
  return page.evaluate(refuseToStore);
}

test('a till whose disk is full goes on selling when its token is renewed, and at a log-in', async ({
  backend,
  page,
  pinPad,
  signIn,
  shell,
  startPage,
  till,
}) => {
  const sellShirt = async () => {
    await till.cart.scan('9300000000019');
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.finish();
  };
  await signIn();
  await fillDisk(page);
  // Comes after the disk is full, so that the renewed token is one the device cannot store.
  await backend.expireTokens();
  await sellShirt();
  await expect(shell.toast(TOLD)).toContainText('You can go on selling online');

  await shell.choose('Log out');
  await shell.answer('Yes, log out');
  await startPage.logIn(backend);
  await expect(shell.toast(TOLD)).toBeVisible();
  await pinPad.enter(backend.users.owner.pin);
  await sellShirt();
  await expect.poll(() => backend.sales()).toHaveLength(2);

  await backend.goDown();
  // The till must know that it is offline before the next sale. With neither the back-end nor the
  // disk to take it, that sale has to end in an error and not in a summary.
  await expect(shell.offlineBanner).toBeVisible();
  await till.cart.scan('9300000000019');
  await till.cart.pay();
  await till.pay.cash();
  await expect(page.getByRole('dialog', { name: 'Error placing transaction' })).toContainText(
    'This device is full. Please free up some space, and try again.',
  );
});

test('a till whose disk is full sells on after a reload', async ({ backend, page, pinPad, signIn, shell, till }) => {
  await signIn();
  await fillDisk(page);
  await backend.expireTokens();
  // Registered before the reload, because an init script runs ahead of the page's own scripts at
  // each load from then on.
  await page.context().addInitScript(refuseToStore);
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await shell.waitUntilOpen();
  for (const count of [1, 2]) {
    await till.cart.scan('9300000000019');
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.finish();
    // Checked after each round, so a lost sale fails at its own number, and the second sale cannot
    // make up for the first.
    await expect.poll(() => backend.sales()).toHaveLength(count);
  }
  await expect(shell.toast(TOLD)).toBeVisible();
});
