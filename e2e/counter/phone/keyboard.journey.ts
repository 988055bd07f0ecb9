import { devices } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { CloseRegisterPage } from '../../pages/close-register';

test.use({ userAgent: devices['iPhone 15'].userAgent });

// An iPhone's keyboard of digits has no minus, so a field that often needs one brings up the letters.

test('prices and counts are typed on the keyboard of digits', async ({ page, signIn, shell, till }) => {
  await signIn();
  await till.grid.pick('Trousers');
  await page.getByRole('button', { name: 'Edit Trousers' }).click();
  const field = (label: string) => page.getByRole('dialog').last().getByLabel(label, { exact: true });
  await expect(field('Surcharge / Discount(%)')).toHaveAttribute('inputmode', 'text');
  await expect(field('Price')).toHaveAttribute('inputmode', 'decimal');
  await page.keyboard.press('Escape');
  await shell.goTo('tools/closeregister');
  await expect(new CloseRegisterPage(page).actual('Cash')).toHaveAttribute('inputmode', 'decimal');
});
