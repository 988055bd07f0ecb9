/*
 * Keeps a till open while the back-end changes under it, and checks when the till takes the
 * changes over: at the next PIN, or while it stands idle if nobody locks it. A sale in hand keeps
 * what it was begun with. Later tests replace the page's clock, so that hours, days and midnight
 * pass at once; they install it before signing in, so that the application's timers run on it from
 * the start. Held, failed and silent replies stand in for a slow or broken line.
 */
import dayjs from 'dayjs';
import { setToday } from '../counter/calendar/fixtures';
import { expect, test } from '../fixtures';
import { Calendar } from '../pages/calendar';
import { changeStoreUser, seedSession } from '../session';
import { NEW_PIN, OFFICE_CHANGES } from './office-changes';

// Nothing here loads the page anew. What the office changes meanwhile holds from the next PIN on.

test('a till goes by everything that the office has changed since it was opened', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
}) => {
  // One test goes through every kind of record, each with its own navigation, and so needs more
  // time than usual.
  test.setTimeout(120_000);
  const started = await backend.call<Record<'Store' | 'Company', object>>('GET', 'Stores');
  // Keeps the names of the fields that hold lists, from the store's and the company's part of the
  // reply alike; single values drop out through the empty array.
  const kinds = Object.entries({ ...started.Store, ...started.Company }).flatMap(([name, value]) =>
    Array.isArray(value) ? name : [],
  );
  // A list that is added to the reply without an entry in the table of changes fails here, and so
  // does an entry whose list has gone.
  expect(kinds.sort(), 'what a till starts from').toEqual(Object.keys(OFFICE_CHANGES).sort());

  const { ContactId } = await backend.record('Contacts', 'Daniel Okafor');
  // Another customer is usual at first, so that seeing Ben Carter later can only come from the
  // change.
  await backend.patch('Registers', 'Fitting room', { DefaultCustomerId: ContactId });
  await signIn({ register: 'Fitting room' });
  // One after another, since a later change may look for a record under the name that an earlier
  // one gave it.
  for (const { change } of Object.values(OFFICE_CHANGES)) await change(backend);
  await shell.switchUser();
  // The owner's new PIN is itself one of the changes, so getting in already shows that the till
  // has asked the office.
  await pinPad.enter(NEW_PIN);
  // The steps share one page and one cart, so they cannot be reordered or run at the same time.
  for (const [kind, { seen }] of Object.entries(OFFICE_CHANGES)) await test.step(kind, () => seen(page));
});

test('the sale in hand keeps its prices, taxes and payments', async ({ backend, signIn, shell, pinPad, till }) => {
  await signIn();
  await till.cart.chooseCustomer('Priya Patel');
  await till.grid.pick('Shirt');
  await till.cart.pay();
  await till.pay.by('Card', 2);
  // The shirt costs this customer 5.00; the card pays 2.00 of it and 3.00 is left.
  await expect(till.pay.totals).toContainText('$3.00');

  const { ItemId } = await backend.record('Items', 'Shirt');
  await backend.patch('PriceBooks', 'Corporate', { Items: JSON.stringify([{ ItemId, Price: 9 }]) });
  await backend.patch('Taxes', 'GST', { Rate: 50 });
  // The method is removed after it has taken money, and its payment must stay on the sale.
  await backend.remove('PaymentMethods', 'Card');
  await shell.switchUser();
  await pinPad.enter(backend.users.cashier.pin);
  await expect(till.cart.line('Shirt')).toContainText('$5.00');
  await till.grid.pick('Shirt');
  // The line from before the change stays at 5.00, while the same item picked afterwards goes by
  // the new price of 9.00.
  await expect(till.cart.lines).toHaveText([/Shirt\s*\$5\.00/, /Shirt\s*\$9\.00/]);

  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  const [{ TransactionDetails, Payments }] = await backend.sales<{
    TransactionDetails: { TransactionDetailTaxes: { Rate: number }[] }[];
    Payments: object[];
  }>();
  // Each line keeps the tax rate from when it was picked: 10 for the first shirt, 50 for the
  // second.
  expect(TransactionDetails.map((line) => line.TransactionDetailTaxes[0].Rate)).toEqual([10, 50]);
  // The two lines make 5 + 9 = 14; the card has paid 2, so the cash payment is 12.
  expect(Payments).toMatchObject([{ Amount: 2 }, { Amount: 12 }]);
});

