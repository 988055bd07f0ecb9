/*
 * Books appointments and pickups through the customer's app, from the choice of service to the
 * stored sale, with payment in advance or without. Most of the effort goes into what can go wrong
 * between payment and booking: a lost answer, a time that is taken meanwhile, an account merged or
 * closed. Page objects work the wizard, while the backend's charges and sales show whether money
 * was taken once and the booking placed once. Several tests reload the page midway, since a
 * booking in progress has to survive in the browser.
 */
import { expect } from '../../fixtures';
import { localRows, putLocalRow } from '../../local-rows';
import { Calendar } from '../../pages/calendar';
import type { CustomerApp } from '../../pages/customer-app';
import { METHODS, takeOnlinePaymentsBy } from '../pay-links/fixtures';
import { changeSettings, customerLogIn, newEmail, test } from './fixtures';

test.describe.configure({ timeout: 180_000 });

/**
 * Would become an element if a page inserted it as HTML. It serves as name and note, and the test
 * looks for it as plain text.
 */
const MARKUP = '<img src=x onerror=alert(1)>';

/**
 * Starts from the list of services and expects no question about staff, so callers either have
 * staff chosen automatically or leave just one person to book with.
 */
async function chooseFitting(app: CustomerApp, start: string): Promise<void> {
  await app.addItems('Hem trousers');
  await app.press('Book now');
  await app.chooseTime('Scheduling', start);
}

test('a page that is framed in a shop’s site takes no focus from it', async ({ page, backend }) => {
  // A plain file from the same server gives the page its origin without starting the app; the
  // relative address of the frame needs that.
  await page.goto('/ngsw.json');
  await page.setContent(`<input autofocus /><iframe src="/customerapp/booking/${backend.storeId}"></iframe>`);
  // Focus is checked only after the framed app has drawn its services, as before that it could not
  // have taken it.
  await page.frameLocator('iframe').getByRole('button', { name: 'Hem trousers' }).waitFor();
  await expect(page.locator('input')).toBeFocused();
});

test('a visitor books two services and signs up on the way; the staff confirm @main', async ({
  backend,
  visit,
  page,
  signIn,
  shell,
}) => {
  await changeSettings(backend, 'Appointment', { BookingOffset: {} });
  const { displayName, userId } = backend.users.manager;
  const app = await visit(`booking/${backend.storeId}`);
  // Stands for a sale that a till keeps in the same browser. The booking must leave this row alone
  // when it clears away its own.
  const tillsSale = { TransactionId: crypto.randomUUID(), StoreId: backend.storeId, TransactionType: 0 };
  await app.addItems('Take in waist', 'Shorten sleeves');
  await expect.poll(() => localRows(app.page, backend.storeId, 'Transactions')).toHaveLength(1);
  // The status is copied from the app's own draft, so the two rows do not differ in it.
  const [{ SyncStatus }] = await localRows(app.page, backend.storeId, 'Transactions');
  await putLocalRow(app.page, backend.storeId, 'Transactions', { ...tillsSale, SyncStatus });
  // Pressed by keyboard, to see that the focus moves on to the next question.
  await app.button('Book now').press('Enter');
  await expect(app.page.locator(':focus')).toHaveAccessibleName('Booking with');
  await app.press(displayName);
  await app.chooseTime('Scheduling', '10:00 AM');
  await expect(app.step).toHaveText('Create a new account');
  await app.signUp(newEmail(), `${MARKUP} Lee`);

  await expect(app.step).toHaveText('Review and confirm booking');
  await expect(app.summary.getByRole('listitem')).toHaveText([/Take in waist/, /Shorten sleeves/, /Booking fee/]);
  // The two services take 75 minutes together, and 10:00 plus 75 minutes is 11:15.
  await expect(app.wizard).toContainText('1h 15min duration, ends at 11:15 AM');
  await app.field('Add comments or requests about your booking').fill(MARKUP);
  // The first answer is lost and the button is pressed twice, yet the list of sales below may hold
  // just one.
  await backend.dropReply({ path: 'CustomerApp/InsertTransaction', times: 1 });
  await app.button('Confirm booking').dblclick();
  await app.expectBooked();
  // The third line is the booking fee of 2, which leaves 72 of the 74 for the two services.
  // Matching an array also fixes its length.
  expect(await backend.sales()).toMatchObject([
    {
      Confirmed: false,
      Payments: [],
      Calc_TotalDue: 74,
      Notes: MARKUP,
      TransactionStatuses: [{ Status: 30 }],
      TransactionDetails: [{ BookingWith: userId }, { BookingWith: userId }, { Price: 2 }],
    },
  ]);
  expect(await localRows(app.page, backend.storeId, 'Transactions')).toMatchObject([tillsSale]);
  // Sorted, so the test does not depend on which of the two mails goes out first.
  const subjects = async () => (await backend.outbox()).emails.map(({ Subject }) => String(Subject)).sort();
  await expect
    .poll(subjects, { timeout: 20_000 })
    .toEqual([expect.stringContaining('We have your booking'), 'Your account is ready']);

  await app.press('Close');
  await expect(app.page.getByText('Unconfirmed')).toBeVisible();
  await expect(app.page.getByRole('heading', { name: 'Hello <img' })).toBeVisible();
  await app.press('New appointment');
  await app.addItems('Hem trousers');
  await app.press('Book now');
  await app.press(displayName);
  await app.showNextWeek();
  // The first booking takes 10:00 to 11:15. A start at 09:30 still fits before it, and 11:15 is
  // free again the moment it ends.
  await expect(app.times).toContainText(['09:30 AM -', '11:15 AM -']);
  await expect(app.time('10:00 AM')).toBeHidden();

  await signIn();
  const calendar = new Calendar(page);
  await calendar.open('Bookings');
  await calendar.choose('Week');
  await calendar.button('Next week').click();
  await calendar.cards.first().click();
  await expect(page.getByRole('dialog').last()).toContainText(MARKUP);
  await shell.answer('Confirm booking');
  await shell.answer('Yes, confirm');
  await expect.poll(() => backend.sales()).toMatchObject([{ Confirmed: true }]);
  await app.page.reload();
  // Exact, because a plain text search ignores case and would also find Unconfirmed.
  await expect(app.page.getByText('Confirmed', { exact: true })).toBeVisible();
});

