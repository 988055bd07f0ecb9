/*
 * Journeys through the payment method settings, which check a change three ways: on the page, in
 * the record the backend stores and, where it matters, by paying with the method. Some tests make
 * the backend refuse or hold a request, to show what the page does with a half-finished set-up.
 * Each test starts by signing in on the settings page, and anything that changes how the backend
 * answers is arranged before the click that sends the request.
 */
import { refuseLateWindows } from '../../late-windows';
import { CardEntry } from '../../pages/card-entry';
import { expectCharged, ringUp, TOTAL } from '../../payments/card-sale';
import { expectAccessible } from '../../screen-checks';
import { expect, test } from './settings-test';

const PROCESSORS = 'Online / Terminal payments';

test('a new loyalty method books points, and can then not be deleted @main', async ({
  page,
  backend,
  settings,
  shell,
  signIn,
  till,
}) => {
  await signIn({ at: 'settings/paymentmethods' });
  await settings.addNamed('Club card');
  await settings.addToRegister();
  await page.getByRole('radio', { name: 'Loyalty' }).click();
  await page.getByLabel('Loyalty points collect ratio').fill('2');
  // Nobody picks a contact type here, so Customer has to be filled in by the page.
  await expect(page.getByRole('combobox', { name: 'Contact type' })).toHaveText('Customer');
  await settings.save();

  await shell.goTo('transact/cart');
  await ringUp(till, 'Ben Carter');
  await till.pay.by('Club card');
  await expect(till.summary.title).toBeVisible();
  // A ratio of 2 books two points for each unit of the sale's total. The 400 is an entry the
  // customer has before this sale, so the new one must come second.
  expect((await backend.ledgers('Ben Carter')).LoyaltyPoints).toMatchObject([{ Points: 400 }, { Points: 2 * TOTAL }]);

  await till.summary.finish();
  await shell.goTo('settings/paymentmethods');
  // The sale above has used the method, which is what makes this delete fail; the row must survive
  // the refusal.
  await settings.delete('Club card');
  await expect(shell.toast("Cannot delete payment method becuase it's used")).toBeVisible();
  await expect(settings.row('Club card')).toBeVisible();
});

test('a method that pays by points keeps its ratio when only looked at, and is not saved without one', async ({
  page,
  backend,
  settings,
  shell,
  signIn,
}) => {
  // A locator is looked up afresh at each use, so this one keeps working after the tab is closed
  // and opened again.
  const ratio = page.getByLabel('Loyalty points spend ratio');
  // Clicks through both sides and ends on spending, the side whose ratio the test reads next.
  // Switching back and forth must not reset that ratio.
  const lookAtCollecting = async () => {
    await settings.openTab('Loyalty');
    for (const side of ['Collect points', 'Spend points']) await page.getByRole('radio', { name: side }).click();
  };
  await signIn({ at: 'settings/paymentmethods' });
  await settings.select('Loyalty points');
  await lookAtCollecting();
  await expect(ratio).toHaveValue('20');
  await settings.save();
  // The save after merely looking must write the same 20 back, not an empty or default ratio.
  expect(await backend.record('PaymentMethods', 'Loyalty points')).toMatchObject({ LoyaltyPointClaimRatio: 20 });

  await settings.openTab('Loyalty');
  // Zero counts as missing: the save is refused with the toast for required data, and the record
  // keeps its 20.
  await ratio.fill('0');
  await settings.editor.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(shell.toast('Please enter all required data')).toBeVisible();
  expect(await backend.record('PaymentMethods', 'Loyalty points')).toMatchObject({ LoyaltyPointClaimRatio: 20 });
});

