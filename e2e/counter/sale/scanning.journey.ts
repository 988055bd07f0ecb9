/*
 * Sends scans and typing to the till in awkward moments: over a dialog, into a half-typed search,
 * on the pay page, and while a lookup is pending. A scan arrives as keys ending in Enter, so a
 * focused button could take it for a press. The tests check that the code is looked up when the
 * cart can take it, or else named in a toast. In the last group the backend's replies are held,
 * which fixes the order of events.
 */
import { expect, test } from '../../fixtures';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { scan } from '../../scanner';
import { CEDAR_HANGER, LINT_ROLLER } from './shop';

/**
 * Milliseconds between keys, slow enough to count as a person typing and not as a scanner.
 */
const BY_HAND = { delay: 65 };

test('codes that are scanned over a dialog press nothing there, and are looked up after it', async ({
  page,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await till.grid.tile('Suit').click();
  await till.grid.choice('2 piece').click();
  // With the focus here, the Enter of a scan would choose Dry clean if it got through to the
  // dialog.
  await till.grid.choice('Dry clean').focus();
  for (const code of [LINT_ROLLER, CEDAR_HANGER]) {
    await scan(page, code);
    await expect(shell.toast(code)).toContainText('scanned');
  }
  await till.grid.choice('Press only').click();
  // Press only, chosen by hand, is the variant in the cart, and both waiting codes have been
  // looked up since the dialog closed.
  for (const item of ['Press only', 'Lint roller', 'Cedar hanger']) await expect(till.cart.line(item)).toHaveCount(1);

  await page.setViewportSize({ width: 375, height: 740 });
  await scan(page, CEDAR_HANGER);
  await page.getByRole('button', { name: 'Show the cart' }).click();
  // The second hanger raises the quantity of the existing line and does not start another.
  await expect(till.cart.line('Cedar hanger')).toHaveText(/2\s*x Cedar hanger/);
});

test('the next order is scanned while one is open', async ({ page, backend, signIn, shell, history }) => {
  // Added one after the other, so the shirt is in the first order and the skirt in the second,
  // which is scanned as 0002.
  for (const item of ['Shirt', 'Skirt']) await backend.addOrder({ lines: [{ item }], state: 'ready' });
  await signIn();
  await history.open();
  await history.search('1');
  const order = new TransactionDialog(page);
  await expect(order.line('Shirt')).toBeVisible();
  await scan(page, '0002');
  await expect(shell.toast('0002 was scanned.')).toBeVisible();
  // Closing the open order is what lets the waiting code through, and the second order opens by
  // itself.
  await order.close();
  await expect(order.line('Skirt')).toBeVisible();
});

test('a scan into a half-typed search finds its item alone', async ({ page, signIn, till }) => {
  await signIn();
  const box = await till.cart.search('');
  await box.click();
  for (const code of [LINT_ROLLER, CEDAR_HANGER]) {
    // These letters are still in the search box when the scan comes. They must neither join the
    // code nor find an item of their own.
    await page.keyboard.type('ali', BY_HAND);
    await scan(page, code);
  }
  await expect(till.cart.lines).toHaveText([/Lint roller/, /Cedar hanger/]);
});

test('Enter takes the customer who is found alone, and leaves several on the list', async ({
  page,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await (await till.cart.search('')).click();
  // Enough letters to leave a single match, which Enter may take.
  await page.keyboard.type('alice m', BY_HAND);
  await page.keyboard.press('Enter');
  await expect(till.cart.customer).toContainText('Alice Morgan');

  await (await till.cart.search('')).click();
  // Both Alice and Ben match this, so Enter must not pick one for the cashier.
  await page.keyboard.type('04', BY_HAND);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('option')).toContainText(['Alice Morgan', 'Ben Carter']);
  await expect(shell.toast('Nothing found')).toBeHidden();
  await page.keyboard.type('zed quo', BY_HAND);
  await page.keyboard.press('Enter');
  // The toast names the new words alone, so they replaced the 04 and were not added to it.
  await expect(shell.toast('Nothing found for zed quo')).toBeVisible();
  await expect(page.getByRole('option', { name: 'Add new contact' })).toBeVisible();
});

test('an amount that is typed on the pay page is the amount, and a scan there is none', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  await signIn();
  await till.grid.pick('Coat');
  await till.cart.pay();
  await expect(till.pay.amount).toHaveValue('28.00');
  // No field is clicked first: digits typed on the page go to the amount and replace the 28.00.
  await page.keyboard.type('12.5', BY_HAND);
  await expect(till.pay.amount).toHaveValue('12.5');
  await till.pay.cash();
  // 28.00 - 12.50 = 15.50.
  await expect(till.pay.amount).toHaveValue('15.50');
  // The Enter of a scan would press this button if it were treated as an ordinary key.
  await till.pay.button('Add customer').focus();
  await scan(page, LINT_ROLLER);
  await expect(till.cart.lines).toHaveText([/Coat/, /Lint roller/]);
  await till.cart.pay();
  // 28.00 for the coat and 5.50 for the roller, less the 12.50 already paid, is 21.00. The scanned
  // digits did not become an amount.
  await expect(till.pay.amount).toHaveValue('21.00');
  await page.keyboard.type('alice m', BY_HAND);
  await page.keyboard.press('Enter');
  await expect(till.cart.customer).toContainText('Alice Morgan');
  // Taking a part payment and adding a customer have not saved a sale yet.
  expect(await backend.sales()).toEqual([]);
});

