/*
 * Drives the store pages through the browser: settings that must reach the next sale and a report,
 * a new store with its first user, the life of an API key, and a factory reset. Results are often
 * compared with the records in backend, so a message on the screen is not taken as proof that
 * something was stored. Lost, failed or cut replies are arranged just before the step they should
 * hit. The reset tests read the mailed code only after a first click on Factory reset has asked
 * for it.
 */
import { TemplateType } from '@core/configuration/template-type';
import { ringUp } from '../../counter/checkout/sales';
import { ReportPage } from '../../pages/reports';
import { expect, mailedCode, mailedLog, test } from './account-test';

test('the next sale and the report follow the store’s new settings, and a preset survives', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  account,
}) => {
  test.slow();
  // Added before the sign-in, so that the template is there to be chosen by name; its id is
  // compared with the saved store below.
  const invoicePage = await backend.add('PageTemplates', {
    Name: 'Our invoice',
    Type: TemplateType.BulkInvoice,
    Template: '',
  });
  await signIn({ at: 'account/stores' });
  // Stored behind the back of the page, which is already signed in. Saving the form must not
  // replace the preset with an older copy of the store.
  await backend.call('POST', 'Stores/SaveSelectNActionPreset', { PresetId: 'from-another-till' });

  await account.fill({ 'Store name': '' });
  await account.button('Save').click();
  await expect(shell.toast('Error saving. Please enter all required data')).toBeVisible();
  // The empty name is stopped in the browser: no request for this store has been sent.
  expect(await backend.calls('Stores/1')).toEqual([]);

  await account.fill({ 'Store name': 'Harbourside', 'Transactions prefix': 'HB' });
  await account.choose('Time zone', '(+05:45) Nepal Standard Time');
  await account.choose('Culture', 'German - Germany');
  await account.choose('Currency code', 'Euro');
  await account.showTab('Public pages');
  await account.choose('Involice template', 'Our invoice');
  await account.save();
  await expect(account.row('Harbourside')).toBeVisible();
  await expect(shell.toolbar).toContainText('Harbourside');
  // The offset +05:45 is stored in minutes: 5 × 60 + 45 = 345.
  expect(await backend.record('Stores', backend.storeId)).toMatchObject({
    STDMinutes: 345,
    InvoicePageTemplateId: invoicePage['PageTemplateId'],
    SelectNActionPresetsJson: '[{"PresetId":"from-another-till"}]',
  });

  await shell.visit('transact/cart');
  await ringUp(till, 'Shop', ['Lint roller'], 'Ben Carter');
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  await expect(page.locator('transact-review')).toContainText(/HB-?1/);
  await expect(page.locator('transact-review')).toContainText('€');
  await till.summary.finish();

  // In Nepal this is a quarter past midnight on the next day.
  await backend.addOrder({ lines: [{ item: 'Shirt' }], state: 'paid', at: '2026-03-01T18:30:00Z' });
  await shell.visit('reports/payments');
  const report = new ReportPage(page);
  // Dates are typed and shown with dots from here on, because the culture was set to German. The
  // order of 18:30 UTC on 1 March falls at 00:15 on 2 March in Nepal, so its row bears the second
  // date.
  await page.getByLabel('Start date').fill('01.03.2026');
  await page.getByLabel('Start date').blur();
  await report.show('Daily');
  await report.show('Table');
  await expect(report.row('02.03.2026')).toContainText('€6.50');
});

test('a new store gets its first user and can be switched to', async ({ backend, signIn, shell, pinPad, account }) => {
  await signIn({ at: 'account/stores' });
  // The reply to the creation is lost once, and the user must still end up in the editor of the
  // new store.
  await backend.dropReply({ path: 'Stores', method: 'POST', times: 1 });
  await account.addNew();
  await account.dialog.getByRole('textbox').fill('Westgate');
  await shell.answer('Create store');
  await expect(account.editor.getByLabel('Store name')).toHaveValue('Westgate');
  // An array in toMatchObject must also agree in length, so a store created twice would fail here.
  // The empty object accepts the first store whatever its fields are.
  expect(await backend.records('Stores')).toMatchObject([
    {},
    { Name: 'Westgate', Culture: 'en-AU', CurrencyCode: 'AUD' },
  ]);

  // Westgate is open in the editor while the session still belongs to the first store, so a reset
  // is not offered yet.
  await account.showTab('Factory reset');
  await expect(account.editor).toContainText('Please login to "Westgate"');
  await account.showTab('Store users / Employees');
  await account.pick('Add user to store', 'Olivia Hart');
  await shell.answer('Create PIN');
  await account.enterTwice('PIN', '1111');
  await account.confirmStoreUser('Add user');
  await expect(account.card('Olivia Hart')).toContainText('Olivia Hart | Owner');

  await shell.choose('Switch store', 'Westgate');
  await expect(pinPad.root).toContainText('Westgate');
  // This is the PIN that Olivia was given for Westgate above.
  await pinPad.enter('1111');
  await expect(shell.toolbar).toContainText('Westgate');
});

