/*
 * Follows a forgotten password from the request for a mail to the log-in with the new one, then
 * tries the same link again. The lines written to the log are gathered from the first page load on
 * and searched at the end for the password and the secret part of the link.
 */
import { expect } from '../../fixtures';
import { expectPresentable } from '../../screen-checks';
import { endOfLastMail, test, watchLog } from './fixtures';

const PASSWORD = 'a&b+c#d 1';

test('a mailed link sets a new password once, and leaves no trace in the log', async ({
  page,
  backend,
  signUp,
  startPage,
  shell,
  pinPad,
}) => {
  // Must come before the first page load, since the script it adds takes effect from the next load
  // on.
  const lines = await watchLog(page);
  await page.goto('/');
  await startPage.enterName(backend.userName);
  await page.getByRole('link', { name: 'I lost my password. Click here.' }).click();
  await signUp.askForReset('nobody');
  await expect(shell.toast('Error reseting your password. Please try again later.')).toBeVisible();
  await backend.cut({ path: 'jwt/SendResetPasswodEmail', times: 11 });
  await signUp.askForReset(backend.userName);
  await expect(shell.toast('The service could not be reached.')).toBeVisible();
  await signUp.askForReset(backend.userName);
  await expect(signUp.heading('Password reset email sent')).toBeVisible();
  await expectPresentable(page, 'the sent reset');

  const link = await endOfLastMail(backend, backend.userName);
  const reset = signUp.button('Reset my password');
  await page.goto(link);
  await signUp.typePassword('abcdefgh');
  await expect(page.getByText('Must contain digits; Minimum length 8')).toBeVisible();
  await expect(reset).toBeDisabled();
  // The page takes what it needs from the link and drops it from the address.
  await expect(page).toHaveURL('/lostpassword/resetpassword');
  await signUp.typePassword(PASSWORD, 'another 1');
  await expect(reset).toBeDisabled();
  await signUp.typePassword(PASSWORD);
  // The link serves once, yet losing the first answer must not turn a password that was changed
  // into an error.
  await backend.dropReply({ path: 'jwt/ResetPasswordExt', times: 1 });
  await reset.click();
  await expect(signUp.heading('Password changed')).toBeVisible();

  await page.getByRole('link', { name: 'Log in' }).click();
  // `backend` still holds the old password, which must no longer work.
  await startPage.logIn(backend);
  await expect(shell.toast('The user name or password is incorrect.')).toBeVisible();
  await startPage.enterPassword(PASSWORD);
  await shell.answer('No');
  await expect(pinPad.root).toBeVisible();

  const log = lines.join();
  expect(log).toContain('/lostpassword/resetpassword/***');
  // The password is also searched for in its escaped form, as it would look inside a web address.
  for (const secret of [PASSWORD, encodeURIComponent(PASSWORD), link.split('/').at(-2)])
    expect(log).not.toContain(secret);

  await page.goto(link);
  await signUp.typePassword('another 1');
  await reset.click();
  await expect(shell.toast('This link has expired or has already been used.')).toBeVisible();
  // The address no longer carries the link's data, so a reload can only lead back to the request
  // form.
  await page.reload();
  await expect(page).toHaveURL('/lostpassword');
});
