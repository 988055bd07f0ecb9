/*
 * Plays a customer's booking under interruptions: the browser's Back, a lost reply, a wizard
 * closed too early, an item withdrawn, a phone turned, a second customer, a second window.
 * Settings are changed on the backend first, then the page object walks the wizard. Where the
 * order of events matters, a request is held or intercepted, the customer acts, and the reply is
 * let go. What the page shows is not trusted alone: several tests end by counting the sales and
 * charges that the backend holds.
 */
import { liftFinger } from '../../deliberate-presses';
import { expect } from '../../fixtures';
import { CustomerApp } from '../../pages/customer-app';
import { takeOnlinePaymentsBy } from '../pay-links/fixtures';
import { changeSettings, customerLogIn, newEmail, test } from './fixtures';

test.describe.configure({ timeout: 120_000 });

/**
 * The turning test also uses this viewport on its own, to go from lying to upright.
 */
const PHONE = { viewport: { width: 375, height: 740 }, hasTouch: true };

/**
 * Stops at the last step, before anything is confirmed or paid. The customer must be logged in and
 * on the home page, and the callers turn AutoSelectStaff on first, so that the time follows the
 * items directly.
 */
async function reviewFitting(app: CustomerApp): Promise<void> {
  await app.press('New appointment');
  await app.addItems('Hem trousers');
  await app.bookChosen();
  await app.chooseTime('Scheduling', '10:00 AM');
}

test('Back goes one step back in a booking, and from the home page to the store’s log-in', async ({
  backend,
  visit,
}) => {
  // With ChargeInAdvance the last step offers "Continue to payment"; without it the button is
  // "Confirm booking".
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true, ChargeInAdvance: true });
  // The hold has to stand before the visit, so that the log-in form is first measured without the
  // theme.
  await backend.hold({ path: 'CustomerApp/GetThemeAndFeatures' });
  const app = await visit(backend.storeId, PHONE);
  const userName = app.page.locator('mat-form-field', { has: app.page.locator('input[name=userName]') });
  await expect(userName).toBeVisible();
  // A box is null for a hidden element, and 0 would then stand in for the position; the visibility
  // check above rules that out.
  const pressed = (await userName.boundingBox())?.y ?? 0;
  await backend.release();
  // What comes late to a slow phone moves no other field under the finger.
  await expect(app.page.getByText('Harbour Cleaners')).toBeVisible();
  // The shift counts in both directions: 27 pixels up or down pass, 28 fail.
  expect(Math.abs(((await userName.boundingBox())?.y ?? 0) - pressed)).toBeLessThan(28);
  await app.logIn(customerLogIn(backend), backend.password);
  // Another tab than the first is opened, so that Back from the profile has a tab to restore.
  await app.tab('History');
  await app.userMenu('Manage profile');
  await expect(app.field('Full name')).toBeVisible();
  await app.page.goBack();
  await expect(app.field('Full name')).toBeHidden();
  await expect(app.page.getByRole('tab', { name: 'History' })).toHaveAttribute('aria-selected', 'true');
  await app.page.goBack();

  await reviewFitting(app);
  await expect(app.button('Continue to payment')).toBeVisible();
  await app.page.goBack();
  await expect(app.step).toHaveText('Scheduling');
  await app.chooseTime('Scheduling', '11:00 AM');
  await app.press('Continue to payment');
  await app.card.payWith();
  // Back straight after paying must neither undo the booking nor lead to a second charge.
  await app.page.goBack();
  await app.expectBooked();
  expect(await backend.charges()).toHaveLength(1);
  await app.page.goBack();
  await expect(app.page.getByText('Next appointment')).toBeVisible();

  // The number of history entries up to the log-in is not fixed here, so Back is repeated until
  // the address fits. The short limit lets the next try start after a second.
  await expect(async () => {
    await app.page.goBack();
    await expect(app.page).toHaveURL(/customerapp\/login/, { timeout: 1000 });
  }).toPass();
  await expect(app.page.getByText('Harbour Cleaners')).toBeVisible();
  await app.logIn(customerLogIn(backend), backend.password);
  await expect(app.page.getByText('Next appointment')).toBeVisible();

  // This address names no store and no log-in follows, so the app has to know both from before.
  await app.page.goto('/customerapp');
  await app.press('New appointment');
  await expect(app.step).toHaveText('Select items');
  await app.page.goBack();
  await expect(app.page.getByText('Next appointment')).toBeVisible();
});