test('what was begun without an item yet goes on after the next PIN, for the customer who is usual by now', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  // Makes the named customer the default of the register; an open till learns of it at its next
  // PIN.
  const usual = async (name: string) => {
    const { ContactId } = await backend.record('Contacts', name);
    await backend.patch('Registers', 'Front counter', { DefaultCustomerId: ContactId });
  };
  const { owner, manager } = backend.users;
  await usual('Alice Morgan');
  // On a Sunday Chloe has no column.
  await setToday(page);
  await signIn();
  await shell.switchUser();
  await pinPad.enter(owner.pin);
  await expect(till.cart.customer, 'on a new device, the customers come after the store').toContainText('Alice Morgan');
  const calendar = new Calendar(page);
  await calendar.open('Bookings');
  await calendar.slot('Chloe', '02:00 PM').click();
  await shell.answer('New booking');
  // The booking has a time and no item yet, and this unfinished state has to survive the change of
  // user.
  await expect(shell.toast('Add items to the booking')).toBeVisible();

  await usual('Ben Carter');
  await shell.switchUser();
  await pinPad.enter(manager.pin);
  await expect(till.cart.customer).toContainText('Ben Carter');
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Hem trousers');
  await calendar.open('Bookings');
  // The item is added by another user, yet the booking still starts at the chosen 02:00 PM;
  // hemming gives it its 20 minutes.
  await expect(calendar.cardsOf('Chloe')).toHaveText([/New Booking\s+02:00 PM-02:20 PM/]);
});

test('a hotel’s guest pays its price in the first sale of a new device, while the customers still load', async ({
  page,
  backend,
  pinPad,
  till,
}) => {
  const { PriceBookId } = await backend.record('PriceBooks', 'Corporate');
  const Preferences = JSON.stringify([{ StoreId: backend.storeId, PriceBookId, UseTransactionTaxes: true }]);
  // The price book is set on the hotel and not on Daniel, who is the register's usual customer
  // below, so his price has to come by way of the hotel.
  await backend.patch('Contacts', 'Seaview Hotel', { Preferences });
  const { ContactId } = await backend.record('Contacts', 'Daniel Okafor');
  await backend.patch('Registers', 'Front counter', { DefaultCustomerId: ContactId });
  // Holds back the first load of the customers until the release at the end, so the price cannot
  // wait for that load.
  await backend.hold({ path: 'Contacts/GetAll', times: 1 });
  await seedSession(page, backend, { at: 'pin' });
  await page.goto('/app/pin');
  await pinPad.enter(backend.users.cashier.pin);
  await till.grid.pick('Shirt');
  // 5.00 is the price from the book; without it the shirt would cost 6.50.
  await expect(till.cart.total).toHaveText('$5.00');
  await backend.release();
});

test('whoever was dismissed is refused, with and without a line, and a line that is silent keeps nobody waiting', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
}) => {
  const { manager, cashier } = backend.users;
  await signIn({ at: 'pin' });
  // Both changes are made while the till already shows its PIN pad, so it has opened with the old
  // data.
  await changeStoreUser(backend, 'cashier', { IsActive: false });
  await changeStoreUser(backend, 'manager', { Pin: NEW_PIN });
  await pinPad.enter(cashier.pin);
  await expect(shell.toast('You do not have permission')).toBeVisible();

  // The line now takes requests without answering. The manager's new PIN must already be known,
  // from the time when the line still answered.
  await backend.goSilent();
  await pinPad.enter(NEW_PIN);
  // The limit is part of the test: the till has to stop waiting for the silent line and let the
  // manager in within six seconds.
  await expect(shell.toolbar).toContainText(manager.displayName, { timeout: 6000 });

  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible({ timeout: 15_000 });
  // Loads the page without a line, so that the refusal and the new PIN must both come from what
  // the device has stored.
  await page.reload();
  await pinPad.enter(cashier.pin);
  await expect(shell.toast('You do not have permission')).toBeVisible();
  await pinPad.enter(NEW_PIN);
  await expect(shell.toolbar).toContainText(manager.displayName);
});

