/*
 * Changes settings on the company's account pages and follows each change to where it counts: the
 * stored records, the sale screen, the device's own database or a log-in. `backend.fail` spoils
 * one call with status 200 and a body that means no, which shows whether the page reads the answer
 * and not just the status. Steps within a test build on each other, so a record made early is
 * renamed, used or refused deletion later on.
 */
import { createTestCompany } from '@backend/testing/controls-client';
import { LocalKey } from '@core/databases/local-key';
import { ringUp } from '../../counter/checkout/sales';
import { localRows } from '../../local-rows';
import { CardEntry } from '../../pages/card-entry';
import { sessionValue } from '../../session';
import { expect, mailedCode, PAY_DETAILS, test } from './account-test';

test('extra fields and bought credit outlive Save, and reach the sale screen', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  account,
}) => {
  test.slow();
  await signIn();
  await shell.visit('account/company');
  await account.showTab('Extra fields');
  for (const [Name, target] of [
    ['Hanger', 'Contact'],
    ['Bag colour', 'Transaction'],
  ]) {
    await account.button('New extra field').click();
    await account.fill({ Name, 'Default value': 'Blue' }, account.dialog);
    await account.choose('Target', target);
    await shell.answer('Done');
    await account.addToRegister();
  }
  // No target is chosen this time. The toast shows that the field counts as a contact field, where
  // "Hanger" is taken, while the same name for another target is not tried.
  await account.button('New extra field').click();
  await account.fill({ Name: 'Hanger' }, account.dialog);
  await shell.answer('Done');
  await expect(shell.toast('Another contact field is called "Hanger".')).toBeVisible();
  await shell.answer('Back');
  // The first deletion is answered with `false`, so the field must stay on the page until the
  // second try.
  await backend.fail({ path: 'ExtraFields', method: 'DELETE', status: 200, body: false, times: 1 });
  for (const remaining of [1, 0]) {
    await account.button('Delete Starch').click();
    await shell.answer('Yes, delete extra field');
    // One call after the first round (2 - 1) and two after the second (2 - 0). Without this wait,
    // the first round would find its one button before the deletion was even sent.
    await expect.poll(async () => (await backend.calls('ExtraFields/')).length).toBe(2 - remaining);
    await expect(account.button('Delete Starch')).toHaveCount(remaining);
  }

  await account.showTab('Text messages');
  // Only one offer opens.
  await account.button('Buy more').dblclick();
  await page.getByRole('button', { name: 'Buy now' }).first().click();
  await new CardEntry(page).payWith();
  await expect(page.getByText('Total text message balance: 1,000')).toBeVisible();

  await account.showTab('Route calculations');
  await expect(page.getByText(/Route calculation credit balance: \d/)).toBeVisible();

  await account.showTab('Pinned fields');
  await account.pick('New pinned field', 'Customer/Contact', page.locator('pinned-fields'));
  await account.choose('Customer field name', 'Ext-Hanger');
  await account.button('Save').click();
  await expect.poll(async () => (await backend.records('Companies'))[0]['PinnedFields']).toContain('Ext-Hanger');
  await account.showTab('Extra fields');
  await account.card('Customer extra fields').getByRole('button', { name: 'Hanger' }).first().click();
  await account.fill({ Name: 'Hanger type' }, account.dialog);
  await shell.answer('Done');
  // The pinned field refers to the extra field by name, so the renaming must reach it as well. The
  // old name is the beginning of the new one, so only the longer text proves the change.
  await expect.poll(async () => (await backend.records('Companies'))[0]['PinnedFields']).toContain('Ext-Hanger type');
  await account.showTab('Text messages');
  // The company has been saved since the purchase. A save that sent the balance as first loaded
  // would have undone it.
  await expect(page.getByText('Total text message balance: 1,000')).toBeVisible();

  await shell.visit('transact/cart');
  await till.cart.chooseCustomer('Ben Carter');
  // Nobody gave this customer a value, so "Blue" is the field's default, shown under its new name.
  await expect(page.getByRole('button', { name: 'Customer details' })).toContainText(/Hanger type\s*Blue/);
  await till.grid.pick('Shirt');
  await till.cart.pay();
  await expect(page.getByRole('textbox', { name: 'Bag colour' })).toHaveValue('Blue');
});

