/*
 * Signs in at a named register, logs out through the tray, and checks that the session still holds
 * the id which the backend gives for that register once the start page is back.
 */
import { LocalKey } from '@core/databases/local-key';
import { sessionValue } from '../session';
import { expect, test } from './fixtures';

test('"Logout" in the tray leads to the start page, and the device keeps its register', async ({
  page,
  backend,
  desktop,
  signIn,
  startPage,
}) => {
  await signIn({ register: 'Front counter' });

  desktop.clickTray('Logout');

  await expect(startPage.nameField).toBeVisible();
  const { RegisterId } = await backend.record('Registers', 'Front counter');
  // The page may be loaded anew once more, by the shell.
  await expect(async () => expect(await sessionValue(page, LocalKey.CurrentRegisterId)).toBe(RegisterId)).toPass();
});
