/*
 * Follows customers through their own app: signing up by invitation, reading the history, editing
 * the profile, and losing or regaining access to an account. A test prepares the store through the
 * backend, opens the app with visit and logs in, then often changes the data behind the open page
 * to see how the app copes. Some failures are staged by having the backend refuse, empty or cut
 * off a named request a set number of times. The last test also works the till, to show that what
 * the staff do there reaches the customer's page.
 */
import { createTestCompany } from '@backend/testing/controls-client';
import dayjs from 'dayjs';
import { expect } from '../../fixtures';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { changeSettings, customerLogIn, newEmail, test } from './fixtures';

test.describe.configure({ timeout: 120_000 });

test('an invitation joins the account to the customer and their history, once', async ({ backend, visit }) => {
  const { ContactId } = await backend.record<{ ContactId: string }>('Contacts', 'Ben Carter');
  // Twelve orders fill one page of ten and leave two for the next.
  for (let count = 0; count < 12; count++)
    await backend.addOrder({ customer: 'Ben Carter', lines: [{ item: 'Shirt' }] });
  const invitation = `signup/${backend.storeId}/${ContactId}`;
  const app = await visit(invitation);
  // The address of an existing log-in is refused, and the same form must then accept another
  // address.
  await app.signUp(customerLogIn(backend), 'Wrong Name');
  await expect(app.page.getByText('This email address is already registered.')).toBeVisible();
  await app.signUp(newEmail(), 'Benjamin Carter');
  // A brand-new log-in that has points and credit at once must have been joined to the existing
  // customer.
  await expect(app.page.getByText('400 points and $25.00 in credit')).toBeVisible();
  // Looked up by id, because the name given at sign-up has replaced Ben with Benjamin.
  expect(await backend.record('Contacts', ContactId)).toMatchObject({ FirstName: 'Benjamin', LastName: 'Carter' });

  await app.tab('History');
  await expect(app.button('View details')).toHaveCount(10);
  await app.press('Next page');
  await expect(app.button('View details')).toHaveCount(2);
  await app.button('View details').first().click();
  await expect(app.page.getByRole('dialog')).toContainText('Shirt');
  // Payment opens in a new tab, so the context is listened to before the click that opens it.
  const opened = app.page.context().waitForEvent('page');
  await app.page.getByRole('link', { name: 'Pay online' }).click();
  await expect((await opened).getByLabel('Card number')).toBeVisible();

  // The same link is tried with a fresh address, so a refusal can only come from the invitation
  // being used up.
  const other = await visit(invitation);
  await other.signUp(newEmail(), 'Somebody Else');
  await expect(other.page.getByText('This invitation can no longer be used.')).toBeVisible();
});

test('a group reads its members’ orders, each with its name', async ({ backend, visit }) => {
  const group = await backend.record('Contacts', 'Alice Morgan');
  await backend.patch('Contacts', 'Alice Morgan', { ContactType: 10 });
  // Ben is tied to Alice through his ContactGroupId and Priya is not, so her order is the one that
  // must stay out.
  await backend.patch('Contacts', 'Ben Carter', { ContactGroupId: group['ContactId'] });
  for (const customer of ['Ben Carter', 'Priya Patel'])
    await backend.addOrder({ customer, lines: [{ item: 'Shirt' }] });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.tab('History');
  // An array with one pattern demands exactly one matching row, which also proves that Priya's
  // order is missing.
  await expect(app.page.getByRole('row').filter({ hasText: 'View details' })).toHaveText([/Ben Carter/]);
});

test('a customer reads what was done and collected, and is not offered to delete it', async ({ backend, visit }) => {
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }], state: 'collected' });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.tab('History');
  await app.press('View details');
  // Each entry holds the link to press, the title of the dialog it opens and the whole text of its
  // single list item.
  for (const [link, title, entry] of [
    ['100% processed', 'Processed items', 'Shirt #1 100% processed'],
    ['(1 collected)', 'Collected items', 'Shirt#1'],
  ]) {
    await app.press(link);
    const list = app.page.getByRole('dialog', { name: title });
    await expect(list.getByRole('listitem')).toHaveText(entry);
    // The locator must find exactly one button, so this fails as soon as a delete button stands
    // beside Close.
    await expect(list.getByRole('button')).toHaveAccessibleName('Close');
    await list.getByRole('button').click();
  }
});

