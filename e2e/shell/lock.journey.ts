/*
 * Lets a user fall idle with a simulated clock and checks the warning and the PIN pad that follow.
 * The clock is installed before signing in, so that the application's timers run on it from the
 * start. Each test then moves the time forward and looks at what a key or a click does while the
 * warning shows, or at what stays open under the pad.
 */
import type { Page } from '@playwright/test';
import { liftFinger } from '../deliberate-presses';
import { expect, test } from '../fixtures';

const BY_HAND = { delay: 65 };
const warningOn = (page: Page) => page.getByText('You are about to time out');

/**
 * Runs the page's timers through 31.5 seconds and fails unless the warning is there at the end.
 */
async function leaveAlone(page: Page, forMs = 31_500): Promise<void> {
  await page.clock.runFor(forMs);
  await expect(warningOn(page)).toBeVisible();
}

test('whoever pauses while typing goes on where they were, and the warning presses nothing', async ({
  page,
  signIn,
  till,
}) => {
  const warning = warningOn(page);
  await page.clock.install();
  await signIn();
  await till.grid.pick('Coat');
  await page.getByRole('button', { name: 'Edit Coat' }).click();
  const dialog = page.getByRole('dialog', { name: 'Coat' });
  const price = dialog.getByLabel('Price', { exact: true });
  await price.click();
  await page.keyboard.type('9', BY_HAND);
  await leaveAlone(page);
  // The keys typed under the warning must reach the field: 9 and then 40 make 940, and .5 later
  // makes 940.5. A lost first key would show in the value.
  await page.keyboard.type('40', BY_HAND);
  await expect(price).toHaveValue('940');
  await leaveAlone(page);
  await warning.click();
  await page.keyboard.type('.5', BY_HAND);
  await expect(price).toHaveValue('940.5');
  // In the dialog these keys could apply or close it. Here each may only remove the warning, and
  // the Apply button pressed afterwards proves that the dialog is still open.
  for (const key of ['Enter', 'Escape']) {
    await leaveAlone(page);
    await page.keyboard.press(key);
    await warning.waitFor({ state: 'detached' });
  }
  await dialog.getByRole('button', { name: 'Apply', exact: true }).click();

  await till.cart.payButton.focus();
  await leaveAlone(page);
  // The first Enter takes the warning away and leaves the cart in place; the second one presses
  // Pay.
  await page.keyboard.press('Enter');
  await warning.waitFor({ state: 'detached' });
  await expect(page).toHaveURL(/cart$/);
  await page.keyboard.press('Enter');
  await expect(till.pay.amount).toHaveValue('940.50');
  await leaveAlone(page);
  // The amount is still selected after the warning, so typing replaces 940.50 and does not add to
  // it.
  await page.keyboard.type('12.5', BY_HAND);
  await expect(till.pay.amount).toHaveValue('12.5');
});

test('a counter is not left alone while its user writes a rich text', async ({ page, signIn }) => {
  await page.clock.install();
  await signIn({ at: 'settings/pagetemplates' });
  await page.getByRole('tab', { name: 'Template' }).click();
  // The editor lives in a frame of its own, and key events in a frame do not bubble to the page
  // around it.
  const text = page.frameLocator('html-editor iframe').first().locator('body');
  await text.click();
  await page.keyboard.press('ControlOrMeta+A');
  // Four pauses of 20 seconds make 80, far beyond the limit, so the warning stays away only if
  // each word counts as activity.
  for (const word of ['Thank ', 'you ', 'for ', 'coming ']) {
    await page.keyboard.type(word, BY_HAND);
    await page.clock.runFor(20_000);
    await expect(warningOn(page)).toBeHidden();
  }
  // With the 20 seconds since the last word.
  await leaveAlone(page, 11_500);
  await page.keyboard.type('again', BY_HAND);
  await expect(text).toHaveText('Thank you for coming again');
  await expect(warningOn(page)).toBeHidden();
});

test('a sheet that was left open does not cover the PIN pad', async ({ page, backend, signIn, history, pinPad }) => {
  await page.clock.install();
  await signIn({ at: 'transactionhistory/bydate' });
  await history.list.button('Filters').click();
  const sheet = page.locator('transactionFilters');
  await expect(sheet).toBeVisible();
  await leaveAlone(page);
  // With the 31.5 seconds before, the page has now been idle for 61.5, and the pad takes the place
  // of the warning.
  await page.clock.runFor(30_000);
  await expect(pinPad.root).toBeVisible();
  // Asks that the sheet is gone from the page, not merely hidden behind the pad.
  await expect(sheet).toHaveCount(0);
  // The pad has come unasked, and takes no press in its first moment.
  await liftFinger(page);
  await pinPad.enter(backend.users.owner.pin);
  await expect(pinPad.root).toBeHidden();
});
