/*
 * Checks that slow or lost replies neither overwrite what is being typed nor move the user
 * elsewhere. The usual course is to hold a request, wait until the backend reports it as held,
 * type or navigate, then release it and compare the screen with the stored records. The last two
 * tests drop replies instead, and check that a repeated save leaves one record. Holding has to
 * come before the click that sends the request, and waiting for the held state before any further
 * typing.
 */
import { expect, test } from '../../fixtures';
import { SettingsList } from '../../pages/settings-list';

const LINT_ROLLER = '9300000000019';

test('a save that takes its time loses nothing that is typed meanwhile', async ({ page, backend, signIn }) => {
  const settings = new SettingsList(page);
  const note = settings.editor.getByRole('textbox', { name: 'Note' });
  // Returns while the save is still unanswered. The poll proves that the request has reached the
  // backend, so text typed after it can't be part of that save.
  const saveSlowly = async (text: string) => {
    await note.fill(text);
    await backend.hold({ path: 'Notes' });
    await settings.editor.getByRole('button', { name: 'Save', exact: true }).click();
    await expect.poll(async () => (await backend.calls('Notes')).at(-1)?.outcome).toBe('held');
  };
  await signIn({ at: 'settings/notes' });

  await settings.select('Light starch');
  await saveSlowly('No starch');
  await note.fill('No starch, on a hanger');
  await backend.release();
  // The row takes the saved text while the field keeps the longer, unsaved one, so both versions
  // are on screen at once.
  await expect(settings.row('No starch')).toBeVisible();
  await expect(note).toHaveValue('No starch, on a hanger');

  await saveSlowly('On a hanger');
  // This time the user has moved to another note, and the reply must update the first row without
  // touching the open editor.
  await settings.select('Stain on collar');
  await note.fill('Stain on the left cuff');
  await backend.release();
  await expect(settings.row('On a hanger')).toBeVisible();
  await expect(note).toHaveValue('Stain on the left cuff');
});

test('a late reply leaves alone what is typed into another record, and shows the saved one as it was saved', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const settings = new SettingsList(page);
  const [name, percentage] = [settings.editor.getByLabel('Process name'), settings.editor.getByLabel('Process perc')];
  // Looks at the latest call of any path, so nothing else may be sent between the held request and
  // this check.
  const isHeld = () => expect.poll(async () => (await backend.calls()).at(-1)?.outcome).toBe('held');

  await signIn({ at: 'settings/notes' });
  await backend.hold({ path: 'Notes' });
  await settings.delete('Stain on collar');
  await isHeld();
  await settings.select('Light starch');
  await settings.editor.getByRole('textbox', { name: 'Note' }).fill('No starch');
  await backend.release();
  await expect(settings.row('Stain on collar')).toBeHidden();
  await expect(settings.editor.getByRole('textbox', { name: 'Note' })).toHaveValue('No starch');

  await shell.visit('settings/processlabels');
  await settings.select('Cleaned');
  await name.fill('Washed');
  await backend.hold({ path: 'ProcessLabels' });
  await settings.editor.getByRole('button', { name: 'Save', exact: true }).click();
  await isHeld();
  // The row still bears its old name, as the reply to the rename is outstanding. Selecting it
  // again must not bring the old name back into the form.
  await settings.select('Cleaned');
  await percentage.fill('33');
  await backend.release();
  await expect(name).toHaveValue('Washed');
  await settings.save();
  // Finding the record under Washed with 33 shows that the second save carried the new percentage
  // without undoing the rename.
  expect(await backend.record('ProcessLabels', 'Washed')).toMatchObject({ Percentage: 33 });
});

test('a late reply to something new, or to a deletion, leads nobody away from where they have gone', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const settings = new SettingsList(page);
  const isHeld = () => expect.poll(async () => (await backend.calls()).at(-1)?.outcome).toBe('held');
  // Leaves a new record called Linen waiting for its reply. Holding just the POST lets other kinds
  // of request on that path go through.
  const addSlowly = async (path: string, button: string) => {
    await backend.hold({ path, method: 'POST' });
    await settings.addNew();
    await settings.dialog.getByRole('textbox').fill('Linen');
    await shell.answer(button);
    await isHeld();
  };

  await signIn({ at: 'settings/itemsettings/pricebooks' });
  await addSlowly('PriceBooks', 'Add');
  // The user opens another record before the new one is confirmed. The reply may add the Linen
  // row, but must not open it over the typed text.
  await settings.select('Corporate');
  await page.getByLabel('Price book name').fill('Hotels');
  await backend.release();
  await expect(settings.row('Linen')).toBeVisible();
  await expect(page.getByLabel('Price book name')).toHaveValue('Hotels');

  await shell.visit('settings/emailtemplates');
  await addSlowly('EmailTemplates', 'Save');
  await settings.select('Welcome');
  await page.getByLabel("Sender's name").fill('Harbour');
  await backend.release();
  await expect(settings.row('Linen')).toBeVisible();
  await expect(page.getByLabel("Sender's name")).toHaveValue('Harbour');

  await backend.hold({ path: 'EmailTemplates', method: 'DELETE' });
  await settings.delete('Linen');
  await shell.answer('Yes delete');
  await isHeld();
  await shell.goTo('transact/cart');
  // The progress bar stays while the deletion is pending, even in another area. Its disappearance
  // marks the moment when the late reply has been dealt with.
  const work = page.getByRole('progressbar', { name: 'Working' });
  await expect(work).toBeVisible();
  await backend.release();
  await expect(work).toBeHidden();
  // A scan that lands in the cart shows that the reply has not led the user back to the templates.
  await till.cart.scan(LINT_ROLLER);
  await expect(till.cart.lines).toHaveCount(1);
});