test('a customer changes profile and password, logs off and logs in anew', async ({ backend, visit }) => {
  // The contact holds two addresses and logs in with one of them. The check after saving expects
  // the whole string back.
  const Email = `${customerLogIn(backend)}, home@example.com`;
  await backend.patch('Contacts', 'Alice Morgan', { Email });
  const app = await visit(`${backend.storeId}?width=500&height=600`);
  // One successful answer with an empty body leaves the app without data; it has to offer a retry
  // rather than a blank page.
  await backend.fail({ path: 'CustomerApp/GetCustomerApp', status: 200, body: null, times: 1 });
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('Try again');
  await expect(app.page.getByRole('heading', { name: 'Hello Alice' })).toBeVisible();
  // The size asked for in the address must still hold after the log-in.
  expect(await app.page.locator('customercustomer').boundingBox()).toMatchObject({ width: 500, height: 600 });

  // Changed behind the open page, so a save that sent back the street read at log-in would undo
  // it.
  await backend.patch('Contacts', 'Alice Morgan', { Street: '9 New Street', Latitude: null, Longitude: null });
  await app.userMenu('Manage profile');
  await app.field('Full name').fill('Alicia Morgan');
  await app.press('Reset password');
  for (const label of ['New Password', 'repeat new Password']) {
    await app.field(label).fill('second secret 2');
    // Enter is pressed in the first field too, while the repeat is still empty; the form must bear
    // that and accept the complete pair afterwards.
    await app.field(label).press('Enter');
  }
  await expect(app.page.getByText('Password changed successfully')).toBeVisible();
  // A refusal arrives with status 200 and an Error in its body, and its text is shown as it
  // stands.
  await backend.fail({ path: 'CustomerApp/UpdateContact', status: 200, body: { Error: 'Not now.' }, times: 1 });
  await app.press('Save');
  await expect(app.page.getByText('Not now.')).toBeVisible();
  // The connection is cut often enough for the app to give up on this save. The next press must
  // succeed without the name being typed again.
  await backend.cut({ path: 'CustomerApp/UpdateContact', times: 11 });
  await app.press('Save');
  await expect(app.page.getByText('The service could not be reached.')).toBeVisible();
  await app.press('Save');
  await expect(app.page.getByText('Account saved.')).toBeVisible();
  // The store has corrected the address since the page was opened.
  expect(await backend.record('Contacts', 'Alicia Morgan')).toMatchObject({
    FirstName: 'Alicia',
    Street: '9 New Street',
    Email,
    Phones: expect.stringContaining('0491570006'),
  });

  await app.userMenu('Log off');
  await app.logIn(customerLogIn(backend), 'second secret 2');
  await expect(app.page.getByRole('heading', { name: 'Hello Alicia' })).toBeVisible();
  // One call for each of the two log-ins, so the second one fetches the bookings anew.
  await expect.poll(() => backend.calls('CustomerApp/GetUpcomingBookings')).toHaveLength(2);

  // The page does not learn of this by itself; the request behind the next tab is what leads to
  // the log-in.
  await backend.expireTokens();
  await app.tab('History');
  await expect(app.page).toHaveURL(/customerapp\/login/);
});

test('the start page leads a customer to their own store, and a new one to the search', async ({
  page,
  backend,
  startPage,
}) => {
  await page.goto('/app/start/customer');
  // An address without an account gets the store search, whereas the known one further down goes
  // straight to its store.
  await startPage.enterName(newEmail());
  await page.getByRole('button', { name: 'Search store' }).click();
  await expect(page.getByLabel('Enter name of the store')).toBeVisible();

  await startPage.logIn({ userName: customerLogIn(backend), password: backend.password });
  await expect(page.getByRole('heading', { name: 'Hello Alice' })).toBeVisible();
  // The pattern wants 22 characters directly after customerapp and nothing behind them, so a page
  // still at customerapp/login would not match.
  await expect(page).toHaveURL(/\/customerapp\/[\w-]{22}$/);
});

// The empty address is the home page, where the appointment has to be started by a button; the
// booking page opens with the services.
for (const [place, address] of Object.entries({ home: '', 'booking page': 'booking/' })) {
  test(`a log-in that runs out over night on the ${place} says so, and the booking goes on after the next one`, async ({
    backend,
    visit,
  }) => {
    // With the staff chosen automatically, the times follow straight after Book now.
    await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
    const app = await visit(backend.storeId);
    await app.logIn(customerLogIn(backend), backend.password);
    await expect(app.page.getByRole('heading', { name: 'Hello Alice' })).toBeVisible();
    // A clock that is put in under a living page cannot take back what the page has planned.
    await app.page.goto('about:blank');
    await app.page.clock.install();
    await app.page.goto(`/customerapp/${address}${backend.storeId}`);
    if (!address) await app.press('New appointment');
    await app.addItems('Hem trousers');
    await app.press('Book now');
    await app.showNextWeek();

    // Only the browser's clock jumps ahead, by 13 hours, and the server's stays. The app therefore
    // has to notice the lapse by its own time.
    await app.page.clock.setFixedTime(Date.now() + 13 * 3_600_000);
    await app.time('10:00 AM').click();
    await expect(app.page.getByText('You have been away for a while. Please log in again')).toBeVisible();
    await app.logIn(customerLogIn(backend), backend.password);
    // Service and time are not chosen again: the log-in returns to the step that follows the time
    // picked before it.
    await expect(app.step).toHaveText('Review and confirm booking');
    await app.press('Confirm booking');
    await app.expectBooked();
  });
}

