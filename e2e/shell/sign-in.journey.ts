/*
 * Covers the ways into the application: name and password, store choice, PIN, trusted device and
 * hand-over, along with the refusals on each way. The journeys act through the page objects and
 * then compare the screen with the values the browser keeps under LocalKey and with the calls the
 * back-end received. Faults are set on the back-end just before the step that should meet them,
 * and lifted before the step that should succeed.
 */
import { LocalKey } from '@core/databases/local-key';
import { expect, test } from '../fixtures';
import { localRows } from '../local-rows';
import { changeStoreUser, sessionValue } from '../session';

test.describe('an account with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('logs in, picks a store and takes the counter by PIN @main', async ({
    page,
    backend,
    startPage,
    pinPad,
    shell,
  }) => {
    // Skips the first store and takes the second, so that a log-in which falls back on the first
    // one fails the checks below.
    const [, store] = await backend.records<{ StoreId: string; Name: string }>('Stores');
    await page.goto('/app/transact');
    await expect(page).toHaveURL(/\/app\/start/);

    await startPage.enterName('nobody');
    await expect(page.getByText('User not found. Please enter your registered user name.')).toBeVisible();
    await startPage.logIn({ userName: backend.userName, password: 'wrong' });
    await expect(shell.toast('The user name or password is incorrect.')).toBeVisible();
    // Only the password is entered again: after a refused log-in the name must still stand.
    await startPage.enterPassword(backend.password);

    await expect(page.getByRole('heading', { name: 'Select store' })).toBeVisible();
    await startPage.selectStore(store.Name);
    await shell.answer('No');
    await expect(page).toHaveURL('/app/pin');
    await expect(pinPad.root).toContainText(store.Name);
    await pinPad.enter(backend.users.manager.pin);

    await expect(page).toHaveURL('/app/transact/cart');
    await expect(shell.toolbar).toContainText(backend.users.manager.displayName);
    // One object in the expected array means one call in all, so a token fetched for the wrong
    // store first would fail here as well.
    expect(await backend.calls('jwt/GetToken')).toMatchObject([{ query: `storeId=${store.StoreId}` }]);
    expect(await sessionValue(page, LocalKey.StoreId)).toBe(store.StoreId);
    expect(await sessionValue(page, LocalKey.CompanyId)).toBe(backend.companyId);
    for (const key of [LocalKey.Jwt, LocalKey.TokenExpiry, LocalKey.Role])
      expect(await sessionValue(page, key)).toBeTruthy();

    await shell.choose('Log out');
    await shell.answer('Yes, log out');
    await expect(startPage.nameField).toBeVisible();
    expect(await sessionValue(page, LocalKey.Jwt)).toBe('');
  });
});

test('a cut line is taken neither for an unknown name nor for a wrong password', async ({
  page,
  backend,
  startPage,
}) => {
  const notice = page.getByText('The service could not be reached. Please check the connection and try again.');
  await page.goto('/');
  await backend.cut({ path: 'jwt' });
  await startPage.enterName(backend.userName);
  await expect(notice).toBeVisible();
  await backend.comeBack();
  // The name is not typed again; the retry has to work with what is still in the field.
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(notice).toBeHidden();

  await page.getByLabel('Password').waitFor();
  // Cut only now, and only for the log-in itself, because the wider cut above would already stop
  // the name from being looked up.
  await backend.cut({ path: 'jwt/login' });
  await startPage.enterPassword(backend.password);
  await expect(notice).toBeVisible();
});

test('a trusted device is kept until the back-end refuses it', async ({ page, backend, startPage, pinPad, shell }) => {
  await page.goto('/');
  await startPage.logIn(backend);
  await expect(page.getByText('Do you trust this PC?')).toBeVisible();
  // Waits until contacts have been loaded behind the open question, so that the count below is
  // taken while data is coming in or after.
  await expect.poll(() => localRows(page, backend.companyId, 'Contacts')).not.toEqual([]);
  // A single count instead of a retrying assertion: a second dialog that soon closes by itself
  // would slip through a retry.
  expect(await page.locator('mat-dialog-container').count(), 'no progress dialog over the question').toBe(1);
  await shell.answer('Yes');
  // The ampersand and the spaces have to survive the way to the back-end, whose list of devices is
  // compared with the same text below.
  await page.getByRole('textbox', { name: 'Trusted device name' }).fill('Smith & Sons 1');
  await page.keyboard.press('Enter');

  await expect(shell.toast('This device is now Trusted.')).toBeVisible();
  await expect.poll(() => sessionValue(page, LocalKey.RefreshToken)).toBeTruthy();
  const devices = await backend.call<{ RefreshTokenId: string }[]>('GET', 'Companies/GetTrustedDevices');
  expect(devices).toMatchObject([{ DeviceName: 'Smith & Sons 1' }]);

  await backend.cut({ path: 'JWT/GetNewRefreshToken' });
  await page.reload();
  // At least twelve failed attempts must have been made before the PIN is tried, which shows that
  // an unreachable service does not end the trust.
  await expect.poll(async () => (await backend.calls('JWT/GetNewRefreshToken')).length).toBeGreaterThanOrEqual(12);
  await pinPad.enter(backend.users.cashier.pin);
  await shell.waitUntilOpen();

  await backend.comeBack();
  // Now the back-end answers and refuses the removed device. That, unlike the cut line, must lead
  // back to the log-in on the next load.
  await backend.call('GET', `Companies/RemoveTrustedDevice?refreshTokenId=${devices[0].RefreshTokenId}`);
  await page.reload();
  await expect(startPage.nameField).toBeVisible();
  expect(await sessionValue(page, LocalKey.TrustedDevice)).toBe('');
});

