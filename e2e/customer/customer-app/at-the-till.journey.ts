/*
 * Takes one pickup order from the customer's app to the till and checks that a discount kept with
 * the customer is applied there. The customer books online without paying, the staff confirm the
 * order and turn it into an invoice, and goods added at the till get the same 10% off.
 */
import { expect } from '../../fixtures';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { changeSettings, customerLogIn, test } from './fixtures';

const ALICE = 'Alice Morgan';

test.describe.configure({ timeout: 180_000 });

test('who asks for a pickup online gets their 10% off the sale at the till, also on what is added there', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  visit,
}) => {
  const { SurchargeDiscountLabelId } = await backend.record('SurchargeDiscountLabels', 'Seniors 10%');
  const terms = { EntireTransactionSurchargeDiscountId: SurchargeDiscountLabelId, UseTransactionTaxes: true };
  // The terms are stored as JSON text with one entry per store, so the entry has to carry this
  // store's id.
  await backend.patch('Contacts', ALICE, { Preferences: JSON.stringify([{ StoreId: backend.storeId, ...terms }]) });
  // Without payment in advance the order reaches the till with its full amount open.
  await changeSettings(backend, 'PickupDelivery', { ChargeInAdvance: false });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New pickup & delivery');
  await app.press('Schedule your pickup');
  await app.chooseTime('Schedule pickup', '10:00 AM');
  await app.chooseTime('Schedule delivery', '02:00 PM');
  await app.addItems('Shirt');
  await app.press('Book now');
  await app.press('Confirm booking');
  await app.expectBooked();
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 8.5 }]);

  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  await dialog.choose('Confirm');
  await shell.answer('Yes, confirm');
  // The dialog is opened again only once the confirmation is stored, so that it does not show the
  // earlier state.
  await expect.poll(() => backend.sales()).toMatchObject([{ Confirmed: true }]);
  await dialog.open(ALICE);
  await dialog.choose('Convert to invoice');
  // 10% off the 8.50 booked online leaves 7.65.
  await expect(till.cart.total).toHaveText('$7.65');
  await till.grid.pick('Coat');
  await till.grid.pick('Jacket');
  // Coat and jacket add 44.00: 52.50 less 5.25 is 47.25.
  await expect(till.cart.total).toHaveText('$47.25');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, Payments: [{ Amount: 47.25 }] }]);
});