test('an account that the store has closed leads to the log-in, and one that it has joined to another goes on', async ({
  backend,
  visit,
}) => {
  const { ContactId } = await backend.record<{ ContactId: string }>('Contacts', 'Alice Morgan');
  const { ContactId: kept } = await backend.record<{ ContactId: string }>('Contacts', 'Ben Carter');
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await expect(app.page.getByRole('heading', { name: 'Hello Alice' })).toBeVisible();

  await app.userMenu('Manage profile');
  // The account is closed while its profile is open, so the save is the first to find out.
  await backend.patch('Contacts', 'Alice Morgan', { IsDeleted: true });
  await app.press('Save');
  await expect(app.page.getByText('This account no longer exists.')).toBeVisible();
  await expect(app.page).toHaveURL(/customerapp\/login/);

  // Ben's contact is the primary one and stays. Alice's unchanged log-in must from then on open
  // his account.
  await backend.call('GET', `Contacts/Merge?primaryContactId=${kept}&secondaryContactId=${ContactId}`);
  await app.logIn(customerLogIn(backend), backend.password);
  await expect(app.page.getByRole('heading', { name: 'Hello Ben' })).toBeVisible();

  // With the remaining contact closed too, the log-in has no account left to lead to, and the app
  // offers to create one.
  await backend.patch('Contacts', 'Ben Carter', { IsDeleted: true });
  await app.page.reload();
  await expect(app.page).toHaveURL(`/customerapp/login/${backend.storeId}`);
  await app.logIn(customerLogIn(backend), backend.password);
  await expect(app.page.getByText('This account has been closed. Please create a new one')).toBeVisible();
  await expect(app.button('Create your account now!')).toBeVisible();
});

test('the link of another of their shops leads a customer to that one', async ({ backend, server, visit }) => {
  // Both companies have a customer called Alice, so the greeting cannot tell them apart. The call
  // counted at the second company does.
  const other = await createTestCompany(server.url, { customerApp: true });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await expect(app.page.getByRole('heading', { name: 'Hello Alice' })).toBeVisible();
  // The reload shows that the log-in is kept within one store, so having to log in again below
  // comes from the change of store.
  await app.page.reload();
  await expect(app.page.getByRole('heading', { name: 'Hello Alice' })).toBeVisible();

  await app.page.goto(`/customerapp/${other.storeId}`);
  await app.logIn(customerLogIn(other), other.password);
  await expect(app.page.getByRole('heading', { name: 'Hello Alice' })).toBeVisible();
  expect(await other.calls('CustomerApp/GetCustomerApp')).toHaveLength(1);
});

test('a visitor from another time zone reads the whole history on a phone', async ({ backend, visit }) => {
  for (let count = 0; count < 4; count++)
    await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
  // Kathmandu is 5 hours 45 minutes ahead of UTC, an offset that is not a whole number of hours.
  const app = await visit(backend.storeId, { viewport: { width: 375, height: 740 }, timezoneId: 'Asia/Kathmandu' });
  await app.logIn(customerLogIn(backend), backend.password);
  const whoseTimes = app.page.getByText("Times are the store's");
  await expect(whoseTimes).toBeVisible();
  // The notice must also come up when the app starts with a stored log-in, not just after the
  // form.
  await app.page.reload();
  await expect(whoseTimes).toBeVisible();
  await app.tab('History');
  await expect(whoseTimes).toBeVisible();
  // The box is measured once, without retrying, so a row has to be there first. More than 450 of
  // the 740 pixels must go to the list.
  await app.button('View details').first().waitFor();
  expect((await app.page.locator('transactions-list').boundingBox())?.height).toBeGreaterThan(450);
});

test('a refunded appointment leaves its customer’s page, and others can have the hour', async ({
  page,
  backend,
  signIn,
  till,
  visit,
}) => {
  const { userId } = backend.users.manager;
  // With a single staff member the appointment blocks its hour completely; with two, the hour
  // could be free even without the refund.
  await changeSettings(backend, 'Appointment', { Users: [userId] });
  // Steps back to this week's Monday: day() is 0 on a Sunday, giving 6 days back, and 1 on a
  // Monday, giving 0. Ten days on is the Thursday of next week, whatever day the test runs.
  const monday = dayjs().subtract((dayjs().day() + 6) % 7, 'day');
  const bookedAt = monday.add(10, 'day').startOf('day').hour(10).toISOString();
  const lines = [{ item: 'Hem trousers', bookedAt, bookedWith: userId }];
  await backend.addOrder({ customer: 'Alice Morgan', type: 2, state: 'paid', lines });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await expect(app.page.getByText('Next appointment')).toBeVisible();

  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  await dialog.choose('Refund / Return');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();

  // The customer's page has stayed open through the refund, and changing the tab must be enough to
  // bring the new state.
  await app.tab('Appointments');
  await expect(app.page.getByText('No upcoming Appointment found.')).toBeVisible();
  await app.tab('Home');
  await app.press('New appointment');
  await app.addItems('Hem trousers');
  // The button may carry either label, so the pattern accepts both.
  await app.press(/^Continue|Book now/);
  await app.showNextWeek();
  await expect(app.time('10:00 AM')).toBeVisible();
});