test.describe('with card methods', () => {
  // The company is a fixture option, so it has to be set for the whole group, before a test in it
  // starts.
  test.use({ company: { cardMethods: true } });

  test('a method is connected to a processor and takes over the online payments', async ({
    page,
    backend,
    settings,
    shell,
    signIn,
    till,
  }) => {
    await signIn({ at: 'settings/paymentmethods' });
    // The icon is found by its name, shopping_cart, which is the text inside the icon element. It
    // marks the method that takes the online payments.
    await expect(settings.row('Pay online')).toContainText('shopping_cart');
    await settings.select('Card');
    await settings.openTab(PROCESSORS);
    await expectAccessible(page, 'payment-method-details');
    await page.getByRole('region', { name: 'Vendaro Pay' }).getByRole('button', { name: 'Connect' }).click();
    await settings.dialog.getByLabel('MerchantAccount').fill('Quay');
    // One filled field is not enough: Done stays disabled while the terminal is still empty.
    await expect(settings.dialog.getByRole('button', { name: 'Done' })).toBeDisabled();
    await settings.dialog.getByLabel('TerminalId').fill('T-9');
    await shell.answer('Done');
    // The questions come one after another: first whether the method should take the online
    // payments, then for which register. Answering them in another order would wait for a button
    // that is not there yet.
    await shell.answer('Yes, set payment method for Ecommerce & Online');
    await shell.answer('Fitting room');

    await expect(settings.row('Card')).toContainText('shopping_cart');
    await expect(settings.row('Pay online')).not.toContainText('shopping_cart');
    const { RegisterId } = await backend.record('Registers', 'Fitting room');
    // Only one of the two methods holds the online payments afterwards: the old one loses its
    // register as the new one gets it.
    expect(await backend.record('PaymentMethods', 'Pay online')).toMatchObject({ EcommerceRegisterId: null });
    // Processor is JSON text whose Value is itself JSON text, hence the escaped quotes, which
    // String.raw keeps as written. It is compared as a string, so the order of the keys counts
    // too.
    expect(await backend.record('PaymentMethods', 'Card')).toMatchObject({
      EcommerceRegisterId: RegisterId,
      Processor: String.raw`{"Key":"46ac4120-b975-42d8-aea6-a8c7dd270ccb","Value":"[{\"Key\":\"MerchantAccount\",\"Value\":\"Quay\"},{\"Key\":\"TerminalId\",\"Value\":\"T-9\"}]"}`,
    });

    await shell.goTo('transact/cart');
    await ringUp(till);
    await till.pay.by('Card');
    await new CardEntry(page).payWith();
    await expect(till.summary.title).toBeVisible();
    await expectCharged(backend, [TOTAL]);
  });
});

test('Stripe is connected in another window, while another method is being looked at', async ({
  page,
  backend,
  settings,
  shell,
  signIn,
}) => {
  await refuseLateWindows(page);
  await signIn({ at: 'settings/paymentmethods' });
  await settings.select('Card');
  await settings.openTab(PROCESSORS);
  const stripe = page.getByRole('region', { name: 'Stripe' });
  // A reply with status 200 but no body has to be treated as a failure. It is given once, so the
  // next click on Connect gets through.
  await backend.fail({ path: 'StripePayment/ConnectStart', status: 200, body: null, times: 1 });
  await stripe.getByRole('button', { name: 'Connect' }).click();
  await expect(shell.toast('Could not start the Stripe connection.')).toBeVisible();
  // Only the page itself may be left after a failed start. This is polled because a window may
  // take a moment to close.
  await expect.poll(() => page.context().pages()).toHaveLength(1);

  // Holding the status request keeps the connection pending while the test moves on to another
  // method.
  await backend.hold({ path: 'StripePayment/ConnectionStatus' });
  // The wait starts before the click and is awaited after it; started later, it could miss the
  // window's opening.
  const outside = page.context().waitForEvent('page');
  await stripe.getByRole('button', { name: 'Connect' }).click();
  await expect((await outside).getByText('account is connected')).toBeVisible();
  await expect(stripe).toContainText('Finish connecting in the Stripe window');

  // Cash is on show when the held answer arrives. The result still has to go to Card, the method
  // the connection was started for, and leave Cash without a card icon.
  await settings.select('Cash');
  await backend.release();
  await expect(shell.toast('Card connected with Stripe')).toBeVisible();
  await expect(settings.row('Cash')).not.toContainText('credit_card');
  await settings.select('Card');
  await settings.openTab(PROCESSORS);
  await expect(stripe).toContainText('Connected with Stripe');
  // Reads the record anew at each call, so it can be checked once here and polled at the end.
  const stored = () => backend.record('PaymentMethods', 'Card');
  expect(await stored()).toMatchObject({ Processor: expect.stringContaining('acct_') });

  // The first attempt to disconnect is answered with an error and must be reported; the second,
  // with the same steps, goes through.
  await backend.fail({ path: 'StripePayment/Disconnect', status: 200, body: { Error: 'Not now' }, times: 1 });
  await stripe.getByRole('button', { name: 'Disconnect' }).click();
  await shell.answer('Yes, disconnect');
  await expect(shell.toast('Card could not be disconnected from Stripe.')).toBeVisible();

  await stripe.getByRole('button', { name: 'Disconnect' }).click();
  await shell.answer('Yes, disconnect');
  await expect(stripe).toContainText('Connect with Stripe');
  // Disconnecting clears both fields. The record is polled because the text on the page alone does
  // not show that it has been written.
  await expect.poll(stored).toMatchObject({ StripeUserId: null, Processor: null });
});