test.describe(() => {
  // Gives this company a card terminal among its payment methods, which the other tests do
  // without.
  test.use({ company: { cardMethods: true } });

  test('a device that is no longer trusted is logged out at the next PIN, once the sale that a card has paid is saved', async ({
    page,
    backend,
    signIn,
    shell,
    pinPad,
    till,
  }) => {
    const { owner } = backend.users;
    await signIn();
    await till.grid.pick('Shirt');
    await till.cart.pay();
    await till.pay.by('Pay terminal', 2);
    // Of 6.50 the terminal has taken 2.00, so 4.50 is open and the sale cannot simply be dropped.
    await expect(till.pay.totals).toContainText('$4.50');
    const [device] = await backend.records<{ RefreshTokenId: string }>('RefreshTokens');
    // Withdraws the trust while the sale is half paid.
    await backend.call('GET', `Companies/RemoveTrustedDevice?refreshTokenId=${device.RefreshTokenId}`);

    await shell.switchUser();
    await pinPad.enter(owner.pin);
    // The PIN has still let the owner in, because the sale in the cart holds money already taken.
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.finish();
    await shell.switchUser();
    await pinPad.enter(owner.pin);
    // With the sale saved and the cart empty, nothing delays the log-out any longer.
    await expect(page).toHaveURL(/\/app\/start/);
    // Both payments have arrived, 2 + 4.5 = 6.5, so the log-out has cost the sale nothing.
    expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 2 }, { Amount: 4.5 }] }]);
  });
});

test('a till that nobody locks follows while it stands idle, but not in the middle of a sale', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  // Zero switches off the automatic lock, so no PIN comes along to bring the changes.
  await changeStoreUser(backend, 'owner', { TimeOutSecs: 0 });
  await page.clock.install();
  await signIn();
  await till.grid.pick('Shirt');
  await backend.patch('Layouts', 'Shop', { Name: 'Shelf' });
  // Counts the requests for the store itself: the pattern admits no longer path and ignores the
  // case.
  const loads = async () => (await backend.calls('Stores')).filter(({ path }) => /^stores$/i.test(path)).length;
  const before = await loads();
  // Sets the clock twenty minutes ahead without firing timers; the thirty seconds run below then
  // give the till's timers their turn.
  await page.clock.setSystemTime(Date.now() + 1_200_000);
  await page.clock.runFor(30_000);
  // A shirt is in the cart, so the till must not have loaded the store again.
  expect(await loads()).toBe(before);

  await till.cart.saleMenu('Cancel');
  await expect(till.cart.lines).toHaveCount(0);
  // The old layout name is still there, which shows that nothing has been taken over before the
  // next round of timers.
  await till.grid.showLayout('Shop');
  // Nobody waits for the reply, so it may take its time.
  await backend.hold({ path: 'Stores' });
  await page.clock.runFor(30_000);
  await backend.release();
  await expect(till.grid.pane.getByRole('tab', { name: 'Shelf', selected: true })).toBeVisible();
});

test('a calendar that nobody closes shows what is booked meanwhile, and keeps it without a line', async ({
  page,
  backend,
  signIn,
}) => {
  await changeStoreUser(backend, 'owner', { TimeOutSecs: 0 });
  await page.clock.install();
  await signIn();
  const calendar = new Calendar(page);
  await calendar.open('Bookings');
  await calendar.choose('Week');
  await expect(calendar.today).toBeVisible();
  // Ten o'clock today, so that the booking falls within the week on display.
  const bookedAt = dayjs().hour(10).toISOString();
  await backend.addOrder({ type: 2, lines: [{ item: 'Hem trousers', bookedAt }] });
  // Runs a little over a minute of page time, in which the calendar has to ask again by itself.
  await page.clock.runFor(61_000);
  await expect(calendar.cards).toHaveCount(1);

  await backend.fail({ path: 'TransactionsReport' });
  await page.clock.runFor(61_000);
  // Waits until the failed request is on record; otherwise the card could be checked before the
  // failure has happened.
  await expect
    .poll(() => backend.calls('TransactionsReport'))
    .toContainEqual(expect.objectContaining({ outcome: 500 }));
  await expect(calendar.cards).toHaveCount(1);
});