test('an API key is shown once and copied, then renamed and revoked', async ({
  page,
  context,
  backend,
  signIn,
  shell,
  account,
}) => {
  // Without these rights the browser could refuse the copy or the reading back of the clipboard.
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await backend.patch('Stores', backend.storeId, { DebugMode: true, TimeZoneId: 'AUS Eastern Standard Time' });
  await signIn({ at: 'account/stores' });
  await account.showTab('API keys');
  await expect(account.editor).toContainText('No API keys found.');
  await expect(account.button('Save')).toBeHidden();

  await account.button('Create new API key').click();
  await account.fill({ 'API Key Name': 'Books' });
  await page.getByLabel('Contacts - Write').uncheck();
  await page.getByLabel('Set API Expiry').check();
  await shell.answer('Save');
  // The full key has to be picked up here, while the dialog shows it; the checks below make sure
  // that it can't be found anywhere later.
  const key = /VD_[\w-]+/.exec(await page.getByText('Your API Key: ').innerText())?.[0] ?? '';
  await shell.answer('Copy API Key');
  await expect(shell.toast('API Key copied to clipboard.')).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(key);
  const listed = await backend.call<{ Scopes: string[] }[]>('GET', `ApiKeysAdmin?storeId=${backend.storeId}`);
  // Contacts - Write was unchecked in the dialog, which leaves six scopes.
  expect(listed[0].Scopes).toHaveLength(6);
  // Looks for the key in the list, the stored records and the mailed log at once; none of them may
  // hold it in readable form.
  expect(JSON.stringify([listed, await backend.records('ApiKeys'), await mailedLog(page, backend)])).not.toContain(key);

  const keys = page.getByRole('list', { name: 'API keys' }).getByRole('listitem');
  // Its times are UTC's, also where they do not say so.
  await backend.patch('ApiKeys', 'Books', { ExpiresAt: '2041-01-05T10:00:00' });
  // Leaving the tab and returning brings up the list with the patched expiry.
  await account.showTab('Public pages');
  await account.showTab('API keys');
  // The store keeps Sydney time, eleven hours ahead of UTC in January with daylight saving, so
  // 10:00 becomes 9 PM.
  await expect(keys).toContainText('Expires at: 05/01/2041 09:00 PM');
  await account.button('Edit API key').click();
  await account.fill({ 'API Key Name': 'Ledger' });
  await page.getByLabel('API expires at:').uncheck();
  await shell.answer('Save');
  await expect(keys).toHaveText([/Ledger.*No expiry/]);

  // The refusal comes with status 200 and an Error in the body, so the page can't go by the status
  // alone. It happens once: the first round of the loop meets it and the second revokes the key.
  await backend.fail({ path: 'ApiKeysAdmin', method: 'POST', status: 200, body: { Error: 'No' }, times: 1 });
  for (const toast of ['The API key could not be revoked', 'API Key revoked.']) {
    await account.button('Revoke API key').click();
    await shell.answer('Yes, revoke');
    await expect(shell.toast(toast)).toBeVisible();
  }
  await expect(keys).toHaveCount(0);
  // A revoked key is kept and only filtered out of the list of active ones.
  await page.getByLabel('Show active API keys only').uncheck();
  await expect(keys).toHaveText([/Ledger.*Revoked at \(UTC\): \d/]);
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2, orders: 10 } });

  test('a factory reset takes the mailed code, and empties this store only', async ({
    page,
    backend,
    signIn,
    shell,
    account,
  }) => {
    const salesIn = async (storeId: string) =>
      (await backend.sales()).filter(({ StoreId }) => StoreId === storeId).length;
    // The first store is the one that the session opens and resets; the second serves as the
    // control.
    const [here, there] = backend.storeIds;
    const before = [await salesIn(here), await salesIn(there)];
    await signIn({ at: 'account/stores' });
    await account.showTab('Factory reset');
    await account.button('Factory reset').click();

    await account.fill({ 'Enter store reset code': '000000' });
    await account.button('Factory reset').click();
    await expect(shell.toast('The code is not right.')).toBeVisible();
    // A wrong code must leave the sales of both stores as they were.
    expect([await salesIn(here), await salesIn(there)]).toEqual(before);

    await account.fill({ 'Enter store reset code': await mailedCode(backend) });
    await account.button('Factory reset').click();
    await expect(shell.toast('The store has been reset.')).toBeVisible();
    await expect(page).toHaveURL(/\/app\/wizard/);
    expect([await salesIn(here), await salesIn(there)]).toEqual([0, before[1]]);
    expect(await backend.records('Items', here)).toEqual([]);
    expect(await backend.records('Items', there)).not.toEqual([]);
  });

  test('a line that is cut after a factory reset brings no old items back', async ({
    page,
    backend,
    signIn,
    shell,
    account,
  }) => {
    await signIn({ at: 'account/stores' });
    await account.showTab('Factory reset');
    await account.button('Factory reset').click();
    // mailedCode runs before fill gets to wait for the field, so this wait makes sure that the
    // code has been asked for.
    await page.getByLabel('Enter store reset code').waitFor();
    await account.fill({ 'Enter store reset code': await mailedCode(backend) });
    // Cut only now, after the code has arrived. The reset itself still takes effect, as the empty
    // items below show, but the store can't be loaded again afterwards.
    await backend.cut({ path: 'Stores' });
    await account.button('Factory reset').click();
    await expect(shell.toast('Your store could not be opened.')).toBeVisible();
    await expect(page).toHaveURL(/\/app\/start/);
    expect(await backend.records('Items', backend.storeId)).toEqual([]);
  });
});
