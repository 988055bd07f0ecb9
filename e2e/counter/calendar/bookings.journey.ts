/*
 * Follows bookings through the cart, the calendar and the transaction dialog, and checks both what
 * the screen shows and what the back-end has stored. Most cases prepare data in the back-end
 * before signing in, then act through the page objects. Times are wall-clock hours, and Marco is
 * the manager among the users. Several cases also count the calls, so that a change is saved once
 * and a cancelled one not at all.
 */
import type { Locator } from '@playwright/test';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { expectAccessible } from '../../screen-checks';
import { addBooking, addOrder, at, expect, type Sale, test } from './fixtures';

test('a booking is scheduled from its line, paid, and stands in the calendar @abroad @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  await signIn();
  await till.cart.saleMenu('Transaction type', 'Booking');
  await till.cart.chooseCustomer('Alice Morgan');
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Hem trousers');
  // Tried before a time is set, to show that an unscheduled booking is refused. The same button
  // takes the payment once the line has its slot.
  await till.cart.pay();
  await expect(shell.toast('Booking has not been scheduled')).toBeVisible();

  await till.cart.line('Hem trousers').getByRole('button', { name: /^Edit/ }).click();
  await page.getByRole('button', { name: 'Book / Allocate' }).click();
  await calendar.slot('Marco', '10:00 AM').click();
  await shell.answer('Update booking');
  await expect(calendar.root).toBeHidden();
  await expect(page.locator('duration-booking-allocation')).toContainText(/Marco Silva \| 20min .*10:00 AM/);
  await shell.answer('Apply');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();

  await calendar.open('Bookings');
  await expect(page).toHaveURL(/transact\/cart/);
  await expect(calendar.cardsOf('Marco')).toHaveText([/10:00 AM-10:20 AM/]);
  await expect(calendar.footer('Marco')).toHaveText(/Duration: 20min\s*Quantity: 1\s*Total: \$22.00/);
  // The calendar opens at 30 minutes a step, so the first round does not zoom. A 20 minute card is
  // 23 * 20 / step high: about 15.3 at 30, 30.7 at 15, 46 at 10 and 92 at 5.
  for (const step of [30, 15, 10, 5]) {
    if (step < 30) await calendar.button('Zoom in').click();
    await expect.poll(async () => (await calendar.cards.boundingBox())?.height).toBeCloseTo((23 * 20) / step, 0);
    const label = calendar.root.locator('.ruler').getByText('10:00 AM');
    const top = async (place: Locator) => (await place.boundingBox())?.y ?? 0;
    // The card must begin level with its hour on the ruler at each zoom, to within half a pixel.
    // Polling gives the layout time to settle.
    await expect.poll(async () => (await top(label)) - (await top(calendar.cards))).toBeCloseTo(0, 0);
  }
  await expect(calendar.button('Zoom in')).toBeDisabled();
  // An array here has to match in length too, so exactly one sale was stored, booked for 10:00
  // with the manager.
  expect(await backend.sales()).toMatchObject([
    {
      TransactionType: 2,
      TransactionDetails: [{ BookingDateTime: at(10), BookingWith: backend.users.manager.userId }],
    },
  ]);
});

test('an hour that is sold takes an hour, and a service whose progress nobody tracks is booked all the same', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  // The turnaround of 20 minutes is set to differ from the hours sold, so the card's length shows
  // which of the two was used.
  const hourly = { SoldBy: 3, UnitText: 'Hours', TurnaroundTimeMinutes: 20, ProgressTracking: false };
  await backend.patch('Items', 'Hem trousers', hourly);
  await backend.patch('Items', 'Hem dress', { TurnaroundTimeMinutes: 0, ProgressTracking: false });
  await signIn();
  // Runs a whole sale for each service. It must end with finish, because the next call sets the
  // transaction type on a new cart.
  const schedule = async (item: string, staff: string) => {
    await till.cart.saleMenu('Transaction type', 'Booking');
    await till.grid.showLayout('Alterations');
    await till.grid.pick(item);
    await till.cart.line(item).getByRole('button', { name: /^Edit/ }).click();
    // Two hours are entered for the trousers only, which makes the card run from 10:00 AM to 12:00
    // PM.
    if (item === 'Hem trousers') await page.getByRole('spinbutton', { name: 'Time' }).fill('2');
    await page.getByRole('button', { name: 'Book / Allocate' }).click();
    await calendar.slot(staff, '10:00 AM').click();
    await shell.answer('Update booking');
    await shell.answer('Apply');
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.finish();
  };
  await schedule('Hem trousers', 'Marco');
  await schedule('Hem dress', 'Chloe');

  await calendar.open('Bookings');
  await expect(calendar.cardsOf('Marco')).toHaveText([/10:00 AM-12:00 PM/]);
  // A turnaround of 0 does not make an empty card: this one still lasts 26 minutes.
  await expect(calendar.cardsOf('Chloe')).toHaveText([/10:00 AM-10:26 AM/]);
  await calendar.slot('Chloe', '02:00 PM').click();
  await shell.answer('New booking');
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Hem trousers');
  await calendar.open('Bookings');
  // No time was entered for this line, so it counts as one hour, from 02:00 to 03:00 PM.
  await expect(calendar.cardsOf('Chloe').last()).toHaveText(/02:00 PM-03:00 PM/);
});

