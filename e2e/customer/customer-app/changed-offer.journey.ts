/*
 * Changes prices, taxes and items between a customer's choice and the payment, and checks what is
 * charged, refunded and stored. The page keeps the total it last showed, while the backend works
 * out the booking afresh when it is placed. Where the two differ, the payment is refunded and the
 * customer starts again from the items. The list of charges, with refunds as negative amounts,
 * shows the whole course at the end.
 */
import { expect } from '../../fixtures';
import { changeSettings, customerLogIn, test } from './fixtures';

test.describe.configure({ timeout: 120_000 });

test('a bundle is removed whole, and a refund whose reply was lost lets the customer start anew', async ({
  backend,
  visit,
}) => {
  // The settings refer to a layout by its id, which is looked up by name.
  const Layouts = [(await backend.record('Layouts', 'Dry cleaning'))['LayoutId']];
  await changeSettings(backend, 'Appointment', { Layouts, ChargeInAdvance: true, AutoSelectStaff: true });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await app.addItems('Business week', 'Business week');
  const lines = app.summary.getByRole('listitem');
  // Two bundles of a shirt and trousers make four lines. Removing one shirt takes its trousers
  // along, which leaves two.
  await expect(lines).toHaveCount(4);
  await app.button('Remove Shirt').first().click();
  await expect(lines).toHaveText([/Shirt/, /Trousers/]);
  await app.press('Book now');
  await app.chooseTime('Scheduling', '10:00 AM');
  await expect(app.step).toHaveText('Payment');

  // The payment step already shows the old total, so the customer pays 47 for a booking that now
  // costs 48.
  await backend.patch('Items', 'Booking fee', { RetailPrice: 3 });
  // The reply that would report the refund is lost, so the page has to learn of it in another way.
  await backend.dropReply({ path: 'CustomerApp/InsertTransaction', times: 1 });
  await app.card.payWith();
  await expect(app.page.getByText('your payment has been refunded')).toBeVisible();
  await expect(app.step).toHaveText('Select items');

  // Nothing is left of the first choice, so the bundle is added once more.
  await app.addItems('Business week');
  await app.press('Book now');
  await app.chooseTime('Scheduling', '10:00 AM');
  await app.card.payWith();
  await app.expectBooked();
  // The stale 47 is paid and returned, then 48 is paid: 47 - 47 + 48 = 48, which leaves nothing
  // due on the one sale.
  expect(await backend.charges()).toMatchObject([{ amount: 47 }, { amount: -47 }, { amount: 48 }]);
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0 }]);
});

test('a booking of discounts alone is refused, and one that comes to nothing is free', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, AutoSelectStaff: true });
  // A negative price makes this item a discount. The two items come to -10 + 8 = -2, and the
  // booking fee of 2 brings the total to 0. Without the second item it is -8, which is refused.
  await backend.patch('Items', 'Hem trousers', { RetailPrice: -10 });
  await backend.patch('Items', 'Take in waist', { RetailPrice: 8 });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await app.addItems('Hem trousers');
  await app.press('Book now');
  await app.chooseTime('Scheduling', '10:00 AM');
  await expect(app.page.getByText('The total of a booking cannot be negative.')).toBeVisible();
  await expect(app.step).toHaveText('Select items');

  await app.addItems('Take in waist');
  await app.press('Book now');
  await app.chooseTime('Scheduling', '10:00 AM');
  // ChargeInAdvance is on, yet with nothing to pay the wizard asks for no card, and the sale is
  // stored without a payment.
  await app.press('Confirm booking');
  await app.expectBooked();
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, Payments: [] }]);
});

test('who is exempt pays no tax on what they chose before logging in, and sees when the store has changed that', async ({
  backend,
  visit,
}) => {
  // The preference is kept per store, as JSON within the contact, and says the opposite: an exempt
  // customer has UseTransactionTaxes false.
  const exempt = (isExempt: boolean) => {
    const preference = { StoreId: backend.storeId, UseTransactionTaxes: !isExempt };
    return backend.patch('Contacts', 'Alice Morgan', { Preferences: JSON.stringify([preference]) });
  };
  await exempt(true);
  // With the tax on top of the price, an exemption changes the total: 24.00 without tax, 26.40
  // with it.
  await backend.patch('Taxes', 'GST', { IsInclusive: false });
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, AutoSelectStaff: true });
  const app = await visit(`booking/${backend.storeId}`);
  const book = async () => {
    await app.addItems('Hem trousers');
    await app.press('Book now');
    await app.chooseTime('Scheduling', '10:00 AM');
  };
  // Nobody is logged in yet, so the tax is still included.
  await book();
  await expect(app.wizard).toContainText('$26.40');
  await app.press('Login here');
  await app.logIn(customerLogIn(backend), backend.password);
  // The log-in keeps the items and the time and goes on to the payment, but the total has to be
  // worked out again for this customer.
  await expect(app.step).toHaveText('Payment');
  await expect(app.wizard).toContainText('$24.00');

  // The exemption ends while the page still shows 24.00, so that payment no longer fits and is
  // refunded.
  await exempt(false);
  await app.card.payWith();
  await expect(app.page.getByText('your payment has been refunded')).toBeVisible();
  await book();
  await app.card.payWith();
  await app.expectBooked();
  expect(await backend.charges()).toMatchObject([{ amount: 24 }, { amount: -24 }, { amount: 26.4 }]);
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, Payments: [{ Amount: 26.4 }] }]);
});