test('a role that needs a trusted device is logged out of any other', async ({
  page,
  backend,
  signIn,
  startPage,
  pinPad,
  shell,
}) => {
  // Changed before the sign-in, so that the cashier's first PIN already meets the restricted role.
  await backend.setPermissions('Cashier', { 315: false });
  await changeStoreUser(backend, 'cashier', { DefaultPage: 'tools' });
  await signIn({ at: 'pin', trusted: false });
  await shell.answer('No');
  await pinPad.enter(backend.users.cashier.pin);

  await expect(page.getByText('No access from this device')).toBeVisible();
  // The wait for the load starts together with the click, since the log-out reloads the page and a
  // wait begun afterwards could miss it.
  await Promise.all([page.waitForEvent('load'), shell.answer('Log out')]);
  await expect(startPage.nameField).toBeVisible();
  expect(await sessionValue(page, LocalKey.Jwt)).toBe('');
});

test('the log-in card asks for name and password together', async ({ page, backend }) => {
  await page.goto('/app/login');
  await page.getByLabel('User name').fill(backend.userName);
  await page.getByLabel('Password').fill(backend.password);
  await page.getByRole('button', { name: 'Log in' }).click();
  await expect(page).toHaveURL('/app/pin');
});

test('a hand-over opens its page once', async ({ page, backend, signIn, pinPad, shell }) => {
  await signIn({ as: 'manager', at: 'tools' });
  await expect(page).toHaveURL('/app/tools/menu');
  await expect(shell.toolbar).toContainText(backend.users.manager.displayName);
  // The same address is loaded a second time. It must now ask for a PIN instead of opening the
  // tools as the manager again.
  await page.reload();
  await expect(pinPad.root).toBeVisible();
});

test('the password field turns red only once it has been left empty', async ({ page, backend, startPage }) => {
  const red = page.locator('.mat-form-field-invalid');
  await page.goto('/app/start');
  await expect(startPage.nameField).toBeFocused();
  await expect(red).toHaveCount(0);
  await startPage.enterName(backend.userName);
  await expect(page.getByLabel('Password')).toBeFocused();
  await expect(red).toHaveCount(0);
  // Leaving the empty field is what marks it; the focus it received above must not.
  await page.keyboard.press('Tab');
  await expect(red).toHaveText(/Password/);

  // Text typed for one user must not be left for the next. The new name has to clear the field
  // without turning it red.
  await page.getByLabel('Password').fill('of the first name');
  await startPage.enterName(backend.users.manager.userName);
  await expect(page.getByLabel('Password')).toHaveValue('');
  await expect(red).toHaveCount(0);
});

test('a log-in that leads to no page says why, and leaves the start page usable', async ({
  page,
  backend,
  startPage,
  pinPad,
  shell,
}) => {
  // The refusal comes with status 200, so it can be told only from the body. It is given once,
  // which lets the second log-in below reach the real answer.
  await backend.fail({ path: 'jwt/login', status: 200, body: { error: 'CustomerBelongsToAnotherCompany' }, times: 1 });
  await page.goto('/app/start');
  await startPage.logIn(backend);
  await expect(page.getByText('Your login belongs to a different company.')).toBeVisible();
  await expect(page).toHaveURL(/\/app\/start/);
  // Accepts a missing key as well as an empty one, because no session has been opened here yet.
  expect(await sessionValue(page, LocalKey.Jwt)).toBeFalsy();
  await shell.answer('Cancel');
  await startPage.enterPassword(backend.password);
  await shell.answer('No');
  await expect(pinPad.root).toBeVisible();
});