test('a dragged booking is saved only on Update, and can then be confirmed', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
  alerts,
}) => {
  await backend.patch('Contacts', 'Alice Morgan', { DisplayName: '<b>Alice</b>' });
  // The 9.5 stands for half past nine, which is the time the card shows before it is moved. The
  // name holds markup that must appear as plain text, both here and in the hover card.
  await addBooking(backend, 9.5, { confirmed: false, customer: '<b>Alice</b>' });
  await signIn();
  await calendar.open('Bookings');
  await expect(calendar.cards).toHaveCSS('background-image', /repeating-linear-gradient/);
  await calendar.cards.hover();
  await expect(page.locator('hover-card')).toContainText(/Unconfirmed.*45min\s+with Marco Silva.*<b>Alice<\/b>/s);

  await calendar.drag(calendar.cards, calendar.slot('Chloe', '11:00 AM'));
  await expect(calendar.root.locator('[aria-label^=Chloe] booking-card')).toHaveCount(1);
  // The card already stands in Chloe's column at this point. Cancelling has to bring it back to
  // Marco without any call to the back-end.
  await shell.answer('Cancel');
  await expect(calendar.cardsOf('Marco')).toHaveText([/09:30 AM/]);
  expect(await backend.calls('TransactionDetails')).toEqual([]);

  await calendar.drag(calendar.cards, calendar.slot('Chloe', '11:00 AM'));
  const duration = page.getByRole('spinbutton', { name: /^Duration/ });
  // The texts are typed key by key, as a person would enter them, so that unfinished input such as
  // 5- reaches the field. Each must show the message and block saving.
  for (const typed of ['-5', '5-', '1.5']) {
    await duration.clear();
    await duration.pressSequentially(typed);
    await expect(page.getByText('Enter whole minutes, 0 or more')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Update booking' })).toBeDisabled();
  }
  // Sixty minutes from 11:00 AM give the 12:00 PM end that is checked below.
  await duration.fill('60');
  await expectAccessible(page, 'booking-detail');
  await shell.answer('Update booking');
  await expect(calendar.cardsOf('Chloe')).toHaveText([/11:00 AM-12:00 PM/]);
  // Two drags were made and the first was cancelled, so a single PUT is expected.
  expect(await backend.calls('TransactionDetails')).toMatchObject([{ method: 'PUT' }]);

  await calendar.cards.click();
  await shell.answer('Confirm booking');
  await shell.answer('Yes, confirm');
  // The stripes mark an unconfirmed booking and are gone once it is confirmed.
  await expect(calendar.cards).toHaveCSS('background-image', 'none');
  // Opening the calendar again shows that the new place and length outlast the view in which they
  // were set.
  await calendar.close();
  await calendar.open('Bookings');
  await expect(calendar.cardsOf('Chloe')).toHaveText([/11:00 AM-12:00 PM/]);
  expect(await backend.sales()).toMatchObject([{ Confirmed: true }]);
  expect(alerts).toEqual([]);
});

test('a booking that begins at a summary leaves the sale that waits in the cart as it is, with its money', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  const dialog = new TransactionDialog(page);
  await addOrder(backend, { at: at(7) });
  await signIn();
  await till.grid.pick('Shirt');
  await expect(till.cart.lines).toHaveCount(1);
  await till.cart.pay();
  await till.pay.cash(5);
  // Paying 5 leaves 1.50, so the shirt costs 6.50. The same 1.50 at the end proves that the part
  // payment was kept.
  await expect(till.pay.amount).toHaveValue('1.50');
  // Editing and paying a stored order leads to a summary while the shirt still waits. The new
  // booking has to begin from that state.
  await dialog.open('Alice Morgan');
  await dialog.choose('Edit');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();

  await calendar.open('Bookings');
  await calendar.slot('Chloe', '02:00 PM').click();
  await shell.answer('New booking');
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Hem trousers');
  // The list must match in full, so the waiting shirt may not slip into the booking.
  await expect(till.cart.lines).toHaveText([/Hem trousers/]);
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  // Finishing the booking brings the waiting sale back into the cart.
  await expect(till.cart.lines).toHaveText([/Shirt/]);
  await expect(till.cart.payButton).toContainText('$1.50');
});

