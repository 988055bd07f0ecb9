/*
 * Checks how number fields read what a person types and what a scanner sends. The first journey
 * runs once per browser locale against a store with German number format, and expects the same
 * reading in all three. The second scans codes while a number field has the focus: the field must
 * keep its number and the item must still land in the cart.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { scan } from '../../scanner';
import { CEDAR_HANGER, LINT_ROLLER } from '../sale/shop';

/** As the keys of a keyboard do it that has these characters. */
async function press(page: Page, text: string): Promise<void> {
  // Keys go through the DevTools protocol, which needs Chromium. Playwright's own keyboard sends
  // no key events for characters missing from a US layout, such as the Persian digits below, so
  // code that listens for keys would not see them.
  const browser = await page.context().newCDPSession(page);
  for (const key of text) {
    await browser.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text: key });
    await browser.send('Input.dispatchKeyEvent', { type: 'keyUp', key });
  }
  await browser.detach();
}

for (const locale of ['en-US', 'de-DE', 'fa-IR']) {
  test.describe(`in a browser set to ${locale}`, () => {
    test.use({ locale });

    test('a typed number means what it does in the store', async ({ page, backend, signIn, shell, till }) => {
      await backend.patch('Stores', 'Quay Street', { Culture: 'de-DE' });
      await signIn();
      await till.grid.pick('Coat');
      await till.cart.pay();
      // The store's format decides, with some tolerance: a point before two digits is read as a
      // decimal sign, while a point before three digits groups thousands, so 1.250 becomes
      // 1250,00. The last round must leave 12,50 in the field, since the cash payment after the
      // loop takes that amount.
      for (const [typed, understood] of [
        ['12,50', '12,50'],
        ['12.50', '12,50'],
        ['۱۲٫۵۰', '12,50'],
        ['1.250', '1250,00'],
        ['12,5', '12,50'],
      ]) {
        await till.pay.amount.focus();
        await press(page, typed);
        // Leaving the field makes it show the number as understood.
        await page.keyboard.press('Tab');
        await expect(till.pay.amount, typed).toHaveValue(understood);
      }
      await till.pay.cash();
      // The coat costs 28, so 12,50 in cash leaves 15,50 for the card.
      await expect(till.pay.amount).toHaveValue('15,50');
      await till.pay.by('Card');
      await expect(till.summary.title).toBeVisible();
      expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 12.5 }, { Amount: 15.5 }] }]);

      await till.summary.finish();
      const { Id } = await backend.record<{ Id: number }>('Items', 'Coat');
      await shell.visit(`settings/itemsettings/item/${Id}`);
      await page.getByLabel('Retail price', { exact: true }).selectText();
      await press(page, '37,50');
      await page.getByRole('button', { name: 'Save', exact: true }).click();
      await expect.poll(() => backend.record('Items', 'Coat')).toMatchObject({ RetailPrice: 37.5 });
    });
  });
}

test('a code that is scanned into a number is no number, and still finds its item', async ({ page, signIn, till }) => {
  await signIn();
  await till.grid.pick('Coat');
  await page.getByRole('button', { name: 'Edit Coat' }).click();
  const dialog = page.getByRole('dialog');
  for (const name of ['Quantity', 'Price']) {
    const field = dialog.getByLabel(name, { exact: true });
    const before = await field.inputValue();
    await field.selectText();
    await scan(page, LINT_ROLLER);
    await expect(field).toHaveValue(before);
  }
  await dialog.getByRole('button', { name: 'Apply', exact: true }).click();
  // One scan into Quantity and one into Price make two lint rollers, although the dialog was open
  // both times.
  await expect(till.cart.lines).toHaveText([/Coat/, /2\s*x Lint roller/]);

  await till.cart.pay();
  await till.pay.amount.fill('10');
  await scan(page, CEDAR_HANGER);
  await expect(till.cart.lines).toHaveText([/Coat/, /Lint roller/, /Cedar hanger/]);
  await till.cart.pay();
  // The whole total is due again: neither the 10 typed before the scan nor digits of the code
  // remain in the amount.
  await expect(till.pay.amount).toHaveValue('51.00');
});
