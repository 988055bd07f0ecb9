/*
 * Checks that a save from this page respects changes made elsewhere or during the save itself. In
 * one group of tests the page loads a record, backend then changes it as another device would, and
 * the page saves; a change made before the loading would just be part of the page's copy and prove
 * nothing. In the other group backend.hold keeps a save waiting while the page goes on, and
 * release lets it finish. The stored record or the refreshed form then shows whether both sides
 * survived.
 */
import { RecordSettings } from '../../pages/record-settings';
import { SettingsList } from '../../pages/settings-list';
import { changeStoreUser } from '../../session';
import { expect, test } from './account-test';

test('saving a user or their store access keeps what another device has changed', async ({
  page,
  backend,
  signIn,
  account,
}) => {
  await signIn({ at: 'account/users' });
  await account.select('Marco Silva');
  // Marco Silva is the manager, so the two changes hit his user record and his store access, after
  // the page has loaded both.
  await backend.patch('Users', 'Marco Silva', { HourlyRate: 99 });
  await changeStoreUser(backend, 'manager', { IsActive: false });

  await account.button('Edit', account.card('Quay Street')).click();
  await account.choose('Role', 'Cashier');
  await account.confirmStoreUser('Save');
  // The role comes from this page and the inactive state from the other device.
  await expect(account.card('Quay Street')).toContainText(/Cashier\s*Inactive/);

  await account.fill({ Phone: '123' });
  await account.save();
  // The form itself takes over the rate from elsewhere, so a later save can't send the old one.
  await expect(page.getByLabel('Base hourly rate')).toHaveValue('99');

  // A second change from elsewhere, on a form that has already been saved once: the page must now
  // compare with the result of that save and not with what it first loaded.
  await backend.patch('Users', 'Marco Silva', { IsActive: false });
  await account.fill({ 'Job title': 'Presser' });
  await account.save();
  const saved = { HourlyRate: 99, IsActive: false, Phone: '123', JobTitle: 'Presser' };
  expect(await backend.record('Users', 'Marco Silva')).toMatchObject(saved);
});

test('saving the company keeps the pay structures and settings of another device', async ({
  backend,
  signIn,
  shell,
  account,
}) => {
  // For example, structures('Old') gives [{"Id":"Old","Name":"Old","Rules":[]}] as text.
  const structures = (...names: string[]) => JSON.stringify(names.map((Name) => ({ Id: Name, Name, Rules: [] })));
  const stored = async () => (await backend.records('Companies'))[0];
  const asNew = { EmployeePayStructuresJson: structures('Old'), MinBreakPerDay: null };
  await backend.patch('Companies', backend.companyId, asNew);
  await signIn({ at: 'account/company' });
  // Save becomes enabled once the company is loaded; only then does the patch below count as a
  // change from elsewhere.
  await expect(account.button('Save')).toBeEnabled();
  const elsewhere = { EmployeePayStructuresJson: structures('Old', 'New'), MinBreakPerDay: 45 };
  await backend.patch('Companies', backend.companyId, elsewhere);

  // The name is only typed and Save is never clicked, so the save that follows the deletion has to
  // store it as well.
  await account.fill({ 'Company name': 'Harbour & Co' });
  await account.showTab('Employee pay structures');
  await account.button('Delete').click();
  await shell.answer('Yes');
  await expect.poll(stored).toMatchObject({ Name: 'Harbour & Co', MinBreakPerDay: 45 });
  // The page knew only Old and deleted it; New was added elsewhere and must remain.
  expect(JSON.parse(String((await stored())['EmployeePayStructuresJson']))).toMatchObject([{ Name: 'New' }]);
});

test('a raise for Saturdays does not go to the Sundays that have replaced them elsewhere', async ({
  page,
  backend,
  signIn,
  shell,
  account,
}) => {
  // Days count from Sunday as 0, so Saturday is 6.
  const rule = (DayOfWeek: number, Rate: number) => ({ RuleType: 'Day of week', Rate, DayOfWeek });
  const paying = (...Rules: object[]) => ({
    EmployeePayStructuresJson: JSON.stringify([{ Id: 'week', Name: 'Weekends', Description: '', Rules }]),
  });
  await backend.patch('Companies', backend.companyId, paying(rule(6, 50)));
  await signIn({ at: 'account/company' });
  await account.showTab('Employee pay structures');
  await account.button('Edit', page.getByRole('listitem').filter({ hasText: 'Weekends' })).click();
  // The Sunday rule takes the place of the Saturday rule, at the same rate, while the dialog is
  // open. Neither the position nor the rate tells them apart, only the day.
  await backend.patch('Companies', backend.companyId, paying(rule(0, 50)));
  await account.dialog.getByLabel('rate').fill('75');
  await shell.answer('Save');
  // The edited Saturday rule is stored again at 75 beside the Sunday rule, which stays at 50.
  // Going by position would have raised Sunday to 75.
  await expect
    .poll(async () => (await backend.records('Companies'))[0])
    .toMatchObject(paying(rule(6, 75), rule(0, 50)));
});

test('a template that stays open after its save keeps what another device has changed', async ({
  page,
  backend,
  signIn,
}) => {
  const settings = new RecordSettings(page);
  await signIn({ at: 'settings/emailtemplates' });
  await settings.expectOpen('Receipt');
  await backend.patch('EmailTemplates', 'Receipt', { Subject: 'From Harbour' });
  // The template stays open between the rounds, so the second save starts from what the first one
  // left in the page and must still not bring back the old subject.
  for (const ReplyToName of ['Harbour', 'Harbourside']) {
    await settings.field("Sender's name").fill(ReplyToName);
    await settings.save();
    expect(await backend.record('EmailTemplates', 'Receipt')).toMatchObject({ ReplyToName, Subject: 'From Harbour' });
  }
});