test('a method keeps its fee and tipping through a refused online set-up, and can be deleted while unused', async ({
  page,
  backend,
  settings,
  shell,
  signIn,
}) => {
  await signIn({ at: 'settings/paymentmethods' });
  await settings.addNamed('Amex');
  await settings.addToRegister();
  // The item added automatically is saved before the online set-up starts, so that the later
  // failure has something it could wrongly undo.
  await page.getByRole('checkbox', { name: 'Automatically add items' }).check();
  await page.getByRole('combobox', { name: 'Pick an item to add' }).fill('Cedar');
  await page.getByRole('option', { name: 'Cedar hanger' }).click();
  await page.getByRole('checkbox', { name: 'Confirmation before adding items' }).check();
  await settings.save();

  await settings.openTab(PROCESSORS);
  await page.getByRole('region', { name: 'Vendaro Pay' }).getByRole('button', { name: 'Connect' }).click();
  await settings.dialog.getByLabel('MerchantAccount').fill('Quay');
  await settings.dialog.getByLabel('TerminalId').fill('T-9');
  await settings.dialog.getByRole('checkbox', { name: 'Enable tipping' }).check();
  // The refusal hits only the step that makes the method the online one. The tipping choice from
  // the same dialog must be stored all the same.
  await backend.fail({ path: 'paymentMethods/SetForEcommerce', status: 200, body: null });
  await shell.answer('Done');
  await shell.answer('Yes, set payment method for Ecommerce & Online');
  await shell.answer('Fitting room');
  await expect(shell.toast('Unable to setup payment method')).toBeVisible();
  await settings.openTab(PROCESSORS);
  await expect(page.getByRole('switch', { name: 'for Ecommerce and Online payments' })).not.toBeChecked();

  // The item settings are kept as JSON text inside the record, so they are parsed before they can
  // be compared. The item's id is not known here, so any string will do.
  const stored = await backend.record<{ AutoAddItemSettingsJson: string }>('PaymentMethods', 'Amex');
  expect(stored).toMatchObject({ EnableTipping: true, EcommerceRegisterId: null });
  expect(JSON.parse(stored.AutoAddItemSettingsJson)).toMatchObject({
    ItemIds: [expect.any(String)],
    Confirmation: true,
  });

  // No sale has used Amex, so this delete succeeds, unlike that of the loyalty method above.
  await settings.delete('Amex');
  await expect(settings.row('Amex')).toBeHidden();
  expect(await backend.records('PaymentMethods')).not.toContainEqual(expect.objectContaining({ Name: 'Amex' }));
});
