/*
 * Follows a tax from its creation through a sale to the attempts to delete it, and then checks how
 * the tax form behaves around a save. The first test relies on its order: the tax has to be on
 * Shirt, and then in a finished sale, for the two refusals to differ.
 */
import { expect } from '../../fixtures';
import { test } from './item-settings-test';

const TAXES = 'settings/itemsettings/taxes';

test('a new tax is charged, and cannot be deleted while an item or a sale has it @main', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  till,
}) => {
  // Renaming the existing tax frees the name GST for the new one; Shirt still has the old tax
  // under its new name.
  await backend.patch('Taxes', 'GST', { Name: 'Old levy' });
  await signIn({ at: TAXES });
  await items.press('Add new tax');
  await items.dialog.getByLabel('Tax name').fill('GST');
  await expect(items.dialog.getByRole('button', { name: 'Done' })).toBeDisabled();
  await items.dialog.getByLabel('Inclusive').check();
  await items.dialog.getByLabel('Tax rate').fill('10');
  await shell.answer('Done');
  await expect(items.row('GST')).toBeVisible();

  await items.tab('Items').click();
  await items.open('Shirt');
  await items.press('Remove Old levy');
  await items.press('Add tax', 'GST');
  await items.save();
  await shell.goTo('transact/cart');
  await till.grid.pick('Shirt');
  await till.cart.pane.getByRole('button', { name: 'Total' }).click();
  // An inclusive tax is part of the price: 6.50 × 10 / 110 = 0.59, and the customer still pays
  // 6.50.
  await expect(till.cart.pane).toContainText(/GST @ 10%\s*\$0\.59/);
  await till.cart.pay();
  await till.pay.cash(6.5);
  await expect(page).toHaveURL(/summary/);

  await shell.goTo(TAXES);
  await items.pressOnRow('GST', 'Delete tax');
  await expect(shell.toast(`Cannot delete the tax as it's been used by "Shirt".`)).toBeVisible();
  // The creating POST is the one call on record, so the refusal was decided without sending a
  // delete.
  expect(await backend.calls('Taxes')).toMatchObject([{ method: 'POST' }]);

  await items.tab('Items').click();
  await items.open('Shirt');
  await items.press('Remove GST');
  await items.save();
  await items.tab('Taxes').click();
  await items.pressOnRow('GST', 'Delete tax');
  await shell.answer('Yes, delete');
  await expect(shell.toast('used in some transactions')).toBeVisible();
  await expect(page.getByLabel('Tax name')).toHaveValue('GST');
});

test('a save needs a name, and its reply leaves a tax picked meanwhile alone', async ({
  page,
  backend,
  signIn,
  shell,
  items,
}) => {
  await backend.add('Taxes', { Name: 'City', Rate: 2, IsInclusive: false });
  const name = page.getByLabel('Tax name');
  await signIn({ at: TAXES });
  await expect(name).toHaveValue('GST');
  await name.clear();
  await items.press('Save');
  await expect(shell.toast('Please enter all required data')).toBeVisible();

  await name.fill('VAT');
  await backend.hold({ path: 'Taxes' });
  await items.press('Save');
  await items.pressOnRow('City');
  await expect(name).toHaveValue('City');
  await backend.release();
  // Waiting for VAT in the list first makes sure the name field is checked after the save took
  // effect, not before.
  await expect(items.rows).toHaveText([/VAT/, /City/]);
  await expect(name).toHaveValue('City');

  await items.pressOnRow('City', 'Delete tax');
  await shell.answer('Yes, delete');
  await expect(items.rows).toHaveText([/VAT/]);
});