test.describe('west of Greenwich', () => {
  // Midnight UTC on 1 May is still 30 April in Los Angeles, so a date that passes through local
  // time shifts by a day and is found out.
  test.use({ timezoneId: 'America/Los_Angeles' });

  test('a pay structure keeps its day, is put back when it cannot be saved, and goes to a user', async ({
    page,
    backend,
    signIn,
    shell,
    account,
  }) => {
    const stored = async () => String((await backend.records('Companies'))[0]['EmployeePayStructuresJson']);
    // A locator is looked up at each use, so it can be made before the pay structure exists.
    const row = page.getByRole('listitem').filter({ hasText: 'Holidays' });
    await signIn({ at: 'account/company' });
    await account.showTab('Employee pay structures');
    await account.button('New pay structure').click();
    await account.fill({ Name: 'Holidays' }, account.dialog);
    await shell.answer('Save');
    await expect(shell.toast('No rules added')).toBeVisible();
    await account.pick('Add new rule', 'Specific date', account.dialog);
    // The day comes first: this is 1 May, stored below as `2027-05-01`.
    await account.fill({ 'Select a date': '01/05/2027' });
    await account.pick('Add new rule', 'Weekly overtime', account.dialog);
    // The newest rule stands last, so this sets the overtime's rate and leaves the date's rate at
    // 50.
    await account.dialog.getByLabel('rate').last().fill('-20');
    await shell.answer('Save');
    await expect(row).toBeVisible();
    const saved = await stored();
    expect(saved).toContain(
      '[{"RuleType":"Specific date","Rate":50,"Date":"2027-05-01T00:00:00.000Z"},{"RuleType":"Weekly overtime","Rate":-20,"WeeklyOverTime":40}]',
    );

    // The back-end answers with status 200 but without a company, which has to count as not saved.
    await backend.fail({ path: 'Companies', method: 'PUT', status: 200, body: null, times: 1 });
    await account.button('Edit', row).click();
    await expect(page.getByLabel('Select a date')).toHaveValue('01/05/2027');
    const rate = account.dialog.getByLabel('rate').first();
    await rate.fill('double');
    // A rate that is no number blocks Save, while the "100 %" that follows is accepted with its
    // sign.
    await expect(account.button('Save', account.dialog)).toBeDisabled();
    await rate.fill('100 %');
    await shell.answer('Save');
    await expect(shell.toast('Could not save')).toBeVisible();
    await account.showTab('General');
    await account.fill({ 'Company name': 'Harbour & Co' });
    // Saves the company for another reason. Had the refused rate of 100 stayed in the page's copy,
    // it would be stored along with the name.
    await account.button('Save').click();
    await expect.poll(async () => (await backend.records('Companies'))[0]['Name']).toBe('Harbour & Co');
    expect(await stored()).toBe(saved);

    await shell.visit('account/users');
    await account.fill(PAY_DETAILS);
    await account.choose('Pay structure', 'Holidays');
    await account.save();
    // The user's pay structure must occur word for word in the company's JSON.
    expect(saved).toContain((await backend.record('Users', 'Olivia Hart'))['PayStructure']);
    await shell.visit('account/company');
    await account.showTab('Employee pay structures');
    await account.button('Delete', row).click();
    await expect(shell.toast('"Holidays" has been used for "Olivia Hart" and cannot be deleted')).toBeVisible();
  });
});

test('this device is trusted, and another loses its trust', async ({ page, backend, signIn, shell, account }) => {
  // Asking for a refresh token in the name of "Back room" is what puts a second device on the
  // list.
  const refreshToken = await backend.call('GET', 'jwt/GetNewRefreshToken?deviceId=back&deviceName=Back%20room');
  const refresh = async () => backend.call('POST', 'jwt/refresh', { token: await backend.token(), refreshToken });
  const device = (name: string) => page.getByRole('listitem').filter({ hasText: name });
  await signIn({ at: 'account/company' });
  await account.showTab('Trusted devices');

  await account.button('Remove device', device('Front till (This device)')).click();
  await account.button('Trust device').click();
  await page.getByRole('textbox', { name: 'Trusted device name' }).press('Enter');
  await expect(device('Quay Street device name (This device)')).toBeVisible();

  // Shows that the other device's token works at first, so that the `null` after its removal is
  // due to the removal.
  expect(await refresh()).toHaveProperty('token');
  // The first removal is answered with `false`, so the device has to stay listed for the second
  // try.
  await backend.fail({ path: 'Companies/RemoveTrustedDevice', status: 200, body: false, times: 1 });
  await account.button('Remove device', device('Back room')).click();
  await expect(shell.toast('The device could not be removed')).toBeVisible();
  await account.button('Remove device', device('Back room')).click();
  await expect(device('Back room')).toBeHidden();
  expect(await refresh()).toBeNull();
  // Removing the other device must leave this one its own refresh token.
  expect(await sessionValue(page, LocalKey.RefreshToken)).toBeTruthy();
});

