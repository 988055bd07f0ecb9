import { expect } from '../../fixtures';
import type { CustomerApp } from '../../pages/customer-app';
import { changeSettings, customerLogIn, test } from './fixtures';

test.describe.configure({ timeout: 120_000 });

const PHONE = { viewport: { width: 375, height: 740 }, hasTouch: true };

async function reviewFitting(app: CustomerApp): Promise<void> {
  await app.press('New appointment');
  await app.addItems('Hem trousers');
  await app.press(/^Continue/);
  await app.press('Book now');
  await app.chooseTime('Scheduling', '10:00 AM');
}

test('Back goes one step back in a booking, and from the home page to the store’s log-in', async ({
  backend,
  visit,
}) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true, ChargeInAdvance: true });
  const app = await visit(backend.storeId, PHONE);
  await app.logIn(customerLogIn(backend), backend.password);
  await reviewFitting(app);
  await expect(app.button('Continue to payment')).toBeVisible();
  await app.page.goBack();
  await expect(app.step).toHaveText('Scheduling');
  await app.chooseTime('Scheduling', '11:00 AM');
  await app.press('Continue to payment');
  await app.card.payWith();
  await app.page.goBack();
  await app.expectBooked();
  expect(await backend.charges()).toHaveLength(1);
  await app.page.goBack();
  await expect(app.page.getByText('Next appointment')).toBeVisible();

  await expect(async () => {
    await app.page.goBack();
    await expect(app.page).toHaveURL(/customerapp\/login/, { timeout: 1000 });
  }).toPass();
  await expect(app.page.getByText('Harbour Cleaners')).toBeVisible();
  await app.logIn(customerLogIn(backend), backend.password);
  await expect(app.page.getByText('Next appointment')).toBeVisible();

  await app.page.goto('/customerapp');
  await app.press('New appointment');
  await expect(app.step).toHaveText('Select items');
  await app.page.goBack();
  await expect(app.page.getByText('Next appointment')).toBeVisible();
});

test('who changes a booking whose reply was lost is told that the first one stands', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
  const app = await visit(backend.storeId, PHONE);
  await app.logIn(customerLogIn(backend), backend.password);
  await reviewFitting(app);
  const isPlacing = (url: URL) => url.pathname.endsWith('/proxy/route');
  await app.page.route(isPlacing, async (route) => {
    if (!route.request().postData()?.includes('InsertTransaction')) return route.continue();
    await route.fetch();
    await route.fulfill({ json: null });
  });
  await app.press('Confirm booking');
  const notice = app.page.getByText('Your booking could not be placed.');
  await expect(notice).toBeVisible();
  await app.page.unroute(isPlacing);

  await app.press('Back');
  await app.chooseTime('Scheduling', '02:00 PM');
  await app.press('Confirm booking');
  await expect(app.wizard.getByRole('alert')).toContainText('This booking had already been placed');
  await expect(app.wizard).toContainText('10:00 AM');
  await expect(notice).toBeHidden();
  expect(await backend.sales()).toHaveLength(1);
});

test('a service that is withdrawn meanwhile leads back to the choice', async ({ backend, visit }) => {
  await changeSettings(backend, 'Appointment', { AutoSelectStaff: true });
  const app = await visit(backend.storeId, PHONE);
  await app.logIn(customerLogIn(backend), backend.password);
  await reviewFitting(app);
  await backend.patch('Items', 'Hem trousers', { Disable: true });
  await app.press('Confirm booking');
  await expect(app.page.getByText('The services or their prices have changed.')).toBeVisible();
  await expect(app.step).toHaveText('Select items');
  await expect(app.page.locator('item-list')).not.toContainText('Hem trousers');
  expect(await backend.sales()).toEqual([]);
});