test('a service takes its time online, sold by the hour or not tracked at all', async ({
  backend,
  visit,
  page,
  signIn,
}) => {
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: false });
  // With no turnaround time and no tracking, the length of the appointment has to come from
  // elsewhere.
  const untracked = { TurnaroundTimeMinutes: 0, ProgressTracking: false };
  await backend.patch('Items', 'Hem trousers', { ...untracked, SoldBy: 3, UnitText: 'Hours' });
  await backend.patch('Items', 'Take in waist', { ...untracked, RetailPrice: 120 });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  // Stops before a time is chosen, so it serves the two bookings as well as the later look at the
  // free times.
  const chooseDay = async (service: string) => {
    await app.press('New appointment');
    await app.addItems(service);
    await app.press('Book now');
    await app.press(backend.users.manager.displayName);
  };
  // The second booking starts at the minute the first one ends, which must not count as a clash.
  for (const [service, start] of [
    ['Hem trousers', '10:00 AM'],
    ['Take in waist', '11:00 AM'],
  ]) {
    await chooseDay(service);
    await app.chooseTime('Scheduling', start);
    await app.press('Confirm booking');
    await app.expectBooked();
    await app.press('Close');
  }
  await chooseDay('Hem trousers');
  await app.showNextWeek();
  await expect(app.times).toContainText(['09:00 AM -', '12:30 PM -']);
  // 10:00 to 12:30 is taken and the service needs an hour. 09:30 would run into it until 10:30, so
  // 09:00 is the last start before and 12:30 the first after.
  for (const taken of ['09:30 AM', '10:30 AM', '11:30 AM', '12:00 PM']) await expect(app.time(taken)).toBeHidden();

  await signIn();
  const calendar = new Calendar(page);
  await calendar.open('Bookings');
  await calendar.choose('Week');
  await calendar.button('Next week').click();
  // The texts are compared in the order of the cards on the page, which here is not the order of
  // time.
  await expect(calendar.cards).toHaveText([/11:00 AM-12:30 PM/, /10:00 AM-11:00 AM/]);
});