test('a store that is opened again during its own save shows what was saved, and keeps what is typed', async ({
  page,
  backend,
  signIn,
  account,
}) => {
  await signIn({ at: 'account/stores' });
  await account.fill({ 'Store name': 'Harbourside' });
  await backend.hold({ path: 'Stores/1', method: 'PUT' });
  await account.button('Save').click();
  // Waits until the save has reached the backend and is held there; before that there may be no
  // call at all, hence the optional access.
  await expect.poll(async () => (await backend.calls('Stores/1')).at(-1)?.outcome).toBe('held');
  await account.row('Quay Street').click();
  // The held save is not stored yet, so the store opens with its old name.
  await expect(page.getByLabel('Store name')).toHaveValue('Quay Street');
  await page.getByLabel('Transactions prefix').fill('HB');
  await backend.release();
  // After the release the saved name comes into the open form, while the prefix typed in the
  // meantime is left alone.
  await expect(page.getByLabel('Store name')).toHaveValue('Harbourside');
  await expect(page.getByLabel('Transactions prefix')).toHaveValue('HB');
});

test('a template that is opened again during its own save shows what was saved', async ({ page, backend, signIn }) => {
  const settings = new RecordSettings(page);
  await signIn({ at: 'settings/emailtemplates' });
  await settings.expectOpen('Receipt');
  await settings.field("Sender's name").fill('From Harbour');
  await backend.hold({ path: 'EmailTemplates', method: 'PUT' });
  await settings.saveButton.click();
  await expect.poll(async () => (await backend.calls('EmailTemplates')).at(-1)?.outcome).toBe('held');
  // Going to another template and back makes the page open Receipt anew while its save is still
  // waiting.
  await settings.open('Order list');
  await settings.open('Receipt');
  await expect(settings.field("Sender's name")).not.toHaveValue('From Harbour');
  await backend.release();
  await expect(settings.field("Sender's name")).toHaveValue('From Harbour');
});

test('a double tap on Save sends a register once, and what is saved during its save is stored too', async ({
  page,
  backend,
  signIn,
}) => {
  await signIn({ at: 'settings/registers' });
  await new SettingsList(page).select('Front counter');
  await backend.hold({ path: 'Registers', method: 'PUT' });
  // Window is saved and held first, then Drive-in is saved before that save has finished. The
  // later name must win.
  for (const name of ['Window', 'Drive-in']) {
    await page.getByLabel('Register name', { exact: true }).fill(name);
    await page.getByRole('button', { name: 'Save', exact: true }).last().dblclick();
    await expect.poll(async () => (await backend.calls('Registers')).at(-1)?.outcome).toBe('held');
  }
  await backend.release();
  await expect.poll(async () => (await backend.records('Registers'))[0]['Name']).toBe('Drive-in');
  // Two double clicks make four clicks, but only two requests may come of them.
  expect(await backend.calls('Registers')).toHaveLength(2);
});

test('a discount whose percentage is changed here, and turned into an amount elsewhere, is not both', async ({
  page,
  backend,
  signIn,
}) => {
  await signIn({ at: 'settings/surchargediscounts' });
  const discounts = new SettingsList(page);
  await discounts.select('Staff 25%');
  // Elsewhere the discount becomes a fixed amount, after this page has loaded it as a percentage.
  await backend.patch('SurchargeDiscountLabels', 'Staff 25%', { Percentage: 0, Amount: -5 });
  await discounts.editor.getByRole('spinbutton').first().fill('-30');
  await discounts.save();
  const stored = await backend.record('SurchargeDiscountLabels', 'Staff 25%');
  // Merging field by field would leave -30 percent together with an amount of -5. The percentage
  // entered last wins and the amount goes back to 0.
  expect(stored).toMatchObject({ Percentage: -30, Amount: 0 });
});

test('a layout group that is renamed does not bring back a button that was removed elsewhere', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  // Items is stored as JSON text, so it is read and parsed anew on each call, which also lets
  // expect.poll use it.
  const stored = async () => {
    const { Items } = await backend.record<{ Items: string }>('Layouts', 'Dry cleaning');
    return JSON.parse(Items) as { ItemId: string; GroupName: string }[];
  };
  const before = await stored();
  const group = before.filter(({ GroupName }) => GroupName === 'Accessories');
  await signIn({ at: 'settings/itemsettings/layouts' });
  await new SettingsList(page).select('Dry cleaning');
  // The group holds the same objects as before, so comparing by identity drops exactly its first
  // button.
  const left = before.filter((entry) => entry !== group[0]);
  await backend.patch('Layouts', 'Dry cleaning', { Items: JSON.stringify(left) });

  await page.getByRole('button', { name: 'Accessories', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Rename group' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('Extras');
  await shell.answer('Create group');
  // The second button of the group is still there and must carry the new name.
  await expect.poll(stored).toContainEqual({ ...group[1], GroupName: 'Extras' });
  // Compares the ids in order: the removed button stays away and the others keep their places.
  expect((await stored()).map(({ ItemId }) => ItemId)).toEqual(left.map(({ ItemId }) => ItemId));
});