test('on the booking’s own page, Back goes one step back, and leaves from the first', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
  // This address opens the wizard without a log-in, which is why an account is asked for after the
  // time.
  const app = await visit(`booking/${backend.storeId}`, PHONE);
  await app.addItems('Hem trousers');
  await app.bookChosen();
  await app.chooseTime('Scheduling', '10:00 AM');
  await expect(app.step).toHaveText('Create a new account');
  await app.page.goBack();
  await expect(app.step).toHaveText('Scheduling');
  // Turning to another week must not count as a step: the next Back has to reach the summary, not
  // the earlier week.
  await app.showNextWeek();
  for (const step of ['Booking summary', 'Select items']) {
    await app.page.goBack();
    await expect(app.step).toHaveText(step);
  }
  // The items are still chosen after going back, so the wizard can continue without adding them
  // again.
  await app.press(/^Continue/);
  await expect(app.step).toHaveText('Booking summary');
  // The wizard's own button has to go back in the history as well. If it added an entry, the
  // browser's Back below would return to the summary and not leave the app.
  await app.press('Back');
  await expect(app.step).toHaveText('Select items');
  await app.page.goBack();
  // A new page starts at about:blank, so that is the entry before the visit.
  await expect(app.page).toHaveURL('about:blank');
});

test('who changes a booking whose reply was lost is told that the first one stands', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
  const app = await visit(backend.storeId, PHONE);
  await app.logIn(customerLogIn(backend), backend.password);
  await reviewFitting(app);
  // Other calls share this path, so the handler below tells them apart by the request's body.
  const isPlacing = (url: URL) => url.pathname.endsWith('/proxy/route');
  await app.page.route(isPlacing, async (route) => {
    if (!route.request().postData()?.includes('InsertTransaction')) return route.continue();
    // The request does reach the server, so the booking stands, but the page gets null for an
    // answer and must take it as failed.
    await route.fetch();
    await route.fulfill({ json: null });
  });
  await app.press('Confirm booking');
  const notice = app.page.getByText('Your booking could not be placed.');
  await expect(notice).toBeVisible();
  // From here on replies arrive again, so that the second attempt hears what the server says.
  await app.page.unroute(isPlacing);

  await app.press('Back');
  // The customer now asks for 2 PM, but the booking for 10 AM is already stored. The wizard must
  // show 10 AM and leave a single sale.
  await app.chooseTime('Scheduling', '02:00 PM');
  await app.press('Confirm booking');
  await expect(app.wizard.getByRole('alert')).toContainText('This booking had already been placed');
  await expect(app.wizard).toContainText('10:00 AM');
  await expect(notice).toBeHidden();
  expect(await backend.sales()).toHaveLength(1);
});

test('a booking that is closed while it still loads does not disturb the next one', async ({ backend, visit }) => {
  const app = await visit(backend.storeId, PHONE);
  await app.logIn(customerLogIn(backend), backend.password);
  // Only one load is held, so the second booking can load while the first still waits.
  await backend.hold({ path: 'CustomerApp/GetBookingApp', times: 1 });
  await app.press('New appointment');
  await app.press('Close');

  await app.press('New pickup & delivery');
  await app.press('Schedule your pickup');
  await app.chooseTime('Schedule pickup', '10:00 AM');
  await app.chooseTime('Schedule delivery', '02:00 PM');
  await expect(app.step).toHaveText('Select items');
  // The wait starts before the release, since a reply that came earlier would be missed.
  const late = app.page.waitForResponse((reply) => !!reply.request().postData()?.includes('GetBookingApp'));
  await backend.release();
  // The rest of the booking runs after the late reply, when any harm from it would show.
  await late;
  await app.addItems('Shirt');
  await app.bookChosen();
  await liftFinger(app.page);
  await app.press('Continue to payment');
  await app.card.payWith();
  await app.expectBooked();
  // One sale with one payment of 8.50 means that the closed booking left nothing behind.
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 8.5 }] }]);
});

