/*
 * Puts the page at odds with the backend: a test shows calendar cards or opens an order for
 * editing, the backend client then changes the same transaction as another device would, and only
 * afterwards is something pressed in the page. That order is essential, since a change made before
 * the view opens would simply be shown. The results are read from the cards, the toasts and the
 * stored sales. Two further tests cover a conversion that a role may not do and one whose answer
 * is held back.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { STATUS } from '../saved-transaction/fixtures';
import { addBooking, at, expect, type Sale, test } from './fixtures';

const EDIT_COMPLETED = 301;

test('an order that another till has voided or deleted is neither moved nor converted from its card', async ({
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  const orders = [];
  for (const hour of [9, 11, 13, 15]) orders.push(await addBooking(backend, hour));
  const [moved, converted, due, deleted] = orders;
  // Both get a due time of 10:00, and the due view below shows exactly two cards. The orders for
  // moving and converting are kept for the second half.
  for (const { TransactionId } of [due, deleted])
    await backend.patch('Transactions', TransactionId, { DueDateTime: at(10) });
  const voidElsewhere = ({ TransactionId }: typeof due) =>
    backend.patch('Transactions', TransactionId, { TransactionStatuses: [{ Status: STATUS.VOIDED }] });
  await signIn();

  await calendar.open('Transactions due');
  await expect(calendar.cards).toHaveCount(2);
  // Both changes come after the cards are on screen, so the presses below land on cards that still
  // show the old state.
  await voidElsewhere(due);
  await backend.call('POST', 'Transactions/DeleteTransaction', { TransactionId: deleted.TransactionId });
  // Each press takes one stale card away, so the count goes from 2 to 1 to 0. Waiting for the
  // count keeps the second press from hitting the card that the first is removing.
  for (const remaining of [1, 0]) {
    await calendar.cards.first().click();
    await expect(calendar.cards).toHaveCount(remaining);
  }
  await calendar.close();

  await calendar.open('Bookings');
  // Of the four bookings one is voided and one deleted by now, which leaves those of 9 and 11
  // o'clock.
  await expect(calendar.cards).toHaveCount(2);
  for (const order of [moved, converted]) await voidElsewhere(order);
  await calendar.cards.filter({ hasText: '09:00 AM' }).click();
  await shell.answer('Update booking');
  await expect(calendar.cards).toHaveCount(1);
  // One card is left, so no filter is needed. Playwright refuses a click on a locator that matches
  // several elements.
  await calendar.cards.click();
  await shell.answer('Convert to invoice');
  await expect(shell.toast('is voided.')).toBeVisible();
  await expect(till.cart.lines).toHaveCount(0);
});

test('converting a completed booking from its card takes the right that the menu asks for', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
}) => {
  await backend.setPermissions('Cashier', { [EDIT_COMPLETED]: false });
  const { TransactionId } = await addBooking(backend, 9);
  await backend.patch('Transactions', TransactionId, { TransactionStatuses: [{ Status: STATUS.COMPLETED }] });
  await signIn({ as: 'cashier' });
  await calendar.open('Bookings');
  await calendar.cards.click();
  await shell.answer('Convert to invoice');
  // The refusal is a toast, and the detail stays open behind it instead of giving way to the cart.
  await expect(shell.toast('a completed or voided transaction')).toBeVisible();
  await expect(page.locator('booking-detail')).toBeVisible();
});

/** Another device moves the booking to the afternoon, and to somebody else. */
async function moveElsewhere(
  backend: TestCompany,
  { TransactionId, TransactionDetails: [line] }: Sale,
): Promise<object> {
  // Returned so that a test can compare the stored line with exactly what was written here: 14:00,
  // with the cashier.
  const moved = { BookingDateTime: at(14), BookingWith: backend.users.cashier.userId };
  // The old line is spread first, so its other fields go along unchanged and only the time and the
  // person are replaced.
  await backend.patch('Transactions', TransactionId, { TransactionDetails: [{ ...line, ...moved }] });
  return moved;
}

test('a card that shows an old booking changes only what is changed on it', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
}) => {
  const booking = await addBooking(backend, 9);
  await signIn();
  await calendar.open('Bookings');
  await expect(calendar.cardsOf('Marco')).toHaveCount(1);
  const moved = await moveElsewhere(backend, booking);

  await calendar.cards.click();
  await page.getByRole('spinbutton', { name: /^Duration/ }).fill('35');
  await shell.answer('Update booking');
  await expect(calendar.cardsOf('Marco')).toHaveCount(0);
  // The page still had 9 o'clock with Marco. Had it sent the whole booking, the 14:00 and the
  // cashier in moved would be lost; only the 35 minutes may come from it.
  expect(await backend.sales()).toMatchObject([{ TransactionDetails: [{ ...moved, TurnaroundTimeMinutes: 35 }] }]);
});

test('an order that is being edited does not put its old booking back', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const booking = await addBooking(backend, 9, { type: 0 });
  const dialog = new TransactionDialog(page);
  await signIn();
  await dialog.open('Alice Morgan');
  await dialog.choose('Edit');
  // The line in the cart shows that the old booking has been loaded before the other device moves
  // it.
  await expect(till.cart.lines).toHaveCount(1);
  const moved = await moveElsewhere(backend, booking);

  await till.cart.pay();
  await till.pay.cash();
  await expect(page.getByRole('dialog', { name: 'Transaction changed' })).toContainText('changed on another device');
  await shell.answer('OK');
  // The first press on cash was met by the dialog, so it takes a second one to pay.
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, TransactionDetails: [moved] }]);
});

test('a booking that is slow to convert does not replace the sale that was begun meanwhile', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  await addBooking(backend, 9);
  await signIn();
  await calendar.open('Bookings');
  await calendar.cards.click();
  // Keeps back the answer that the conversion needs, which leaves time to begin another sale.
  await backend.hold({ path: 'Transactions/GetByTransactionId' });
  await shell.answer('Convert to invoice');
  await expect(calendar.root).toBeHidden();
  await till.grid.pick('Trousers');
  await expect(till.cart.lines).toHaveText([/Trousers/]);

  // Listens before the release, as a reply that arrives sooner would be missed. The match is on
  // the request's body, where the path is named.
  const reply = page.waitForResponse((response) => !!response.request().postData()?.includes('GetByTransactionId'));
  await backend.release();
  await reply;
  await expect(shell.toast('the cart is in use by now')).toBeVisible();
  // Looked at again after the toast, when the late answer has been dealt with.
  await expect(till.cart.lines).toHaveText([/Trousers/]);
});