for (const method of METHODS) {
  test(`a pickup and a delivery to another address are paid in advance by ${method} @main`, async ({
    backend,
    visit,
  }) => {
    await takeOnlinePaymentsBy(backend, method);
    const app = await visit(backend.storeId);
    await app.logIn(customerLogIn(backend), backend.password);
    await app.press('New pickup & delivery');
    await expect(app.wizard).toContainText('12 Wattle Street');
    // Unticking this asks for a delivery address of its own, while the pickup stays at the
    // customer's.
    await app.page.getByRole('checkbox', { name: 'Use address for delivery' }).uncheck();
    await app.searchAddress('5 Ocean', 'Mosman');
    await expect(app.page.getByText('Sorry, we do not offer drop off service for selected location.')).toBeVisible();
    await app.press('OK');
    // An address outside the area must also block the way on, not just show a message; the one in
    // Glebe opens it again.
    await expect(app.button('Schedule your pickup')).toBeHidden();
    await app.searchAddress('5 Ocean', 'Glebe');
    // The second click of the pair must not land on the next step and skip or choose something
    // there.
    await app.button('Schedule your pickup').dblclick();
    await app.chooseTime('Schedule pickup', '10:00 AM');

    // A reload resumes at the first choice that is missing.
    await app.page.getByRole('heading', { name: 'Delivery:' }).waitFor();
    await app.page.reload();
    await app.press('New pickup & delivery');
    await app.chooseTime('Schedule delivery', '02:00 PM');
    await app.addItems('Shirt');
    await app.press('Book now');
    await app.card.payWith();

    await app.expectBooked();
    expect(await backend.charges()).toMatchObject([{ amount: 8.5 }]);
    expect(await backend.sales()).toMatchObject([
      {
        Calc_TotalDue: 0,
        Payments: [{ Amount: 8.5 }],
        PickupAddress: expect.stringContaining('Pyrmont'),
        DeliveryAddress: expect.stringContaining('Glebe'),
      },
    ]);
    await app.press('Close');
    await expect(app.page.getByRole('heading', { name: 'Next pick up' })).toBeVisible();
  });
}

test('of two customers after the last place, the second picks another time and pays once', async ({
  backend,
  visit,
}) => {
  // One staff member means one place at 10:00, for which both visitors can get as far as the
  // payment.
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, Users: [backend.users.manager.userId] });
  const [first, second] = [await visit(`booking/${backend.storeId}`), await visit(`booking/${backend.storeId}`)];
  for (const app of [first, second]) {
    await chooseFitting(app, '10:00 AM');
    await app.signUp(newEmail(), 'Sam Lee');
    await expect(app.step).toHaveText('Payment');
  }
  await first.card.payWith();
  await first.expectBooked();

  await second.card.payWith();
  await expect(second.wizard.getByRole('alert')).toContainText('That time is no longer available.');
  // The money has been taken by now, so the page offers another time but no way to drop the
  // booking.
  await expect(second.button('Cancel')).toBeHidden();
  // By then the browser has also noted that another time is to be chosen.
  await second.showNextWeek();
  await expect(second.time('09:00 AM')).toBeVisible();
  // What is paid comes up by itself.
  await second.page.reload();
  await second.showNextWeek();
  await expect(second.time('09:00 AM')).toBeVisible();
  await expect(second.time('10:00 AM')).toBeHidden();
  await second.time('09:00 AM').click();
  // The earlier payment counts for the new time, so no card is asked for.
  await expect(second.page.getByLabel('Card number')).toBeHidden();
  await second.press('Confirm booking');

  await second.expectBooked();
  // Two charges for two customers: the second was not charged again for changing the time.
  expect(await backend.charges()).toMatchObject([{ amount: 24 }, { amount: 24 }]);
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 24 }] }, { Payments: [{ Amount: 24 }] }]);
});

test('a card that Stripe had to store pays for the next booking', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, AutoSelectStaff: true, SaveCard: true });
  await takeOnlinePaymentsBy(backend, 'Stripe');
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  // The first round pays with a new card, whose Save card box is already ticked; the second has to
  // find that card stored.
  for (const start of ['10:00 AM', '02:00 PM']) {
    await app.press('New appointment');
    await chooseFitting(app, start);
    if (start === '10:00 AM') {
      await expect(app.page.getByRole('checkbox', { name: 'Save card' })).toBeChecked();
      await app.card.payWith();
    } else await app.card.payWithSavedCard();
    await app.expectBooked();
    await app.press('Close');
  }
  expect(await backend.charges()).toMatchObject([{ amount: 24 }, { amount: 24 }]);
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0 }, { Calc_TotalDue: 0 }]);
});

test('a booking that was paid for is placed also after the store has joined its customer to another', async ({
  backend,
  visit,
}) => {
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, AutoSelectStaff: true });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await chooseFitting(app, '10:00 AM');
  // The card is charged but the booking is refused once, which leaves a payment without a sale.
  await backend.fail({ path: 'CustomerApp/InsertTransaction', status: 200, body: { Error: 'Not now.' }, times: 1 });
  await app.card.payWith();
  await expect(app.page.getByText('Not now.')).toBeVisible();

  const idOf = async (name: string) => String((await backend.record('Contacts', name))['ContactId']);
  const [from, to] = [await idOf('Alice Morgan'), await idOf('Ben Carter')];
  await backend.patch('Contacts', from, { IsDeleted: true });
  await backend.call('GET', `Contacts/Merge?primaryContactId=${to}&secondaryContactId=${from}`);
  await app.page.reload();
  // After the reload the app asks for confirmation and not for a card, so it still knows of the
  // payment.
  await app.press('Confirm booking');
  await app.expectBooked();
  expect(await backend.charges()).toMatchObject([{ amount: 24 }]);
  // The browser is still logged in as Alice, but the sale must go to the contact that remained.
  expect(await backend.sales()).toMatchObject([{ CustomerId: to, Calc_TotalDue: 0 }]);
});

