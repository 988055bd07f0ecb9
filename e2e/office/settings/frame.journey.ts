/*
 * Checks the settings area as a whole: the scroll position of its menu, cards and addresses
 * withheld by permissions, the life of a note, and the narrow layout where list and editor
 * alternate. The tests act through visible roles and names, and use the backend to set permissions
 * or to confirm what was sent. Several steps wait for a state before reading a value once, and
 * that order matters because such reads do not retry.
 */
import { expect, test } from '../../fixtures';

const GROUPS = [
  'General settings',
  'Templates',
  'Imports / Bulk updates',
  'Online access / Customer app',
  'Account / Global settings',
];

test('the menu keeps its place for a return from a page, and not from another area', async ({
  page,
  signIn,
  shell,
}) => {
  // The low window forces the menu to scroll; with room for the whole list the offset would stay
  // at 0.
  await page.setViewportSize({ width: 1280, height: 280 });
  await signIn({ at: 'settings' });
  await expect(page).toHaveURL('/app/settings/menu');
  const menu = page.getByRole('navigation', { name: 'Settings' });
  const offset = () => menu.evaluate((list) => list.scrollTop);
  // Waits until the menu is drawn, since allTextContents takes whatever is there at that moment.
  await expect(menu.getByRole('heading').first()).toHaveText(GROUPS[0]);
  const groups = await menu.getByRole('heading').allTextContents();
  // Groups may be absent, but those present must keep this order. An unknown or repeated heading
  // also fails, because the filtered list would then differ.
  expect(groups).toEqual(GROUPS.filter((group) => groups.includes(group)));

  const registers = menu.getByRole('link', { name: /^Registers/ });
  await registers.evaluate((card) => card.scrollIntoView({ block: 'end' }));
  // Hovering lets any scrolling that the pointer needs happen before the offset is read, so the
  // click does not shift the menu afterwards.
  await registers.hover();
  const left = await offset();
  expect(left).toBeGreaterThan(0);
  await registers.click();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect.poll(offset).toBe(left);

  // Coming back from the cart is a fresh visit, so the offset starts at 0 instead of the
  // remembered one.
  await shell.goTo('transact/cart');
  await expect(menu).toBeHidden();
  await shell.open('Settings');
  await expect(registers).toBeVisible();
  expect(await offset()).toBe(0);
});

test('a page that the role lacks has no card, and its addresses are refused', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await backend.setPermissions('Owner', { 118: false, 100: false });
  await signIn({ at: 'settings' });
  await expect(page.getByRole('heading', { name: 'Settings', exact: true })).toBeVisible();
  await expect(page.getByRole('link', { name: /^Print templates/ })).toBeVisible();
  await expect(page.getByRole('link', { name: /^E-?mail templates/i })).toBeHidden();
  for (const route of ['emailtemplates', 'emailtemplates/edit/1', 'itemsettings/taxes']) {
    // The message of the previous address must be gone first, or it would satisfy the next check
    // before the new address is refused.
    await expect(shell.toast('You do not have permission')).toBeHidden();
    await shell.goTo(`settings/${route}`);
    await expect(shell.toast('You do not have permission')).toBeVisible();
    await expect(page).toHaveURL('/app/settings/menu');
  }
});

test('a note is added, edited, kept over a reload and deleted @main', async ({ page, backend, signIn, shell }) => {
  const row = (text: string) => page.getByRole('listitem').filter({ hasText: text });
  await signIn({ at: 'settings/notes' });
  await page.getByRole('button', { name: 'Add new note' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('No starch, no hanger');
  await shell.answer('Add');
  await row('No starch, no hanger').getByRole('button').first().click();
  await page.getByRole('textbox', { name: 'Note', exact: true }).fill('Fold in tissue');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(row('Fold in tissue')).toBeVisible();

  // Signing in again loads the app anew, so the edited note has to come from the backend and not
  // from the page's memory.
  await signIn();
  await page.getByRole('button', { name: 'Add a preset note' }).click();
  await expect(page.getByText('Fold in tissue')).toBeVisible();
  await page.keyboard.press('Escape');
  await shell.goTo('settings/notes');
  // The id is looked up before the deletion, because the expected calls below need it.
  const NoteId = (await backend.records<Record<string, string>>('Notes')).find(
    ({ Copy }) => Copy === 'Fold in tissue',
  )?.['NoteId'];
  await row('Fold in tissue').getByRole('button', { name: 'Delete note' }).click();
  await expect(row('Fold in tissue')).toBeHidden();
  // The array must match in length and order: one POST, one PUT and one DELETE. The PUT names its
  // note in the body, the DELETE in the path.
  expect(await backend.calls('Notes')).toMatchObject([
    { method: 'POST', body: { Copy: 'No starch, no hanger' } },
    { method: 'PUT', path: 'Notes/1', body: { NoteId, Copy: 'Fold in tissue' } },
    { method: 'DELETE', path: `Notes/${NoteId}` },
  ]);
});

test('on a phone the list and the editor take turns', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 500, height: 800 });
  await signIn({ at: 'settings/notes' });
  const list = page.getByRole('list', { name: 'Notes' });
  const editor = page.getByRole('textbox', { name: 'Note', exact: true });
  const back = page.getByRole('button', { name: 'Back', exact: true });
  await expect(list).toBeVisible();
  await expect(editor).toBeHidden();

  await list.getByRole('button').first().click();
  await expect(editor).toBeVisible();
  await expect(list).toBeHidden();
  // From the editor Back returns to the list; from the list, further down, the same button leaves
  // for the menu.
  await back.click();

  const row = (text: string) => list.getByRole('listitem').filter({ hasText: text });
  await row('Stain on collar').getByRole('button', { name: 'Delete note' }).click();
  await expect(row('Stain on collar')).toBeHidden();
  await expect(row('Light starch')).toBeVisible();
  await back.click();
  await expect(page).toHaveURL('/app/settings/menu');
});
