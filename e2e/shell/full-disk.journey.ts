import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures';

const TOLD = 'This device is full.';

/** From now on the browser takes nothing more for this page, as at its limit. */
function fillDisk(page: Page): Promise<void> {
  return page.evaluate(() => {
    const refuse = () => {
      throw new DOMException('There is no room left.', 'QuotaExceededError');
    };
    Object.assign(IDBObjectStore.prototype, { put: refuse, add: refuse });
  });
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
  await expect(shell.offlineBanner).toBeVisible();
  await till.cart.scan('9300000000019');
  await till.cart.pay();
  await till.pay.cash();
  await expect(page.getByRole('dialog', { name: 'Error placing transaction' })).toContainText(
    'This device is full. Please free up some space, and try again.',
  );
});
