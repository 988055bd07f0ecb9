/*
 * Journeys through the register settings: a register is made or changed, saved, and then checked
 * both in the backend's record and in what the till does with it. The record keeps many settings
 * as JSON text, so several checks compare strings. Deleting depends on state built up earlier in a
 * test: an active register and one with payments are refused, and an unused one goes.
 */
import { LocalKey } from '@core/databases/local-key';
import { localRows } from '../../local-rows';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { expectAccessible } from '../../screen-checks';
import { expect, test } from './settings-test';

/**
 * Fields of a register that hold JSON text. The split takes any run of white space, so the line
 * break in the list does no harm.
 */
const TEXTS = `Layouts Actions AddOns OutsourcingSettingsJson QuickActionSettingsJson PaymentMethods ExtraFields
  SurchargeDiscountLabels ProcessLabels DueDateTimeDelay PickupDateTimeDelay DeliveryDateTimeDelay`.split(/\s+/);

test('a new till offers its payment methods in the order dragged, also after a restart @main', async ({
  page,
  backend,
  pinPad,
  settings,
  shell,
  signIn,
  till,
}) => {
  await signIn({ at: 'settings/registers' });
  await settings.addNamed('Till 2');
  await settings.openTab('Feature controls');
  await settings.pick('Add Layout', 'Shop');
  await settings.pick('Add payment method', 'Cash');
  await settings.pick('Add payment method', 'Card');
  const entries = page.getByRole('list', { name: 'Payment methods of the register' }).getByRole('listitem');
  // Cash was added first, so it is the entry that gets the float of 150; Card has none.
  await entries.first().getByRole('spinbutton').fill('150');
  await entries.last().getByText('Card').hover();
  await page.mouse.down();
  // Card is already held by the mouse when the first entry is measured. The pointer then moves in
  // ten steps, because a drag needs a series of moves, not one jump. A box that cannot be measured
  // is null, which the fallback turns into 0.
  const top = await entries.first().boundingBox();
  await page.mouse.move((top?.x ?? 0) + 60, (top?.y ?? 0) + 5, { steps: 10 });
  await page.mouse.up();
  await expect(entries).toHaveText([/Card/, /Cash/]);
  // The placeholder is there until the drop has finished. Using the keyboard before that could act
  // on a list still moving.
  await expect(page.locator('.cdk-drag-placeholder')).toHaveCount(0);
  // The same order can be changed by key: down puts Card last, up brings it back to the top. Focus
  // must stay on the button between the two, since the second key goes to whatever has the focus.
  await entries.getByRole('button', { name: 'Move Card', exact: true }).press('ArrowDown');
  await expect(entries.last()).toContainText('Card');
  await expect(entries.getByRole('button', { name: 'Move Card', exact: true })).toBeFocused();
  await page.keyboard.press('ArrowUp');
  await expect(entries.first()).toContainText('Card');
  // The float has moved along with Cash and did not stay at the first place.
  await expect(entries.last().getByRole('spinbutton')).toHaveValue('150.00');
  await expectAccessible(page, 'registers-details');
  await settings.save();

  const [card, cash] = await Promise.all(['Card', 'Cash'].map((name) => backend.record('PaymentMethods', name)));
  // The expected text follows the dragged order, Card before Cash. A method without a float is
  // stored with 0.
  const PaymentMethods = JSON.stringify([
    { PaymentMethodId: card['PaymentMethodId'], CashFloat: 0 },
    { PaymentMethodId: cash['PaymentMethodId'], CashFloat: 150 },
  ]);
  // Each of the fields must be sent as text that starts with a bracket or a brace, so not as an
  // object, null or an empty string.
  const everyText = Object.fromEntries(TEXTS.map((text) => [text, expect.stringMatching(/^[[{]/)]));
  // Exactly two calls are allowed: one creates the register by name, the other saves everything.
  // PaymentMethods stands after the spread so that its exact text replaces the loose pattern.
  expect(await backend.calls('Registers')).toMatchObject([
    { method: 'POST', body: { Name: 'Till 2' } },
    { method: 'PUT', body: { ...everyText, PaymentMethods } },
  ]);

  await page.getByRole('button', { name: /^Activate/ }).click();
  await expect(page.getByText('(Active)')).toBeVisible();
  const { RegisterId } = await backend.record('Registers', 'Till 2');
  // The active register is also kept in the browser's own database, which may be written a little
  // after the page shows it as active; hence the poll.
  await expect
    .poll(() => localRows(page, 'LocalDb', 'Local'))
    .toContainEqual({ Key: LocalKey.CurrentRegisterId, Value: RegisterId });
  await settings.delete('Till 2');
  await expect(shell.toast('Cannot delete the active register')).toBeVisible();

  // Takes a sale up to the payment page and compares the whole row of buttons, so an extra method
  // or another order fails.
  const expectCardThenCash = async () => {
    await till.grid.pick('Cedar hanger');
    await till.cart.pay();
    await expect(till.pay.root.getByRole('group', { name: 'Payment methods' }).getByRole('button')).toHaveText([
      /Card/,
      /Cash/,
    ]);
  };
  await shell.goTo('transact/cart');
  await expectCardThenCash();
  // Leaves the unfinished payment first. After the reload the till asks for a PIN, and the order
  // must come out the same.
  await shell.goTo('transact/cart');
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await expectCardThenCash();
});

test("a saved register's customer, due date and quick actions take effect at once", async ({
  page,
  backend,
  settings,
  shell,
  signIn,
  till,
}) => {
  // Empties the due date offset beforehand, so that the date at the end can only come from the
  // switch set in this test.
  await backend.patch('Registers', 'Front counter', { DueDateTimeDelay: '{}' });
  await signIn({ at: 'settings/registers', register: 'Front counter' });
  const hasDefault = page.getByRole('checkbox', { name: 'Set default customer for transactions' });
  // The first click opens a dialog that is then cancelled, and the box must end up unticked. A
  // plain click makes no claim about the box, whereas check() would insist on it being ticked.
  await hasDefault.click();
  await settings.dialog.getByRole('combobox').waitFor();
  await page.keyboard.press('Escape');
  await expect(hasDefault).not.toBeChecked();
  await hasDefault.click();
  await settings.dialog.getByRole('combobox').fill('Alice');
  await page.getByRole('option', { name: 'Alice Morgan' }).click();
  await expect(settings.editor).toContainText('Default customer: Alice Morgan');

  await settings.openTab('Due date/time');
  await page.getByRole('switch', { name: 'Default due date/time offset' }).click();
  await page.getByRole('spinbutton', { name: 'days' }).fill('2');
  await settings.openTab('Quick action buttons');
  await page.getByRole('checkbox', { name: 'Show "Void transaction" button' }).uncheck();
  await settings.save();

  await shell.goTo('transact/cart');
  await expect(till.cart.customer).toContainText('Alice Morgan');
  await till.grid.pick('Coat');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  const [{ DueDateTime }] = await backend.sales<{ DueDateTime: string }>();
  // setDate carries over the end of a month: two days after 30 January is day 32, which becomes 1
  // February. Only the day is compared, so the time of the sale does not matter.
  const inTwoDays = new Date();
  inTwoDays.setDate(inTwoDays.getDate() + 2);
  expect(new Date(DueDateTime).toDateString()).toBe(inTwoDays.toDateString());

  await new TransactionDialog(page).open('Alice Morgan');
  const quickActions = page.getByRole('group', { name: 'Quick actions' });
  // Duplicate is awaited first to show that the group is there; otherwise the hidden check could
  // pass before any button is drawn.
  await expect(quickActions.getByRole('button', { name: 'Duplicate' })).toBeVisible();
  await expect(quickActions.getByRole('button', { name: 'Void transaction' })).toBeHidden();
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('a removed outsource store is no longer the default; a register with payments stays', async ({
    page,
    backend,
    settings,
    shell,
    signIn,
  }) => {
    // The null is stored as 0 after a save, although this test never touches the field on the
    // page.
    await backend.patch('Registers', 'Fitting room', { DueDateSummaryPopupTimeoutSecs: null });
    await backend.addOrder({ lines: [{ item: 'Shirt' }], state: 'paid' });
    await signIn({ at: 'settings/registers', register: 'Front counter' });
    await settings.select('Fitting room');
    await settings.openTab('Outsourcing');
    await settings.pick('Add outsource store', 'Northside');
    await settings.pick('Set default outsourcing store', 'Northside');
    await expect(settings.editor).toContainText('Default outsource store: Northside');
    // Removing the store must empty both the list and the default; a default left behind would
    // point to a store no longer offered.
    await page.getByRole('button', { name: 'Remove Northside' }).click();
    await settings.save();
    expect(await backend.record('Registers', 'Fitting room')).toMatchObject({
      OutsourcingSettingsJson: '{"Controller":"OutsourcingSettings","StoreIds":[],"DefaultStoreId":""}',
      DueDateSummaryPopupTimeoutSecs: 0,
    });

    // The register signed in to cannot be deleted while it is active. Activating a spare one first
    // brings out the other refusal, the one about payments, which comes after the confirmation.
    await settings.addNamed('Spare');
    await page.getByRole('button', { name: /^Activate/ }).click();
    await settings.delete('Front counter');
    await shell.answer('Yes, delete register');
    await expect(shell.toast('Register has been used to make some payments')).toBeVisible();
    await expect(settings.row('Front counter')).toBeVisible();
  });
});

test('the printer, delivery and add-on settings are stored, and an unused register can go', async ({
  page,
  backend,
  settings,
  shell,
  signIn,
}) => {
  await signIn({ at: 'settings/registers' });
  await settings.addNamed('Van');
  await settings.openTab('Pickup / Delivery');
  // The emptied field is on another tab than the one saved from. The refused save has to lead back
  // to it and give it the focus.
  await page.getByLabel('Default delivery duration').fill('');
  await settings.openTab('Open drawer - printer');
  // End chooses the last printer interface in the list, which is stored as 2.
  await page.getByRole('combobox', { name: 'Printer interface' }).press('End');
  await page.getByLabel('IP Address').fill('10.0.0.7');
  await settings.editor.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(shell.toast('Please enter all required data')).toBeVisible();

  await expect(page.getByLabel('Default delivery duration')).toBeFocused();
  await page.getByLabel('Default delivery duration').fill('45');
  await page.getByRole('checkbox', { name: 'Enforce pickup allocation' }).check();
  await settings.openTab('Feature controls');
  await page.getByRole('radio', { name: 'Select add-ons' }).click();
  await page.getByRole('button', { name: 'Add Add-on' }).click();
  await page.getByRole('menuitem').first().click();
  await settings.save();
  // The pattern for AddOns accepts a list of exactly one quoted entry, as a comma would break the
  // match.
  expect(await backend.record('Registers', 'Van')).toMatchObject({
    CashDrawerConnectedToPrinterInterface: 2,
    CashDrawerConnectedToPrinter: '10.0.0.7',
    DeliveryDefaultDuration: 45,
    EnforcePickupAllocation: true,
    AddOns: expect.stringMatching(/^\["[^,]+"\]$/),
  });

  await settings.openTab('Feature controls');
  await page.getByRole('radio', { name: 'Include all add-ons' }).click();
  await settings.save();
  // Including all add-ons is stored as an empty list, so the one chosen earlier has to be gone.
  expect(await backend.record('Registers', 'Van')).toMatchObject({ AddOns: '[]' });

  await settings.delete('Van');
  await shell.answer('Yes, delete register');
  await expect(settings.row('Van')).toBeHidden();
  expect(await backend.records('Registers')).not.toContainEqual(expect.objectContaining({ Name: 'Van' }));
});