test('what waits for the next sale is named when nobody will look it up any more', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  await signIn();
  // Two ways of leaving the summary without starting the next sale. They are functions, so each
  // runs in its own round.
  for (const leave of [() => shell.switchUser(), () => shell.goTo('transactionhistory')]) {
    // Switching users in the first round ends at the PIN pad, so the second has to sign in again.
    if (await pinPad.root.isVisible()) await pinPad.enter(backend.users.owner.pin);
    await till.grid.pick('Shirt');
    await till.cart.pay();
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible();
    // The sale is paid but not finished, so the code waits for the next one.
    await scan(page, LINT_ROLLER);
    await expect(shell.toast(`${LINT_ROLLER} was scanned.`)).toBeVisible();
    await leave();
    await expect(shell.toast(`${LINT_ROLLER} was not looked up. Please scan it again.`)).toBeVisible();
  }
});

test('goods that are scanned on the pay page are in the sale, whatever is pressed on the way to the cart', async ({
  page,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await till.grid.pick('Shirt');
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  // Adds a listener in the page that clicks Tools after any Enter. It listens in the capture phase
  // to hear the key early, and the timeout delays the click until the key's own handling is over.
  // The scan's way to the cart is thus crossed by another navigation.
  await shell.menuEntry('Tools').evaluate((entry: HTMLElement) => {
    const press = ({ key }: KeyboardEvent) => key === 'Enter' && setTimeout(() => entry.click());
    addEventListener('keydown', press, { capture: true });
  });
  await scan(page, CEDAR_HANGER);
  await page.waitForURL(/tools/);
  await shell.visit('transact/cart');
  // The hanger reached the sale although the page went to Tools instead.
  await expect(till.cart.lines).toHaveText([/Shirt/, /Cedar hanger/]);
});

test.describe('with the customers at the back-end', () => {
  // Without customers on the device a card has to be looked up at the backend, where the reply can
  // be held.
  test.use({ company: { cacheContacts: false } });

  test('whoever is chosen while a card is still looked up stays the customer', async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    await signIn();
    await backend.hold({ path: 'Contacts/FindContactsBySearchableId' });
    await scan(page, 'C1001');
    await expect(shell.toast('C1001 is still being looked up.')).toBeVisible();
    // Made while the lookup is pending, so this later choice by hand has to win over the card.
    await till.cart.chooseCustomer('Ben Carter');
    await backend.release();
    // The late customer is reported by name and not put on the sale.
    await expect(shell.toast('Alice Morgan was found too late for that sale.')).toBeVisible();
    await expect(till.cart.customer).toContainText('Ben Carter');
  });

  test('a card that is found after the sale does not go on the next one', async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    await signIn();
    await till.grid.pick('Shirt');
    await backend.hold({ path: 'Contacts/FindContactsBySearchableId' });
    await scan(page, 'C1001');
    await till.cart.pay();
    await till.pay.cash();
    // Waits until the sale is paid before the reply is let go, so that it is certain to come too
    // late.
    await expect(till.summary.title).toBeVisible();
    await backend.release();
    await expect(shell.toast('Alice Morgan was found too late for that sale.')).toBeVisible();
    await till.summary.finish();
    // The check is made after Finish, when a customer kept from the late reply would appear on the
    // new sale.
    await expect(till.cart.customer).toBeHidden();
  });
});