test('clearing the caches keeps a queued sale and the one in hand; a broken rebuild is made good', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  account,
}) => {
  test.slow();
  const contacts = async () => (await localRows(page, backend.companyId, 'Contacts')).length;
  await signIn();
  // Counted before any cache is touched, as the number that each rebuild has to reach again.
  const everybody = await contacts();
  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.cash();
  await till.summary.finish();
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await ringUp(till, 'Shop', ['Lint roller'], 'Ben Carter');
  await till.pay.cash();
  await till.summary.finish();
  await till.grid.showLayout('Shop');
  await till.grid.pick('Garment bag');
  // Turns away only the calls that contain `UpdateMulti` and lets the rest through. It must be in
  // place before the back-end returns, or the queued sale would be sent and there would be nothing
  // left to keep.
  await page.route('**/proxy/route', (route) =>
    route.request().postData()?.includes('UpdateMulti')
      ? route.fulfill({ json: { Error: 'Not now' } })
      : route.fallback(),
  );
  await backend.comeBack();
  await expect(shell.offlineBanner).toBeHidden({ timeout: 30_000 });

  await shell.visit('account/company');
  await account.showTab('Local cache');
  await account.button('Clear cache').click();
  await account.button('Disable customer cache').click();
  await expect(account.button('Activate customer cache')).toBeEnabled();
  expect(await contacts()).toBe(0);
  await account.button('Activate customer cache').click();
  await expect(page.getByText(`Cached customers: ${everybody}`)).toBeVisible();
  const kept = await localRows(page, backend.storeId, 'Transactions');
  // Of the three sales begun, the queued one and the one in hand remain on the device. Sorting
  // makes the order of the rows irrelevant.
  expect(kept.map((row) => row['SyncStatus']).sort()).toEqual(['Modified', 'Sync']);
  await backend.fail({ path: 'Contacts/GetAll', status: 200, body: { Error: 'Not now' }, times: 1 });
  await account.button('Remove and rebuild customer cache').click();
  await expect(shell.toast('Not all customers were loaded')).toBeVisible();
  // The queued sale is still held back, so the back-end knows only the one made before it went
  // down.
  expect(await backend.sales()).toHaveLength(1);

  // Lifted before the reload, which then loads the missing customers and sends the queued sale,
  // the second of the two expected.
  await page.unrouteAll();
  await page.reload();
  await expect.poll(contacts).toBe(everybody);
  await expect.poll(() => backend.sales()).toHaveLength(2);
});

test('the account goes a day after the mailed code, and another company stays', async ({
  page,
  server,
  backend,
  signIn,
  shell,
  account,
}) => {
  const neighbour = await createTestCompany(server.url, { orders: 5 });
  // Both log-ins go through the neighbour's client, which does not depend on the account that is
  // being removed.
  const logIn = ({ userName, password }: typeof backend) =>
    neighbour.call('POST', 'jwt/login', { UserName: userName, Password: password });
  const proceed = account.button('Proceed, delete my data and close my account');
  const sales = await neighbour.sales();
  await signIn({ at: 'account/company' });
  await account.showTab('Account');
  // The first press only brings up the field for the code; the second, with the field empty, is
  // refused.
  await proceed.click();
  await expect(page.getByLabel('Enter account delete code')).toBeVisible();
  await proceed.click();
  await expect(shell.toast('The code is not right.')).toBeVisible();
  await account.fill({ 'Enter account delete code': await mailedCode(backend) });
  await proceed.click();
  await expect(page.getByRole('heading', { name: 'Account is marked for removal' })).toBeVisible();

  // The account is only marked so far, so its log-in works until the clock has moved on by a day.
  expect(await logIn(backend)).toHaveProperty('access_token');
  await backend.advance(1);
  expect(await logIn(backend)).toEqual({ error: 'InvalidUser' });
  expect(await logIn(neighbour)).toHaveProperty('access_token');
  // Compared with the list read before the removal, so that nothing of the neighbour's has gone or
  // changed.
  expect(await neighbour.sales()).toEqual(sales);
});