test('a free slot begins a booking, and converting another is not undone by the cart’s copy', async ({
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  await addBooking(backend, 9);
  await signIn();
  await calendar.open('Bookings');
  await calendar.slot('Chloe', '02:00 PM').click();
  await shell.answer('New booking');
  await expect(shell.toast('Add items to the booking')).toBeVisible();
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Hem trousers');

  await calendar.open('Bookings');
  // The booking is still in the cart and not saved, yet the calendar shows it: 20 minutes from
  // 02:00 PM.
  await expect(calendar.cardsOf('Chloe')).toHaveText([/New Booking\s+02:00 PM-02:20 PM/]);
  await expect(calendar.cardsOf('Chloe')).toHaveCSS('background-color', 'rgb(255, 0, 0)');
  await calendar.menu('Marco', 'Jump to Marco Silva');
  await expect(calendar.column('Chloe')).toBeHidden();
  await calendar.cardsOf('Marco').click();
  await shell.answer('Convert to invoice');
  await expect(calendar.root).toBeHidden();
  // Only the converted booking's line may be in the cart. The trousers of the unfinished booking
  // must not return and replace it.
  await expect(till.cart.lines).toHaveText([/Shorten sleeves/]);
});

test('a saved line’s booking is edited, confirmed and done from its transaction, each with one save', async ({
  page,
  backend,
  signIn,
  shell,
  alerts,
}) => {
  await addBooking(backend, 9, { type: 0, confirmed: false });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  // Reopened before each change, because the previous answer has closed the booking.
  const editBooking = async () => {
    await dialog.root.getByRole('button', { name: /09:00 AM/ }).click();
    await page.getByRole('menuitem', { name: 'Edit booking' }).click();
  };

  await editBooking();
  await shell.answer('Confirm invoice');
  await shell.answer('Yes, confirm');
  await editBooking();
  await page.getByRole('spinbutton', { name: /^Duration/ }).fill('50');
  await shell.answer('Update allocation');
  await expect(dialog.root).toContainText('50min');
  await editBooking();
  await shell.answer('Mark done');
  await page.locator('transaction-process').getByRole('button', { name: 'Mark done' }).click();
  await expect(dialog.root).toContainText('100% processed');

  // Confirming, changing the length and marking as done make one PUT each. A fourth would mean
  // that a step had saved twice.
  expect((await backend.calls('Transactions/')).filter(({ method }) => method === 'PUT')).toHaveLength(3);
  expect(await backend.sales<Sale>()).toMatchObject([
    { Confirmed: true, TransactionDetails: [{ TurnaroundTimeMinutes: 50 }] },
  ]);
  expect(alerts).toEqual([]);
});

test('a customer of somebody who has the day off, or of nobody, shows all the same', async ({
  backend,
  signIn,
  shell,
  calendar,
}) => {
  await addBooking(backend, 9);
  // The line has a time but names nobody, so it belongs in the column Not allocated.
  await addBooking(backend, 10, { lines: [{ item: 'Hem trousers', bookedAt: at(10) }] });
  // Removing the manager's schedule ranges gives Marco the day off, while his booking at nine
  // stays.
  for (const { UserScheduleRangeId, UserId } of await backend.records<Record<string, string>>('UserScheduleRanges'))
    if (UserId === backend.users.manager.userId) await backend.remove('UserScheduleRanges', UserScheduleRangeId);
  await signIn();
  await calendar.open('Bookings');
  await expect(calendar.cardsOf('Marco')).toHaveText([/09:00 AM/]);
  await expect(calendar.cardsOf('Not allocated')).toHaveText([/10:00 AM/]);

  await calendar.drag(calendar.cardsOf('Not allocated'), calendar.slot('Chloe', '10:00 AM'));
  await shell.answer('Update booking');
  // The column exists only for bookings without a person, so it goes when its last card is moved
  // to Chloe.
  await expect(calendar.column('Not allocated')).toBeHidden();
  await expect(calendar.cardsOf('Chloe')).toHaveText([/10:00 AM/]);
});
