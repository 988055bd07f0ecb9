/*
 * Checks on a phone-sized screen that the second tap of a quick pair does nothing to whatever the
 * first has brought up, while deliberate repeats still count. Touches are sent with their own
 * timestamps, so the gap between two taps is what the stamps say, however long the test waits in
 * between. An ignored tap is recognised by a console message from the guard, and the cart and the
 * stored sales then show that nothing else happened. The last test covers the opposite risk, that
 * wanted taps are swallowed.
 */
import { PRESS_IGNORED } from '@core/device/double-tap-guard';
import type { Locator } from '@playwright/test';
import { liftFinger } from '../../deliberate-presses';
import { expect, test } from '../../fixtures';
import { books } from '../checkout/sales';
import { spotOn, PHONE, touch } from './thumb';

test.use(PHONE);

/** Taps twice, 250 ms apart, with the second tap on what the first has brought up. */
async function doubleTap(control: Locator, brought: () => Promise<unknown>): Promise<void> {
  // Measured before the first tap, because that tap may remove the control or cover it.
  const spot = await spotOn(control);
  // This already makes the first tap; what it returns makes the later ones at the same spot.
  const again = await touch(control, spot);
  await brought();
  // Listening starts before the second tap is sent, since the message could otherwise come and go
  // unheard. It is awaited afterwards, so a tap that is not ignored makes the test time out.
  const ignored = control.page().waitForEvent('console', (message) => message.text() === PRESS_IGNORED);
  await again(250);
  await ignored;
}

test('a double tap deletes, pays and dismisses nothing', async ({ page, backend, signIn, till }) => {
  await signIn();
  for (const item of ['Shirt', 'Trousers', 'Skirt']) await till.grid.pick(item);
  await page.getByRole('button', { name: 'Show the cart' }).tap();

  await doubleTap(page.getByRole('button', { name: 'Delete Shirt' }), () => expect(till.cart.lines).toHaveCount(2));
  await expect(till.cart.lines).toHaveText([/Trousers/, /Skirt/]);

  await doubleTap(till.cart.payButton, () => till.pay.method('Cash').waitFor());
  await expect(till.pay.amount).toBeVisible();
  expect(await books(backend)).toEqual([]);

  await till.pay.cash(50);
  const change = page.getByRole('dialog').filter({ hasText: 'Total change due' });
  await doubleTap(page.getByRole('button', { name: 'Finish' }), () => change.waitFor());
  await expect(change).toBeVisible();
  expect(await books(backend)).toHaveLength(1);
});

test('a double tap on "Mark all collected!" takes no payment', async ({ page, backend, signIn, history, till }) => {
  await backend.addOrder({ lines: [{ item: 'Shirt' }], state: 'ready', payOnCollection: true });
  // Taken before the tap, so that the comparison at the end shows any payment that was added.
  const before = await books(backend);
  await signIn();
  await history.open();
  await history.list.button('Transaction actions').tap();

  await doubleTap(page.getByRole('menuitem', { name: 'Mark all collected!' }), () => till.settlement.amount.waitFor());

  await expect(till.settlement.due).toContainText('6.50');
  expect(await books(backend)).toEqual(before);
});

test('a tap that comes as the line drops does not act on the page that opens by itself', async ({
  page,
  backend,
  signIn,
  history,
  till,
}) => {
  await signIn();
  // The tile's place is noted while the tile is on the screen, because the history page is what
  // gets touched there later.
  const shirt = await spotOn(till.grid.tile('Shirt'));
  await history.open();
  const again = await touch(page.getByRole('main'), shirt);
  const touchedAt = Date.now();

  await backend.goDown();
  // Polled on each frame, this gives the time at which a tile first became visible. Until then the
  // condition is undefined or false, and the wait goes on.
  const opened = await page.waitForFunction(
    () => document.querySelector('button.tile')?.checkVisibility() && Date.now(),
    undefined,
    { polling: 'raf' },
  );
  const ignored = page.waitForEvent('console', (message) => message.text() === PRESS_IGNORED);
  // The gap counts from the first touch, so the time until the page opened is added. If the tile
  // showed 1500 ms after the touch, the second is stamped 1700 ms after it, which is 200 ms after
  // the tile came.
  await again(Number(await opened.jsonValue()) - touchedAt + 200);
  await ignored;

  // Gaps add up, so this tap is stamped a full second after the ignored one. It counts, and gives
  // the single shirt expected below.
  await again(1000);
  // That was ahead of the clock.
  await liftFinger(page);
  await page.getByRole('button', { name: 'Show the cart' }).tap();
  await expect(till.cart.lines).toHaveCount(1);
  await expect(till.cart.total).toHaveText('$6.50');
});

test('tiles, steppers and the PIN pad repeat, and a later tap counts', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  await signIn({ at: 'pin' });
  const key = (name: string) => pinPad.root.getByRole('button', { name, exact: true });
  const { pin } = backend.users.owner;
  // Three digits too many are typed, and the three taps on DEL, the first made by touch itself,
  // must all count for the PIN to be right again.
  for (const digit of `${pin}999`) await key(digit).tap();
  const deleteAgain = await touch(key('DEL'));
  await deleteAgain(120);
  await deleteAgain(120);
  await key('OK').tap();
  await shell.waitUntilOpen();

  const tileAgain = await touch(till.grid.tile('Shirt'));
  // Nine more after the first make ten shirts: 10 × 6.50 plus 16.00 for the jacket is 81.00.
  for (let taps = 1; taps < 10; taps++) await tileAgain(120);
  await till.grid.pick('Jacket');
  await page.getByRole('button', { name: 'Show the cart' }).tap();
  await expect(till.cart.total).toHaveText('$81.00');

  await page.getByRole('button', { name: 'add to Jacket' }).tap();
  const addOn = till.grid.dialog.getByRole('group', { name: 'Stain removal' });
  const moreAgain = await touch(addOn.getByRole('button', { name: 'One more' }));
  await moreAgain(120);
  await moreAgain(120);
  await expect(addOn.getByRole('status')).toHaveText('3');

  await till.grid.dialog.getByRole('button', { name: 'Confirm add-ons' }).tap();
  await expect(till.cart.lines).toHaveCount(11);
  const binAgain = await touch(page.getByRole('button', { name: 'Delete Shirt' }).first());
  await expect(till.cart.lines).toHaveCount(10);
  // At 600 ms the second tap on the bin is a press of its own and deletes another shirt, whereas
  // the 250 ms of the first test are too short.
  await binAgain(600);
  await expect(till.cart.lines).toHaveCount(9);
});
