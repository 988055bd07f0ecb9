/*
 * Sets up the customer app, pickup and delivery, and appointments in one long test, then opens the
 * booking page inside another web page, as a shop's own website would. Accepted settings are read
 * back from the backend records as parsed JSON. The embed code and the address pass through the
 * clipboard, for which the tests ask permission. A short second test checks that a cashier does
 * not stay on the same routes.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';

test.describe.configure({ timeout: 180_000 });
test.use({ permissions: ['clipboard-read', 'clipboard-write'] });

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const openStep = (page: Page, name: string) => page.locator('mat-step-header', { hasText: name }).click();

async function addChip(page: Page, kind: string, name: string): Promise<void> {
  await press(page, `Add ${kind}`);
  await page.getByRole('menuitem', { name }).click();
}

async function copy(page: Page, box: number): Promise<string> {
  await page.getByRole('button', { name: 'Copy' }).nth(box).click();
  return page.evaluate(() => navigator.clipboard.readText());
}

test('the owner sets up the customer app and both kinds of booking, and embeds one @main', async ({
  page,
  backend,
  signIn,
  shell,
  browser,
}) => {
  // A field that is not set yet parses to null, which fails the comparison, so the polls below try
  // again instead of stopping on a parse error.
  const saved = async (controller: string, id: string, field: string) =>
    JSON.parse(((await backend.record(controller, id))[field] as string | undefined) ?? 'null') as unknown;
  await signIn({ at: 'settings/menu' });

  await page.getByRole('link', { name: 'Customer app' }).click();
  await openStep(page, 'New customer signup');
  await page.getByRole('checkbox', { name: 'Enforce phone entry' }).check();
  await openStep(page, 'Automated actions');
  await press(page, 'Add automated action');
  await expect(shell.toast('Action not found.')).toBeVisible();
  await press(page, 'Save');
  await expect
    .poll(() => saved('Companies', backend.companyId, 'CustomerAppSettingsJson'))
    .toMatchObject({ EnforcePhone: true });

  await shell.visit('customeraccess/pickupdelivery');
  await expect(page.getByText('this store has no payment method for paying online')).toBeVisible();
  await openStep(page, 'Driver / Staff selection');
  await press(page, 'Add driver');
  await press(page, 'Save');
  await expect(shell.toast('Select coverage for "')).toBeVisible();
  await press(page, 'Set coverage');
  // The place name shows that the map has been drawn; clicks before that could be lost.
  await page.locator('map').getByText('Surry Hills').waitFor();
  // Three corners, then a click two pixels from the first one in both directions, which closes the
  // shape. That click is not stored as a point, so Coverage has three entries.
  for (const [x, y] of [
    [400, 200],
    [800, 200],
    [600, 550],
    [402, 202],
  ])
    await page.locator('map').click({ position: { x, y } });
  await press(page, 'Done');
  await page.getByLabel('Interval capacity').fill('0');
  await expect(page.getByRole('button', { name: 'Edit coverage' })).toBeVisible();
  await press(page, 'Save');
  await expect(shell.toast('must be at least 1')).toBeVisible();
  await page.getByLabel('Interval capacity').fill('3');
  await press(page, 'Save');
  await expect
    .poll(() => saved('Stores', backend.storeId, 'PickupDeliverySettingsJson'))
    .toMatchObject({ Users: [{ IntervalCapacity: 3, Coverage: [{}, {}, {}] }] });

  await shell.visit('customeraccess/appointments');
  await openStep(page, 'Staff selection');
  await addChip(page, 'User', backend.users.manager.displayName);
  await openStep(page, 'Select services');
  await addChip(page, 'Layout', 'Alterations');
  // Status 200 with an Error in the body is a refusal, and it happens once: pressing Save again,
  // with nothing entered anew, must succeed.
  await backend.fail({ path: 'Stores/', method: 'PUT', status: 200, body: { Error: 'Not now.' }, times: 1 });
  await press(page, 'Save');
  await expect(shell.toast('Not now.')).toBeVisible();
  await press(page, 'Save');
  await expect
    .poll(() => saved('Stores', backend.storeId, 'AppointmentSettingsJson'))
    .toMatchObject({ Users: [backend.users.manager.userId], Layouts: [expect.any(String)] });

  await page.getByRole('tab', { name: 'Setup on website' }).click();
  expect(await copy(page, 1)).toMatch(/\/customerapp\/booking\/[\w-]{22}\?height=700&width=1000$/);
  // A new context shares no sign-in with the office page. Service workers are blocked because
  // requests they handle would bypass route().
  const website = await (await browser.newContext({ serviceWorkers: 'block' })).newPage();
  const address = new URL('/shop-website', page.url()).href;
  // The width decides the path: at 500 the customer gets a summary first, at 1000 the button leads
  // straight to scheduling.
  for (const [width, onwards] of [
    ['500', /^Continue/],
    ['1000', 'Book now'],
  ] as const) {
    await page.getByLabel('iframe width').fill(width);
    // Leaving the field commits the width before the embed code is copied.
    await page.getByLabel('iframe width').blur();
    const body = await copy(page, 0);
    expect(body).toContain(`width="${width}px"`);
    // The copied HTML is served as a page of its own, at an address that differs for the two
    // widths.
    await website.route(address + width, (route) => route.fulfill({ contentType: 'text/html', body }));
    await website.goto(address + width);
    const embed = website.frameLocator('iframe');
    await embed.getByRole('button', { name: /^Hem dress/ }).click();
    await embed.getByRole('button', { name: onwards }).click();
    await expect(embed.getByRole('heading', { level: 1 })).toHaveText(
      width === '500' ? 'Booking summary' : 'Scheduling',
    );
  }
  await website.context().close();
});

test('a cashier is refused the pages', async ({ page, signIn, shell }) => {
  await signIn({ as: 'cashier' });
  for (const route of ['customerapp', 'pickupdelivery', 'appointments']) {
    await shell.visit(`customeraccess/${route}`);
    await expect(page).not.toHaveURL(/customeraccess/);
  }
});
