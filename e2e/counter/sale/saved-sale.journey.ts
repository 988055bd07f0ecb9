/*
 * Reopens saved orders in the cart and pays them there, once after correcting an earlier payment
 * and once after another order has interrupted it. Orders are added in the backend first and
 * opened through the transaction dialog by customer. The proof at the end is the list of payments
 * saved with the sales.
 */
import { addOrder, ALICE, expect, test } from '../saved-transaction/fixtures';

test("a saved payment's method and time are corrected in the cart", async ({ page, backend, signIn, till, dialog }) => {
  await addOrder(backend, { state: 'paid' });
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Bank transfer');
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Edit');
  await till.cart.pane.getByRole('button', { name: 'Payments' }).click();
  await till.cart.pane.getByRole('button', { name: 'Cash', exact: true }).click();
  await page.getByRole('menuitemradio', { name: 'Bank transfer' }).click();
  const paidAt = till.cart.pane.getByRole('button', { name: /\d\d:\d\d [AP]M/i });
  await paidAt.click();
  // An exact match takes the first of the month and not the 10th or the 21st.
  await page.getByRole('grid').getByText('1', { exact: true }).click();
  await page.getByLabel('Hour').fill('9');
  await page.getByLabel('Minute').fill('15');
  await page.getByRole('button', { name: 'Set time' }).click();
  await expect(paidAt).toHaveText(/01\/\d\d\/\d{4} 09:15 AM/i);

  // Adding trousers leaves something to pay on an order that was paid in full, so the sale can be
  // finished again.
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  // Only the minutes are compared, so the hour's time zone does not matter.
  const corrected = { PaymentMethodId, Amount: 19.5, PaymentDateTime: expect.stringContaining(':15:') };
  // The corrected payment keeps its $19.50 and its place, followed by $12.00 for the trousers.
  expect(await backend.sales()).toMatchObject([{ Payments: [corrected, { Amount: 12 }] }]);
});

test('an order that was paid in part comes back when another has been in the cart', async ({
  backend,
  signIn,
  till,
  dialog,
}) => {
  await addOrder(backend, { lines: [{ item: 'Trousers' }] });
  await addOrder(backend, { customer: 'Ben Carter' });
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Pay');
  await till.settlement.button('More options').click();
  await till.cart.pay();
  await till.pay.cash(5);
  // 12 less the 5 in cash leaves 7.
  await expect(till.pay.amount).toHaveValue(/^7/);

  // Ben's order takes the cart while Alice's is still partly paid.
  await dialog.open('Ben Carter');
  await dialog.choose('Edit');
  await expect(till.cart.total).toContainText('$19.50');
  await till.cart.saleMenu('Cancel');
  // Cancelling Ben's changes brings Alice's order back, recognised by its total.
  await expect(till.cart.total).toContainText('$12.00');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  // The first payment survived the detour: 5 + 7 = 12. The empty object accepts Ben's order
  // whatever it holds, but it has to exist.
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 5 }, { Amount: 7 }] }, {}]);
});
