/*
 * Drives the till's cart in a browser, on wide and phone screens, and checks the results on
 * screen, in the backend's saved sales and in the rows kept on the device. Records that a test
 * depends on are patched through the backend fixture before signing in, so the app starts with
 * them. The page objects then do the clicking and scanning. Checks for something hidden or absent
 * tend to follow one for something visible, because they would also pass on a page that is not
 * drawn yet.
 */
import type { Locator } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { localRows } from '../../local-rows';
import { expectAccessible } from '../../screen-checks';
import { ringUp } from '../checkout/sales';
import { CEDAR_HANGER, LINT_ROLLER } from './shop';

test("the cashier chooses between a customer's preference and the group's", async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  for (const [contact, book] of [
    ['Daniel Okafor', 'Corporate'],
    ['Seaview Hotel', 'Hospitality'],
  ]) {
    // Preferences are a JSON string with a price book per store, so the id of the book has to be
    // looked up first. Daniel gets Corporate and the hotel gets Hospitality, which gives the
    // dialog two different answers to offer.
    const { PriceBookId } = await backend.record('PriceBooks', book);
    await backend.patch('Contacts', contact, {
      Preferences: JSON.stringify([{ StoreId: backend.storeId, PriceBookId }]),
    });
  }
  // These three shirts are the "Uncollected items 3" that is expected once the customer is chosen.
  await backend.addOrder({ customer: 'Daniel Okafor', lines: [{ item: 'Shirt', quantity: 3 }] });
  await signIn();
  // The tile is seen before a customer is chosen, so its absence later can be put down to the
  // price book.
  await expect(till.grid.tile('Jumper')).toBeVisible();

  await till.cart.chooseCustomer('Daniel Okafor');
  await expect(page.getByRole('dialog', { name: 'Select preference' })).toContainText('Seaview Hotel');
  await shell.answer('Daniel Okafor');
  await expect(page.getByRole('button', { name: 'Customer details' })).toContainText(/Uncollected items\s*3/);
  // This count is read once, without retrying. It can be, since the uncollected items are already
  // on screen.
  expect(await backend.calls('contacts/GetContactDetailsById')).toHaveLength(1);
  await expect(page.getByRole('button', { name: 'Remove price book Corporate' })).toBeVisible();
  await expect(till.grid.tile('Jumper')).toBeHidden();
  await till.grid.pick('Shirt');
  await expect(till.cart.line('Shirt')).toContainText('$5.00');

  await expectAccessible(page, 'transaction-step-one');

  // The event goes to the window, as it does when a browser window regains focus. The question
  // about the price book is answered after it.
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await shell.answer('Unselect price book');
  await expect(till.grid.tile('Jumper')).toBeVisible();
  // Dropping the price book brings the Jumper tile back, while the shirt already in the cart still
  // comes to $5.00.
  await expect(till.cart.total).toHaveText('$5.00');
});

test('a sale with a note and a discount is parked, online and offline @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await till.cart.scan(CEDAR_HANGER);
  await page.getByRole('button', { name: 'Add a preset note' }).click();
  await page.getByRole('checkbox', { name: 'Light starch' }).check();
  await shell.answer('Done');
  await page.getByRole('button', { name: 'Surcharge / Discount' }).click();
  await expect(page.getByRole('button', { name: 'Welcome offer' })).toBeDisabled();
  await page.getByRole('button', { name: 'Staff 25%' }).click();
  // A quarter off leaves $9.00, so the hanger was $12.00 before: 12 x 0.75 = 9.
  await expect(till.cart.total).toHaveText('$9.00');

  await till.cart.saleMenu('Park / Hold');
  await expect(till.cart.lines).toHaveCount(0);
  // Shared by both checks, so a sale parked offline must carry the same status as one parked
  // online.
  const parked = { TransactionStatuses: [{ Status: 10 }] };
  // A discount is stored as a negative percentage. Matching against an array also fixes its
  // length, so exactly one sale may have been saved.
  expect(await backend.sales()).toMatchObject([{ ...parked, Notes: 'Light starch', SurchargeDiscountPercentage: -25 }]);

  await backend.goDown();
  // The second sale must not start before the app has noticed the lost connection, or it could
  // still be parked online. That may take longer than the default wait.
  await expect(shell.offlineBanner).toBeVisible({ timeout: 15_000 });
  await till.cart.scan(LINT_ROLLER);
  await expect(till.cart.lines).toHaveCount(1);
  await till.cart.saleMenu('Park / Hold');
  await expect(till.cart.lines).toHaveCount(0);
  const rows = await localRows(page, backend.storeId, 'Transactions');
  // The filter leaves out rows with another sync status, and one row must remain: the sale parked
  // offline. Its prefix is digits, a dot, digits, a capital and one more word character, as in
  // 12.345A7.
  expect(rows.filter((row) => row['SyncStatus'] === 'Sync')).toMatchObject([
    { ...parked, TransactionDetails: [{ OfflinePrefix: expect.stringMatching(/^\d+\.\d+[A-Z]\w$/) }] },
  ]);
});