test('who types into the record on show while a new one is being stored stays there', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const settings = new SettingsList(page);
  const name = settings.editor.getByRole('textbox').first();
  // The keys serve as backend paths for holding and for looking up records; the button is the one
  // that confirms the dialog of that list.
  const lists = {
    PriceBooks: { at: 'settings/itemsettings/pricebooks', button: 'Add' },
    Items: { at: 'settings/itemsettings/items', button: 'Create Add-on' },
    TextMessageTemplates: { at: 'settings/textmessagetemplates', button: 'Save' },
    Stores: { at: 'account/stores', button: 'Create store' },
  };
  await signIn({ at: 'settings/menu' });
  for (const [path, { at, button }] of Object.entries(lists)) {
    await shell.visit(at);
    // A filled name means that a record is on show. Typing sooner could go into a form that is
    // still empty.
    await expect(name).not.toHaveValue('');
    await settings.addNew();
    await settings.dialog.getByRole('textbox').fill('Linen');
    // The item dialog asks for a kind, and the confirming button expected here is the one for an
    // add-on.
    if (path === 'Items') await page.getByRole('radio', { name: /^Add-on/ }).check();
    await backend.hold({ path, method: 'POST' });
    await shell.answer(button);
    await expect.poll(async () => (await backend.calls()).at(-1)?.outcome).toBe('held');
    await name.fill('Cotton');
    await backend.release();
    await expect(settings.row('Linen')).toBeVisible();
    await settings.save();
    // Cotton must have gone to the record on show and not to Linen. The second argument names the
    // list in a failure message.
    expect(await backend.record(path, 'Cotton'), path).toBeTruthy();
  }
});

test("saving one's own role leaves alone what is typed into another meanwhile", async ({ page, backend, signIn }) => {
  const settings = new SettingsList(page);
  const name = page.getByLabel('Role name');
  await signIn({ at: 'account/roles' });
  // Renames the role that the page opens on, then moves to Cashier while that save is held.
  await name.fill('Head');
  await backend.hold({ path: 'Roles' });
  await settings.editor.getByRole('button', { name: 'Save', exact: true }).click();
  await settings.select('Cashier');
  await name.fill('Front desk');
  await backend.release();
  await expect(settings.row('Head')).toBeVisible();
  await expect(name).toHaveValue('Front desk');
});

test('a new record whose reply was lost is stored once, as it was last typed', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const settings = new SettingsList(page);
  await signIn({ at: 'settings/notes' });
  // Remembers how many notes exist, so that the slice at the end holds just what this test has
  // added.
  const before = await backend.records('Notes');
  // The replies run out only after the app has given up and shown its message; the next save is
  // then answered.
  await backend.dropReply({ path: 'Notes', times: 11 });
  await settings.addNew();
  await settings.dialog.getByRole('textbox').fill('Linen');
  await shell.answer('Add');
  await expect(shell.toast('Could not save')).toBeVisible();
  await settings.editor.getByRole('textbox', { name: 'Note' }).fill('Fine linen');
  await settings.editor.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(settings.row('Fine linen')).toBeVisible();
  // One entry must follow the earlier notes. A second one would mean that the repeated save
  // created a new record instead of renewing the first.
  expect((await backend.records('Notes')).slice(before.length)).toMatchObject([{ Copy: 'Fine linen' }]);
});

test('a new name that could not be stored is offered again, and stored once', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const entry = page.getByRole('dialog').getByRole('textbox');
  // The noun completes the name of the "Add new" button, while the key is the backend path whose
  // replies are dropped.
  const kinds = {
    Layouts: { at: 'settings/itemsettings/layouts', noun: 'layout', button: 'Add' },
    PriceBooks: { at: 'settings/itemsettings/pricebooks', noun: 'price book', button: 'Add' },
    Items: { at: 'settings/itemsettings/items', noun: 'item', button: 'Create Add-on' },
    TextMessageTemplates: { at: 'settings/textmessagetemplates', noun: 'text message template', button: 'Save' },
    Stores: { at: 'account/stores', noun: 'store', button: 'Create store' },
  };
  await signIn({ at: 'settings/menu' });
  for (const [path, { at, noun, button }] of Object.entries(kinds)) {
    await shell.visit(at);
    await page.getByRole('button', { name: `Add new ${noun}` }).click();
    await entry.fill('Linen');
    if (path === 'Items') await page.getByRole('radio', { name: /^Add-on/ }).check();
    await backend.dropReply({ path, method: 'POST', times: 11 });
    await shell.answer(button);
    await expect(shell.toast('Could not save')).toBeVisible();
    // After the failure the dialog still offers the typed name, so it can be corrected without
    // starting over.
    await expect(entry).toHaveValue('Linen');
    await entry.fill('Fine linen');
    await shell.answer(button);
    // A layout brings one more question before it is opened in the editor.
    if (path === 'Layouts') await shell.answer('Yes, add now');
    await expect(new SettingsList(page).editor.getByRole('textbox').first()).toHaveValue('Fine linen');
    // The pattern finds both Linen and Fine linen, so a leftover from the first attempt would show
    // up as a second match.
    expect((await backend.records(path)).filter(({ Name }) => /linen/i.test(String(Name)))).toMatchObject([
      { Name: 'Fine linen' },
    ]);
  }
});