test('a customer whose account was closed before the payment has the money back, and is told', async ({
  backend,
  visit,
}) => {
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, AutoSelectStaff: true });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await chooseFitting(app, '10:00 AM');
  // Closed while the customer stands at the payment step, so the charge goes through before the
  // app learns of it.
  await backend.patch('Contacts', 'Alice Morgan', { IsDeleted: true });
  await app.card.payWith();
  await expect(app.page.getByText('This account no longer exists. Your payment has been refunded.')).toBeVisible();
  await expect(app.page).toHaveURL(`/customerapp/login/${backend.storeId}`);
  // The refund is an entry of its own: 24 and -24 cancel out.
  expect(await backend.charges()).toMatchObject([{ amount: 24 }, { amount: -24 }]);
});

test('a charge that the browser never heard of is not taken again', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, AutoSelectStaff: true });
  await takeOnlinePaymentsBy(backend, 'Stripe');
  const app = await visit(`booking/${backend.storeId}?width=620`);
  await app.addItems('Hem trousers');
  await app.press(/^Continue/);
  await app.chooseTime('Scheduling', '10:00 AM');
  // Logging in halfway must lead back to the same booking, with the service and time kept.
  await app.press('Login here');
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('Continue to payment');
  // With these answers lost the page cannot tell whether the money was taken, and has to say so.
  await backend.dropReply({ path: 'CardSimulator', times: 2 });
  await app.card.payWith();
  await expect(app.wizard.getByRole('alert')).toContainText('your card may have been charged');
  await app.card.payWith();

  await app.expectBooked();
  // Paying again must settle on the charge already made: one entry of 24, not two.
  expect(await backend.charges()).toMatchObject([{ amount: 24 }]);
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0 }]);
});

test('the reload that is asked for after a charge without an answer leads back to the booking', async ({
  backend,
  visit,
}) => {
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true, AutoSelectStaff: true });
  await takeOnlinePaymentsBy(backend, 'Stripe');
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await chooseFitting(app, '10:00 AM');
  await backend.dropReply({ path: 'CardSimulator', times: 2 });
  await app.card.payWith();
  await expect(app.wizard.getByRole('alert')).toContainText('your card may have been charged');

  // Unlike in the test before, the page forgets what it held in memory, so the open payment has to
  // be found again from what was stored.
  await app.page.reload();
  await app.card.payWith();
  await app.expectBooked();
  expect(await backend.charges()).toMatchObject([{ amount: 24 }]);
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0 }]);
});

test('a visitor from another time zone books by the store’s clock', async ({ backend, visit }) => {
  // Windows has one zone for both cities.
  await backend.patch('Stores', backend.storeId, { TimeZoneId: 'Russian Standard Time', CurrencyCode: 'RUB' });
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
  // Samara is an hour ahead of Moscow, so a page that used the visitor's clock would be off by one
  // hour.
  const app = await visit(backend.storeId, { timezoneId: 'Europe/Samara' });
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await chooseFitting(app, '10:00 AM');
  // The s flag lets the pattern run across line breaks between the time and the notice.
  await expect(app.wizard).toContainText(/Thursday \S+ 10:00 AM.*Times are the store's: Moscow/s);
  await app.press('Confirm booking');

  await app.expectBooked();
  const [{ BookingDateTime }] = await backend.sales();
  // The zone is named outright, so the result does not depend on where the test runs.
  const inMoscow = new Intl.DateTimeFormat('en-AU', {
    timeZone: 'Europe/Moscow',
    weekday: 'short',
    hour: 'numeric',
  });
  expect(inMoscow.format(new Date(String(BookingDateTime)))).toMatch(/^Thu.* 10 am$/);
  await expect.poll(async () => JSON.stringify((await backend.outbox()).emails)).toContain('10:00 AM');
  await app.press('Close');
  await expect(app.page.getByText(/ 10:00 AM/)).toBeVisible();
});

test('an unknown store gives an empty page', async ({ backend, visit }) => {
  const app = await visit(`booking/${crypto.randomUUID()}`);
  // The store's absence is answered with status 200, so the app has to recognise it from the
  // content.
  await expect.poll(() => backend.calls('CustomerApp/GetBookingApp')).toMatchObject([{ outcome: 200 }]);
  // An empty wizard proves something only after loading has ended, as it is empty before that too.
  await expect(app.page.getByRole('progressbar')).toBeHidden();
  await expect(app.wizard).toHaveText('');
});
