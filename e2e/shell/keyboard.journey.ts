/*
 * Follows the keyboard focus through whole sales, from the PIN to the Finish button. After a step
 * the tests ask which element holds the focus, and mostly press the next key there, so a focus
 * that is lost or misplaced breaks the steps that follow. Two shorter tests cover a held key with
 * the ways past menus and tiles, and the return to the cart after change was given.
 */
import type { Page } from '@playwright/test';
import { ringUp } from '../counter/checkout/sales';
import { expect, test } from '../fixtures';

/**
 * A locator is looked up anew at each use, so this means whatever has the focus at that moment.
 */
const focused = (page: Page) => page.locator(':focus');
const expectItemsNext = (page: Page) => expect(focused(page)).toHaveAccessibleName('Items');

test('a sale by keyboard alone keeps the focus where the work goes on', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  await signIn({ at: 'pin' });
  await expect(pinPad.root).toBeVisible();
  await page.keyboard.type(`${backend.users.owner.pin}`);
  await page.keyboard.press('Enter');
  await shell.waitUntilOpen();
  await expectItemsNext(page);

  // Each choice leads to the next, and the last one back to the tile.
  await till.grid.tile('Suit').press('Enter');
  await expect(till.grid.dialog).toBeVisible();
  // Done in one call inside the page, so that both clicks land before the application can react to
  // the first through a round trip of the test.
  await till.grid.choice('2 piece').evaluate((choice: HTMLElement) => {
    choice.focus();
    // Pressed twice, it is chosen once.
    choice.click();
    choice.click();
  });
  // The dialog stays open for the next choice and carries the last one in its name, which shows
  // that 2 piece was taken once.
  await expect(till.grid.dialog).toHaveAccessibleName(/2 piece$/);
  await expect(focused(page)).toHaveClass(/tile/);
  await focused(page).press('Enter');
  await expect(till.cart.lines).toHaveCount(1);
  await expect(page.getByText('Suit added')).toBeAttached();

  for (const item of ['Shirt', 'Trousers']) await till.grid.tile(item).press('Enter');
  await page.getByRole('button', { name: 'Delete Shirt' }).press('Enter');
  // The button that had the focus goes away with its line, so the focus has to move to the line
  // that is left.
  await expect(focused(page)).toHaveAccessibleName(/Trousers/);

  await till.cart.search('Nina Novak');
  await page.getByRole('option', { name: 'Add new contact' }).waitFor();
  // The option is chosen with the arrow and Enter, as the focus stays in the search field while
  // the list is open.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Save contact' }).press('Enter');
  await expect(till.cart.customer).toContainText('Nina');
  await expectItemsNext(page);

  // The Enter of a late scan presses nothing, and the amount is next.
  await page.getByRole('button', { name: /^Pay/ }).press('Enter');
  // The focus first rests on a place where Enter does nothing; had it gone straight to a button,
  // the next Enter would have pressed it.
  await expect(focused(page)).toContainText('Paying now');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Tab');
  await expect(till.pay.amount).toBeFocused();
  await till.pay.root.getByRole('button', { name: 'Cash' }).press('Enter');
  await expect(till.summary.title).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(focused(page)).toHaveAccessibleName('Finish');
});

test('an Enter that is held down adds one item, and neither the menus nor the tiles have to be tabbed through', async ({
  page,
  signIn,
  till,
}) => {
  await signIn();
  await till.grid.tile('Shirt').focus();
  // Repeated down calls without an up are sent as auto-repeats of one held key. Nine of them must
  // add one shirt for $6.50, not nine for $58.50.
  for (let repeats = 0; repeats < 9; repeats++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await expect(till.cart.lines).toHaveCount(1);
  await expect(till.cart.total).toHaveText('$6.50');

  // The arrows lead from tile to tile, and Tab to the cart.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(till.cart.lines).toHaveCount(2);
  await page.keyboard.press('Tab');
  await expect(focused(page)).toHaveAccessibleName(/^Quantity of Shirt/);

  // After the skip button, one Tab has to land inside the main part of the page and not on another
  // menu entry.
  await page.getByRole('button', { name: 'Skip the menus' }).press('Enter');
  await page.keyboard.press('Tab');
  await expect(page.getByRole('main').locator(':focus')).toBeVisible();
});

test('after the change was given, the keyboard goes on in the cart', async ({ page, signIn, till }) => {
  await signIn();
  await ringUp(till, 'Shop', ['Lint roller']);
  // Paid with more than is due, so that a dialog about the change stands between Finish and the
  // next sale.
  await till.pay.cash(10);
  await page.getByRole('button', { name: 'Finish' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).press('Enter');
  await expectItemsNext(page);
});