test('a service that is withdrawn meanwhile leads back to the choice', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
  const app = await visit(backend.storeId, PHONE);
  await app.logIn(customerLogIn(backend), backend.password);
  await reviewFitting(app);
  // The item goes after it was chosen, so it is the confirmation that has to notice.
  await backend.patch('Items', 'Hem trousers', { Disable: true });
  await app.press('Confirm booking');
  await expect(app.page.getByText('The services or their prices have changed.')).toBeVisible();
  await expect(app.step).toHaveText('Select items');
  await expect(app.page.locator('item-list')).not.toContainText('Hem trousers');
  expect(await backend.sales()).toEqual([]);
});

test('a phone that is turned while its card is charged still places the booking', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true, ChargeInAdvance: true });
  await takeOnlinePaymentsBy(backend, 'Stripe');
  const app = await visit(backend.storeId, { viewport: { width: 740, height: 375 }, hasTouch: true });
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await app.addItems('Hem trousers');
  await app.press('Book now');
  await app.chooseTime('Scheduling', '10:00 AM');
  await app.card.fill('4242 4242 4242 4242');
  // Held before the click, so that the card is charged while the page still waits for the answer.
  await backend.hold({ path: 'CardSimulator' });
  await app.card.payButton.click();
  // The phone may turn only once the charge exists; earlier, the test would not cover the moment
  // between charge and booking.
  await expect.poll(() => backend.charges()).toHaveLength(1);
  await app.page.setViewportSize(PHONE.viewport);
  // A form that was built anew for the other layout would have lost the number.
  await expect(app.card.number).toHaveValue('4242 4242 4242 4242');
  await backend.release();
  await app.expectBooked();
});

test('the next customer of a browser finds nothing of the one before', async ({ backend, visit }) => {
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New pickup & delivery');
  await app.press('Schedule your pickup');
  await app.chooseTime('Schedule pickup', '10:00 AM');
  await expect(app.step).toHaveText('Schedule delivery');
  // The reload comes in the middle of a booking, so whatever the browser keeps across it has to go
  // with the log-off.
  await app.page.reload();
  await app.userMenu('Log off');

  await app.press('Create your account now!');
  await app.signUp(newEmail(), 'Bob Lee');
  await app.press('New pickup & delivery');
  // The new customer starts at the location, whereas the one before could schedule a pickup at
  // once.
  await expect(app.step).toHaveText('Select location');
  await expect(app.page.getByRole('combobox', { name: 'Search address' })).toBeVisible();
  await expect(app.wizard).not.toContainText('Wattle Street');
});

test('a booking that another window has paid for is shown, and one that must be paid now asks for the card', async ({
  backend,
  visit,
}) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
  const app = await visit(backend.storeId);
  await app.logIn(customerLogIn(backend), backend.password);
  await app.press('New appointment');
  await app.addItems('Hem trousers');
  await app.press('Book now');
  await app.chooseTime('Scheduling', '10:00 AM');
  // Waiting for this button makes sure that the page has read the old settings before they change.
  await expect(app.button('Confirm booking')).toBeVisible();
  await changeSettings(backend, 'Appointment', { ChargeInAdvance: true });
  await app.press('Confirm booking');
  await app.card.number.waitFor();

  // A page of the same context shares the session and the storage. The second window gets to the
  // card without choosing anything, so it picks up the same unfinished booking.
  const second = new CustomerApp(await app.page.context().newPage());
  await second.page.goto(`/customerapp/${backend.storeId}`);
  await second.card.number.waitFor();
  await app.card.payWith();
  await app.expectBooked();
  // The second window still shows the card form, but paying there must lead to the booking that
  // exists. The counts below stay at one charge and one sale.
  await second.card.payWith();
  await second.expectBooked();
  expect(await backend.charges()).toHaveLength(1);
  expect(await backend.sales()).toHaveLength(1);
});
