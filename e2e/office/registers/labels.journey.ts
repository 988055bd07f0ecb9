/*
 * Browser journeys for two kinds of label in the settings: surcharges or discounts, and processes.
 * Each one signs in on a settings page and fills in a new label through the shared settings page
 * object. Two of them then go on to a sale or an order, because a label is proved by its effect
 * there and not only by its row in the list.
 */
import { GOODS, ringUp } from '../../counter/checkout/sales';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { expectAccessible, expectReachable } from '../../screen-checks';
import { expect, test } from './settings-test';

test('a discount with a minimum applies itself to a sale of 60, and not to one of 42 @main', async ({
  page,
  backend,
  settings,
  shell,
  signIn,
  till,
}) => {
  await signIn({ at: 'settings/surchargediscounts' });
  await settings.addNew();
  const { dialog } = settings;
  await dialog.getByLabel('Surcharge / Discount name').fill('Big order');
  await dialog.getByLabel('Surcharge/Discount percentage').fill('-10');
  await dialog.getByLabel('Apply to the entire transaction').check();
  await settings.pick('Add rule', 'Minimum transaction total', dialog);
  await settings.pick('Add rule', 'Auto apply at Pay', dialog);
  await dialog.getByRole('spinbutton', { name: 'Minimum transaction total' }).fill('50');
  await shell.answer('Done');
  await settings.addToRegister();
  await expect(settings.row('Big order')).toContainText('-10% Discount');
  await expectAccessible(page, 'surcharge-discount-label-details');

  await shell.goTo('transact/cart');
  // Five hangers at 12 each make 60 and pass the minimum of 50, while GOODS comes to 42 and stays
  // below it.
  for (const items of [Array<string>(5).fill('Cedar hanger'), GOODS]) {
    await ringUp(till, 'Shop', items);
    await till.pay.cash();
    await till.summary.finish();
  }
  // 10% off 60 leaves 54, and the 42 is charged in full. The array match also fails if there are
  // more or fewer than two sales.
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 54 }] }, { Payments: [{ Amount: 42 }] }]);

  await shell.goTo('settings/surchargediscounts');
  await settings.delete('Big order');
  await expect(shell.toast("beucase it's been used in a transaction")).toBeVisible();
});

test("a new discount's every rule can be reached on a low screen", async ({ page, settings, signIn }) => {
  await signIn({ at: 'settings/surchargediscounts' });
  await settings.addNew();
  // With both rules added, the dialog is as full as this test can make it before its reach is
  // checked.
  for (const rule of ['Minimum transaction total', 'Auto apply at Pay']) {
    await settings.pick('Add rule', rule, settings.dialog);
  }
  await expectReachable(page, 'a new discount');
});

test('a new process is offered when marking progress', async ({ page, backend, settings, shell, signIn }) => {
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt', quantity: 2 }], state: 'paid' });
  await signIn({ at: 'settings/processlabels' });
  await settings.addNew();
  await settings.dialog.getByLabel('Process name').fill('Wash');
  // A percentage of 150 has to keep Done disabled; 50 then lets the same dialog finish.
  await settings.dialog.getByLabel('Process percentage').fill('150');
  await expect(settings.dialog.getByRole('button', { name: 'Done' })).toBeDisabled();
  await settings.dialog.getByLabel('Process percentage').fill('50');
  await shell.answer('Done');
  await settings.addToRegister();
  await expect(settings.row('Wash')).toContainText('50%');

  await settings.editor.getByLabel('Process name').clear();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(shell.toast('Please enter all required data')).toBeVisible();

  const sale = new TransactionDialog(page);
  await sale.open('Alice Morgan');
  await sale.process('Shirt', 1);
  // The button still says Wash, so the refused save with an empty name has not touched the label
  // in use.
  await expect(page.getByRole('button', { name: '50% - Wash' })).toBeVisible();
});