// Here `midnight` is the last millisecond of a Wednesday, 23:59:59.999, so ten minutes later it is
// Thursday. Setting only its hour keeps the minutes: hour(10) means 10:59:59.999.
test.describe('over midnight', () => {
  // The lock would close what stays open.
  test.use({ company: { timeOutSecs: 0 } });

  // Gone by, so that the session's token still holds.
  const midnight = dayjs().subtract(1, 'week').day(3).endOf('day');

  test('a list goes on with the new day', async ({ page, backend, signIn, history }) => {
    await backend.addOrder({ lines: [{ item: 'Shirt' }], at: midnight.hour(10).toISOString() });
    await page.clock.install({ time: midnight.subtract(10, 'minutes').toDate() });
    await signIn({ at: 'transactionhistory/bydate' });
    await expect(history.list.rows).toHaveCount(1);
    // Moving the time fires no timers, so the fast-forward after it is what lets the page notice
    // the new day.
    await page.clock.setSystemTime(midnight.add(10, 'minutes').toDate());
    await page.clock.fastForward(30_000);
    // The only order is from Wednesday, so the list for Thursday is empty.
    await expect(history.list.rows).toHaveCount(0);
    await expect(history.list.button('Filters')).toBeVisible();
  });

  test('"All" goes back to one day after "Overdue"', async ({ page, signIn }) => {
    const [firstDay, lastDay] = [page.getByLabel('Start date'), page.getByLabel('End date')];
    const newDay = midnight.add(1, 'day').format('DD/MM/YYYY');
    await page.clock.install({ time: midnight.subtract(10, 'minutes').toDate() });
    await signIn({ at: 'transactionhistory/bydate' });
    await page.getByRole('radio', { name: 'Overdue' }).click();
    await page.clock.setSystemTime(midnight.add(10, 'minutes').toDate());
    await page.clock.fastForward(30_000);
    await expect(lastDay).toHaveValue(newDay);
    // "Overdue" spans more than a day, so its start stays earlier while its end moves on to the
    // new day.
    await expect(firstDay).not.toHaveValue(newDay);
    await page.getByRole('radio', { name: 'All' }).click();
    // The single day to go back to is the new one, not the one on which the page was opened.
    await expect(firstDay).toHaveValue(newDay);
  });

  test('a sale that has waited in the cart is offered a new due date, and a quote one on which it still holds', async ({
    page,
    signIn,
    till,
  }) => {
    const due = page.getByRole('heading', { name: /^(Due|Exp): / });
    const back = page.getByRole('button', { name: 'Back', exact: true });
    await page.clock.install({ time: midnight.hour(9).toDate() });
    await signIn();
    await till.grid.pick('Shirt');
    await till.cart.pay();
    // Three days after the Wednesday on which the shirt was picked.
    await expect(due).toHaveText(`Due: ${midnight.add(3, 'days').format('DD/MM/YYYY')}`);
    await back.click();
    await page.clock.setSystemTime(midnight.add(5, 'days').hour(9).toDate());
    await till.cart.pay();
    // Day five has come and the old due date, day three, has passed, so the offer is counted anew:
    // 5 + 3 = 8.
    await expect(due).toHaveText(`Due: ${midnight.add(8, 'days').format('DD/MM/YYYY')}`);

    await back.click();
    await till.cart.saleMenu('Transaction type', 'Quote');
    await page.clock.setSystemTime(midnight.add(9, 'days').hour(9).toDate());
    await till.cart.pay();
    // On day nine the sale's due date of day eight is past as well, while the quote shows day ten,
    // which still lies ahead.
    await expect(due).toHaveText(`Exp: ${midnight.add(10, 'days').format('DD/MM/YYYY')}`);
  });

  test('a week calendar marks the new day', async ({ page, backend, signIn }) => {
    const calendar = new Calendar(page);
    await page.clock.install({ time: midnight.subtract(1, 'minute').toDate() });
    await backend.addOrder({ lines: [{ item: 'Shirt' }], dueAt: midnight.hour(10).toISOString() });
    await signIn();
    await calendar.open('Transactions due');
    await expect(calendar.cards).toHaveCount(1);
    await expect(calendar.today).toContainText('Wed');
    // From one minute before the day's end to one minute after it, which moves the mark from
    // Wednesday to Thursday within the same week.
    await page.clock.setSystemTime(midnight.add(1, 'minute').toDate());
    await page.clock.fastForward(30_000);
    await expect(calendar.today).toContainText('Thu');
  });
});
