/*
 * Types texts that are no amounts into money and percentage fields across the till and the office,
 * and checks that each is refused with a message. The helper expectRefused does the typing and can
 * run a further check after each text. It leaves the last bad text in the field, which lets a test
 * go on to press the saving button and see that refused as well. Both tests end by asking the
 * back-end what arrived, so a message alone does not pass.
 */
import type { Locator } from '@playwright/test';
import { test } from '../counter/contacts/fixtures';
import { expect } from '../fixtures';
import { CloseRegisterPage } from '../pages/close-register';
import { SettingsList } from '../pages/settings-list';

/**
 * Each looks like part of a number or a time, but none is an amount by itself.
 */
const NOT_AMOUNTS = ['5-', '1e', '.', '1:30'];

/** Types each in turn, and leaves the last in the field. */
async function expectRefused(field: Locator, message: string, expectNothingDone?: () => Promise<void>): Promise<void> {
  for (const text of NOT_AMOUNTS) {
    await field.clear();
    // Typed key by key, as a user would, because fill sets the value in one go and rejects such
    // text in a number field.
    await field.pressSequentially(text);
    await field.blur();
    // The second argument names the text in the failure message, so it is clear which one got
    // through.
    await expect(field.page().getByText(message, { exact: true }), text).toBeVisible();
    await expectNothingDone?.();
  }
}

test('the till refuses a price, a discount, a credit and a payment that is no amount', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  // Triples the time limit, as every field goes through four texts.
  test.slow();
  const dialog = page.getByRole('dialog');
  const button = (name: string) => dialog.getByRole('button', { name, exact: true });
  await signIn();
  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.pick('Trousers');

  await page.getByRole('button', { name: 'Edit Trousers' }).click();
  await expectRefused(dialog.getByLabel('Price', { exact: true }), 'Enter an amount', () =>
    expect(button('Apply')).toBeDisabled(),
  );
  // A valid price again, so that the discount alone can be what disables Apply.
  await dialog.getByLabel('Price', { exact: true }).fill('12');
  const discount = dialog.getByLabel('Surcharge / Discount(%)');
  await expect(discount).toHaveAccessibleDescription('Negative value for discount');
  await expectRefused(discount, 'Enter a percentage', () => expect(button('Apply')).toBeDisabled());
  await shell.answer('Close');
  await expect(dialog).toBeHidden();

  await page.getByRole('button', { name: 'Surcharge / Discount' }).click();
  const percentage = dialog.getByRole('spinbutton', { name: 'Percentage' });
  await expect(percentage).toHaveAccessibleDescription('Negative value for discount');
  // Apply can be pressed in this dialog, so it is pressed after each text. The next round needs
  // the field still there, which shows that the dialog did not accept and close.
  await expectRefused(percentage, 'Enter a percentage', () => shell.answer('Apply'));
  await percentage.fill('-50');
  await shell.answer('Apply');
  // Half off $12.00.
  await expect(till.cart.total).toHaveText('$6.00');

  await till.cart.customerMenu('In-store credit');
  await dialog.getByRole('combobox', { name: 'Reason' }).click();
  await page.getByRole('option', { name: 'Goodwill' }).click();
  await expectRefused(dialog.getByLabel('Credit amount'), 'Enter correct amount to apply', () =>
    expect(button('Apply credit')).toBeDisabled(),
  );
  // A proper number this time, but too large to be accepted as credit.
  await dialog.getByLabel('Credit amount').fill('9300000000033');
  await expect(button('Apply credit')).toBeDisabled();
  await shell.answer('Cancel');

  await till.cart.pay();
  await expectRefused(till.pay.amount, 'Enter an amount', () => expect(till.pay.method('Cash')).toBeDisabled());
  await till.pay.cash(6);
  await expect(till.summary.title).toBeVisible();
  // Matching an array also compares its length: there is exactly one sale with one payment of 6,
  // so none of the refused texts became a payment.
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 6 }] }]);
});

test('so do the count of the till, a retail price, a cash float and a balance', async ({
  page,
  backend,
  signIn,
  shell,
  contact,
  editor,
}) => {
  test.slow();
  await backend.addOrder({ lines: [{ item: 'Trousers' }], state: 'paid' });
  await signIn({ at: 'tools/closeregister' });
  const closing = new CloseRegisterPage(page);
  await expectRefused(closing.actual('Cash'), 'Enter an amount');
  // The last bad text is still in the count, and closing must be refused because of it.
  await closing.closeButton.click();
  await expect(shell.toast('A count is not an amount.')).toBeVisible();
  // An empty list shows that no closure was stored, whatever the page said.
  expect(await backend.call('GET', 'RegisterClosures/GetReport')).toEqual([]);

  const { Id } = await backend.record<{ Id: number }>('Items', 'Trousers');
  await shell.visit(`settings/itemsettings/item/${Id}`);
  await expectRefused(page.getByLabel('Retail price', { exact: true }), 'Enter an amount');
  // Enter tries to save the form with the bad price still in it. The check for PUT calls at the
  // end covers this attempt.
  await page.getByLabel('Retail price', { exact: true }).press('Enter');

  const settings = new SettingsList(page);
  await shell.visit('settings/registers');
  await settings.openTab('Feature controls');
  await expectRefused(page.getByLabel('Cash float').first(), 'Enter an amount');
  await settings.editor.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(shell.toast('Please enter all required data')).toBeVisible();

  await contact.open('Ben Carter');
  await contact.choose('Edit Customer');
  await expectRefused(editor.field('Total in-store credit'), 'Enter an amount');
  // One figure below and one above the permitted range of 0 to 99,999,999.
  for (const beyond of ['-5', '9300000000033']) {
    await editor.field('Total in-store credit').fill(beyond);
    // With a reason given, a missing one cannot be why the button is disabled.
    await editor.choose('Reason for the credit change', 'Goodwill');
    await expect(page.getByText('Enter a figure from 0 to 99,999,999')).toBeVisible();
    await expect(editor.button('Save contact')).toBeDisabled();
  }
  // Covers the item, the register and the contact together: no attempt to save any of them may
  // have sent an update.
  expect((await backend.calls()).filter(({ method }) => method === 'PUT')).toEqual([]);
});
