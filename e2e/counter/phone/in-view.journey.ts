/*
 * Checks the layout on a phone-sized screen: what a cashier needs next must be in view, and toasts
 * must not lie over the controls below them. Positions are read from the rendered page and
 * compared in pixels, or tested for being almost wholly inside the viewport. The last test widens
 * the screen and checks a customer's card there.
 */
import type { Locator } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { expectAccessible } from '../../screen-checks';
import { expectInView, PHONE } from './thumb';

test.use(PHONE);

async function edgesOf(part: Locator): Promise<{ top: number; bottom: number; left: number; right: number }> {
  await part.waitFor();
  // All four edges are read in one call, so they belong to the same layout even if the page is
  // still moving.
  return part.evaluate((element) => {
    const { top, bottom, left, right } = element.getBoundingClientRect();
    return { top, bottom, left, right };
  });
}

test('a sale shows its buttons, its amount and its change without scrolling @main', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  // A name this long competes for width with the buttons beside it, which is what the checks on
  // the price book button are about.
  const name = 'Wilhelmina Featherstonehaugh-Cholmondeley';
  await backend.add('Contacts', {
    FirstName: 'Wilhelmina',
    DisplayName: name,
    ContactType: 0,
    Phones: JSON.stringify([{ Name: 'Mobile', Number: '0491 570 999' }]),
  });
  await signIn();
  await till.cart.chooseCustomer(name);
  await till.grid.pick('Shirt');
  const cartButton = page.getByRole('button', { name: 'Show the cart' });
  const priceBook = await edgesOf(page.getByRole('button', { name: 'Select price book' }));
  // The button must keep its 48 pixels and end before the cart button begins. A squeezed button
  // fails the first check, an overlapping one the second.
  expect(priceBook.right - priceBook.left).toBe(48);
  expect(priceBook.right).toBeLessThanOrEqual((await edgesOf(cartButton)).left);

  await cartButton.tap();
  await till.cart.pay();
  for (const part of [till.pay.amount, till.pay.method('Cash'), till.pay.method('Card')]) await expectInView(part);

  // Cash of 20 for a shirt at 6.50 gives the change of 13.50 that is looked for below.
  await till.pay.cash(20);
  await expect(till.summary.title).toBeVisible();
  await expectInView(till.summary.totals.filter({ hasText: /Change:\s*\$13\.50/ }));
});

test('a toast stands above the tiles, and above Pay', async ({ page, signIn, shell, till }) => {
  await signIn();
  await till.grid.pick('Shirt');
  // The toast is measured first because it goes away by itself, while the tile stays.
  const added = await edgesOf(shell.toast('Item added to the cart'));
  expect(added.bottom).toBeLessThanOrEqual((await edgesOf(till.grid.tile('Shirt'))).top);

  await page.getByRole('button', { name: 'Show the cart' }).tap();
  // The customer is chosen only to be removed again, which raises a toast while Pay is on the
  // screen.
  await till.cart.chooseCustomer('Alice Morgan');
  await till.cart.customerMenu('Remove');

  const toast = await edgesOf(shell.toast('Customer removed'));
  expect(toast.bottom).toBeLessThanOrEqual((await edgesOf(till.cart.payButton)).top);
});

test('the history shows three orders once it is scrolled to its list', async ({ backend, signIn, history }) => {
  // Five orders, so that there are more rows than the three that have to fit.
  for (let orders = 0; orders < 5; orders++) {
    await backend.addOrder({ lines: [{ item: 'Shirt' }], customer: 'Seaview Hotel' });
  }
  await signIn();
  await history.open();
  await expect(history.list.rows).toHaveCount(5);

  // By default this brings the row to the top of what scrolls, so the next two rows have to fit
  // beneath it.
  await history.list.rows.first().evaluate((row) => row.scrollIntoView());

  for (const position of [0, 1, 2]) await expectInView(history.list.rows.nth(position));
});

test("the customer's card keeps its phone link outside the header that folds it", async ({
  page,
  backend,
  signIn,
  till,
}) => {
  // This replaces only the size of the phone screen. Touch stays on, as it belongs to the browser
  // context, so the taps below still work.
  await page.setViewportSize({ width: 1280, height: 800 });
  await backend.addOrder({ lines: [{ item: 'Shirt' }], customer: 'Alice Morgan', state: 'ready' });
  await signIn();
  await till.cart.chooseCustomer('Alice Morgan');
  await page.locator('contact-pinned-fields').getByRole('button').first().tap();

  await expect(page.locator('customer-card-dialog').getByRole('link', { name: /^Mobile/ })).toBeVisible();
  await expectAccessible(page, 'customer-card-dialog');
});
