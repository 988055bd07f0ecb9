import { expect, test } from '../../fixtures';
import { SettingsList } from '../../pages/settings-list';

test('a save that takes its time loses nothing that is typed meanwhile', async ({ page, backend, signIn }) => {
  const settings = new SettingsList(page);
  const note = settings.editor.getByRole('textbox', { name: 'Note' });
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
  await expect(settings.row('No starch')).toBeVisible();
  await expect(note).toHaveValue('No starch, on a hanger');

  await saveSlowly('On a hanger');
  await settings.select('Stain on collar');
  await note.fill('Stain on the left cuff');
  await backend.release();
  await expect(settings.row('On a hanger')).toBeVisible();
  await expect(note).toHaveValue('Stain on the left cuff');
});