test('a new sale has the default customer, and takes a group and another type', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const { ContactId } = await backend.record('Contacts', 'Priya Patel');
  await backend.patch('Companies', backend.companyId, { CacheContacts: false });
  await backend.patch('Registers', 'Front counter', { DefaultCustomerId: ContactId });
  await signIn();
  await expect(till.cart.customer).toContainText('Priya Patel');
  // Nobody chose this price book by hand: it comes with the default customer.
  await expect(page.getByRole('button', { name: 'Remove price book Corporate' })).toBeVisible();

  await till.cart.saleMenu('Link to "Group Contact"', 'Seaview Hotel');
  await expect(page.getByRole('img', { name: 'Group: Seaview Hotel' })).toBeVisible();
  await till.cart.saleMenu('Transaction type', 'Booking');
  await till.cart.scan(LINT_ROLLER);
  // The pay button takes its wording from the transaction type chosen above.
  await expect(till.cart.payButton).toContainText('Create Booking');
  await till.cart.pay();
  await expect(shell.toast('Booking has not been scheduled.')).toBeVisible();
});

test('a default customer who was deleted comes onto no further sale', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  // The whole record is kept because the PUT below sends it back complete, with just the deletion
  // flag changed.
  const priya = await backend.record('Contacts', 'Priya Patel');
  await backend.patch('Registers', 'Front counter', { DefaultCustomerId: priya['ContactId'] });
  await signIn({ at: 'pin' });
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.cart.customer).toContainText('Priya Patel');
  // She is deleted while she is already on the open sale, so the till has to drop her when the
  // next one begins.
  await backend.call('PUT', 'Contacts/1', { ...priya, IsDeleted: true });
  await till.cart.scan(LINT_ROLLER);
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await expect(till.cart.customer).toBeHidden();

  // A reload makes the app start afresh, which tests that she does not return from the register's
  // settings either.
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await expect(page).toHaveURL(/transact\/cart/);
  await shell.goTo('settings/registers');
  await page.getByRole('checkbox', { name: 'Remind employee' }).check();
  await page.getByRole('button', { name: 'Save' }).click();
  // Polling waits until the save has reached the backend. The register is saved here with a
  // default customer who no longer exists, and that must not bring her back.
  await expect.poll(() => backend.record('Registers', 'Front counter')).toMatchObject({ ClockoutReminder: true });
  await shell.goTo('transact/cart');
  await till.cart.scan(LINT_ROLLER);
  // Waiting for the line proves that the cart is drawn and a sale has begun, without which the
  // hidden customer would prove nothing.
  await expect(till.cart.lines).toHaveCount(1);
  await expect(till.cart.customer).toBeHidden();
});

test.describe('with card processors', () => {
  // Applies to this group alone; the other tests keep the usual company.
  test.use({ company: { cardMethods: true } });

  test('a scanned referrer joins the customer, whose card lists what they pay with', async ({
    page,
    backend,
    signIn,
    till,
  }) => {
    await backend.patch('Contacts', 'Ben Carter', { ContactType: 20 });
    const { ContactId } = await backend.patch('Contacts', 'Alice Morgan', { Notes: 'No starch' });
    await backend.add('StoredCards', { Brand: 'visa', Month: 4, Year: 2031, Holder: ContactId, Last4: '1111' });
    await signIn();
    // The same kind of scan has two outcomes: the first code finds Alice and makes her the
    // customer, the second finds Ben while she is there and makes him her referrer.
    await till.cart.scan('C1001');
    await expect(till.cart.customer).toContainText('Alice Morgan');
    await till.cart.scan('C1002');
    // A locator is resolved anew at each check, so one constant serves for both visible and
    // hidden.
    const badge = page.getByRole('img', { name: 'Referred by Ben Carter' });
    await expect(badge).toBeVisible();
    await till.cart.saleMenu('Remove referrer');
    await expect(badge).toBeHidden();

    await page.getByRole('button', { name: 'Customer details' }).click();
    await expect(page.getByRole('dialog')).toContainText(/First name:\s*Alice.*Saved card:.*1111/);
  });
});

// With 0 the mouse button goes down before the first key of the code, with 1 between the first key
// and the second.
for (const keysBefore of [0, 1]) {
  test(`Finish and Pay, with ${keysBefore} keys of a scan typed before, leave it whole`, async ({
    page,
    signIn,
    till,
  }) => {
    const scanAndPress = async (code: string, button: Locator) => {
      // The position is measured and the mouse moved there beforehand, so that nothing but the
      // press itself falls in among the keys.
      const { x, y } = (await button.boundingBox()) ?? { x: 0, y: 0 };
      await page.mouse.move(x + 20, y + 20);
      // Each key is wrapped in a function, so nothing is pressed until the list is complete.
      const steps = [...code, 'Enter'].map((key) => () => page.keyboard.press(key));
      // Inserts the press and the release without removing a key. For a code 123 and one key
      // before, the order is 1, down, up, 2, 3, Enter.
      steps.splice(
        keysBefore,
        0,
        () => page.mouse.down(),
        () => page.mouse.up(),
      );
      // A scanner waits for nothing.
      await Promise.all(steps.map((step) => step()));
    };
    await signIn();
    await ringUp(till, 'Shop', ['Garment bag']);
    await till.pay.button('Cash').click();
    await expect(page.getByRole('button', { name: 'Finish' })).toBeEnabled();

    // Finish ends the paid sale in the middle of the scan, and the code must still arrive whole in
    // the new cart.
    await scanAndPress(LINT_ROLLER, page.getByRole('button', { name: 'Finish' }));
    await expect(till.cart.lines).toContainText(['Lint roller']);
    // Here Pay is pressed during the scan. The hanger must join the roller, not get lost on the
    // way to the pay page.
    await scanAndPress(CEDAR_HANGER, till.cart.payButton);
    await expect(till.cart.lines).toContainText(['Lint roller', 'Cedar hanger']);
  });
}

test('a register without a layout shows what is left to set up', async ({ page, backend, signIn, till }) => {
  // Layouts are a JSON string, so an empty list is written as text.
  await backend.patch('Registers', 'Front counter', { Layouts: '[]' });
  await signIn();
  await expect(page.getByRole('heading', { name: 'Your store is not fully setup' })).toBeVisible();
  // The store has a layout, which this register does not show.
  await expect(page.getByRole('listitem').filter({ hasText: 'Navigate to' }).last()).toHaveClass('done');
  // A string given to toHaveClass is compared with the whole class attribute, so this step must
  // not be marked as done.
  await expect(page.getByText('Create a new layout and add it to your register')).not.toHaveClass('done');
  await expect(till.cart.pane).toBeHidden();
});

test('a phone shows the grid or the cart', async ({ page, signIn, shell, till }) => {
  // Set before signing in, so the app is laid out for a narrow screen from the start.
  await page.setViewportSize({ width: 375, height: 740 });
  await signIn();
  await till.grid.pick('Shirt');
  // Picking an item leaves the grid in place; the cart opens from the toast.
  await expect(till.cart.pane).toBeHidden();

  await shell.toast('Item added to the cart').getByRole('button', { name: 'View cart' }).click();
  await expect(till.cart.line('Shirt')).toBeVisible();
  await expect(till.grid.pane).toBeHidden();
  await expect(page.getByLabel('Invoice notes')).toBeHidden();

  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(till.grid.pane).toBeVisible();
  // The button counts what is in the cart, here the one shirt.
  await expect(page.getByRole('button', { name: 'Show the cart' })).toContainText('1');
});
