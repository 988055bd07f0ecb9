/*
 * Follows users from creation to removal: their login, their PIN and role in a store, limits by
 * address, and work without a PIN. A password opens the app on a device, and a PIN then tells who
 * is working in the store, so several tests check the two separately. Changes are made in the
 * page, and a new sign-in, a login call or the stored records show whether they took effect. Tests
 * that need another company than the usual one set it with test.use in their own describe block.
 */
import english from '@www/assets/i18n/en.json' with { type: 'json' };
import { PinPad } from '../../pages/pin-pad';
import { StartPage } from '../../pages/start-page';
import { expect, mailedLog, PAY_DETAILS, test } from './account-test';

const ACCESS_DENIED = english.GENERAL.ACCESSDENIED;
/**
 * Shown alone when a deactivation is refused, and after another sentence when the removal from a
 * store is.
 */
const LOCK_OUT = 'The company must keep one active user';

test('a new cashier works at once, here and elsewhere, until deactivated', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  account,
  otherDevice,
}) => {
  test.slow();
  // The company id keeps the user name apart from those of other companies. The password and PIN
  // are searched for in logs later, so both are texts that would hardly turn up there by chance.
  const [logIn, pin] = [{ userName: `sam-${backend.companyId}`, password: 'needle-and-42' }, '58203947'];
  await backend.patch('Stores', backend.storeId, { DebugMode: true });
  await signIn({ at: 'account/users' });

  await account.addNew();
  // A name that exists already, in capitals: it must count as taken whatever its case.
  await account.fill({ 'User name': backend.userName.toUpperCase(), Password: 'no digits here' }, account.dialog);
  // Leaving the field brings up the message about the password.
  await page.keyboard.press('Tab');
  await expect(account.dialog).toContainText('Must contain digits; Minimum length 8');
  await expect(account.button('Done')).toBeDisabled();
  await account.fill({ Password: logIn.password }, account.dialog);
  await shell.answer('Done');
  await expect(shell.toast('is already taken')).toBeVisible();
  // The reply to the creation is lost once; the count of users below shows that this doesn't make
  // a second Sam.
  await backend.dropReply({ path: 'Jwt', method: 'POST', times: 1 });
  await account.fill({ 'User name': logIn.userName }, account.dialog);
  await shell.answer('Done');

  const details = page.getByRole('dialog', { name: 'New user details' });
  await account.fill({ 'Display name': 'sam de vries', Email: 'sam@example.com', ...PAY_DETAILS }, details);
  // The last name is filled in from the display name: everything after the first word, with
  // capitals.
  await expect(details.getByLabel('Last name')).toHaveValue('De Vries');
  // One log is taken here, after the password was sent, and another after the PIN was set; both
  // are searched below.
  const logs = [await mailedLog(page, backend)];
  await account.button('Save', details).click();

  await account.choose('Role', 'Cashier');
  await shell.answer('Add user');
  await expect(shell.toast('Please create a pin number.')).toBeVisible();
  // The manager works in the same store, where a PIN may belong to one user only.
  await account.enterTwice('PIN', backend.users.manager.pin);
  await shell.answer('Add user');
  await expect(shell.toast('Pin number is already taken')).toBeVisible();
  await shell.answer('Change PIN');
  await account.enterTwice('PIN', pin);
  await account.confirmStoreUser('Add user');
  await expect(account.card('Quay Street')).toContainText(
    /Quay Street \| Cashier\s*Active \| Pin times out in 30 seconds/,
  );
  logs.push(await mailedLog(page, backend));
  // Owner, manager and cashier were there before, so Sam has to be the fourth and last.
  expect(await backend.records('Users')).toHaveLength(4);
  // Neither the password nor the PIN may be readable in the logs or in the reply that lists the
  // stores.
  for (const text of [...logs, JSON.stringify(await backend.call('GET', 'Stores'))])
    expect(text).not.toMatch(new RegExp(`${logIn.password}|${pin}`));

  await shell.switchUser();
  await pinPad.enter(pin);
  await expect(shell.toolbar).toContainText('Sam De Vries');
  await expect(shell.menuEntry('Transact')).toBeVisible();
  await expect(shell.menuEntry('Settings')).toBeHidden();
  // The second device has its own session: it logs in with the password and stops at the PIN pad.
  await otherDevice.goto('/app/start');
  await new StartPage(otherDevice).logIn(logIn);
  await expect(otherDevice.locator('pin-pad')).toBeAttached();

  await shell.switchUser();
  // Sam is a cashier, so the owner has to come back to deactivate him.
  await pinPad.enter(backend.users.owner.pin);
  await shell.waitUntilOpen();
  await shell.visit('account/users');
  await account.rowMenu('Sam De Vries', 'Deactivate');
  await expect(shell.toast('User deactivated successfully')).toBeVisible();
  await expect(account.row('Sam De Vries')).toBeHidden();
  await shell.switchUser();
  await pinPad.enter(pin);
  await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  const again = await backend.call('POST', 'jwt/login', { UserName: logIn.userName, Password: logIn.password });
  expect(again).toEqual({ error: 'InactiveUser' });
  // This device logged in before the deactivation, so it shows that an older session doesn't let
  // the PIN through either.
  await otherDevice.reload();
  await otherDevice.getByRole('button', { name: 'No', exact: true }).click();
  await new PinPad(otherDevice).enter(pin);
  await expect(otherDevice.getByText(ACCESS_DENIED)).toBeVisible();
});

test('a refused change is not shown as done, and a late reply goes to its own user', async ({
  page,
  backend,
  signIn,
  shell,
  account,
}) => {
  await signIn({ at: 'account/users' });
  // Olivia is the owner and the last one who can manage the company, so neither this nor the
  // removal below may succeed.
  await account.rowMenu('Olivia Hart', 'Deactivate');
  await expect(shell.toast(LOCK_OUT)).toBeVisible();
  await account.button('Remove', account.card('Quay Street')).click();
  await shell.answer('Yes, remove access');
  await expect(shell.toast(`Cannot remove user from the store. ${LOCK_OUT}`)).toBeVisible();
  await expect(account.card('Quay Street')).toBeVisible();

  await account.select('Marco Silva');
  await account.fill({ 'Display name': 'Marco <I>Silva', ...PAY_DETAILS });
  // Marco's save is kept waiting while Chloe is opened. Its late reply must rename his row in the
  // list without filling her form with his data.
  await backend.hold({ path: 'Jwt', method: 'PUT' });
  await account.button('Save').click();
  await account.select('Chloe Nguyen');
  await backend.release();
  await expect(account.row('Marco <I>Silva')).toBeVisible();
  await expect(page.getByLabel('Display name')).toHaveValue('Chloe Nguyen');

  await account.button('Change password').click();
  await account.enterTwice('Password', 'thimble-43');
  await expect(shell.toast('Password changed successfully')).toBeVisible();
  // Chloe is the cashier, so a login under her name with the new password proves that the change
  // went to the user on the screen.
  const logIn = { UserName: backend.users.cashier.userName, Password: 'thimble-43' };
  expect(await backend.call('POST', 'jwt/login', logIn)).toHaveProperty('access_token');
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('a user is limited to an address, and then removed from all stores', async ({
    page,
    backend,
    signIn,
    shell,
    pinPad,
    account,
  }) => {
    // The tags must appear as typed in the list and the question below, and not turn the name
    // bold.
    await backend.patch('Users', 'Chloe Nguyen', { DisplayName: '<b>Chloe</b>' });
    await signIn({ at: 'account/users' });
    await account.select('Marco Silva');
    await account.button('Edit', account.card('Quay Street')).click();
    await page.getByLabel('Limit access by IP address').check();
    await expect(page.getByLabel('Use RegEx')).toHaveValue('127.0.0.1');
    await page.getByLabel('Use RegEx').fill('10.0.0.1');
    await account.confirmStoreUser('Save');

    await account.select('Olivia Hart');
    await account.button('Edit', account.card('Quay Street')).click();
    await page.getByLabel('Limit access by IP address').check();
    await page.getByLabel('Use RegEx').fill('10.0.0.1');
    await shell.answer('Save');
    await expect(account.dialog.last()).toContainText('leaves out the address that you use now (127.0.0.1)');
    await shell.answer('Cancel');
    await page.getByLabel('Limit access by IP address').uncheck();
    await account.confirmStoreUser('Save');

    await account.rowMenu('<b>Chloe</b>', 'Remove access from all stores');
    await expect(account.dialog).toContainText('remove <b>Chloe</b> and all schedules');
    await shell.answer('Yes, remove from all');
    await expect(shell.toast('Successfully removed user access from all stores')).toBeVisible();
    await expect(account.editor).toContainText('This user does not have access to any stores.');
    // Each store had three users, so two remain without Chloe.
    for (const storeId of backend.storeIds) expect(await backend.records('StoreUsers', storeId)).toHaveLength(2);

    await shell.switchUser();
    await pinPad.enter(backend.users.cashier.pin);
    // The two refusals differ: Chloe's PIN no longer belongs to anyone in the store, while Marco's
    // is known but comes from an address outside his limit.
    await expect(shell.toast('Incorrect PIN')).toBeVisible();
    await pinPad.enter(backend.users.manager.pin);
    await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  });
});

test.describe('in a store with one user', () => {
  test.use({ company: { staff: ['owner'] } });

  test('that user can do without a PIN until a second comes, but cannot be removed', async ({
    page,
    backend,
    signIn,
    shell,
    account,
  }) => {
    await signIn();
    await account.pick('Edit user', 'Edit user', shell.toolbar);
    await account.button('Remove', account.card('Quay Street')).click();
    await expect(shell.toast('Cannot remove the last user from a store.')).toBeVisible();
    await account.button('Edit', account.card('Quay Street')).click();
    await shell.answer('Remove PIN');
    await account.confirmStoreUser('Save');
    await expect(account.card('Quay Street')).toContainText('No PIN');
    // Sam exists in the company but has no access to the store yet, so Olivia is still its only
    // user and the reload leads to the cart without asking for a PIN.
    await backend.add('Users', { DisplayName: 'Sam' });
    await page.reload();
    await expect(page).toHaveURL('/app/transact/cart');

    await shell.visit('account/stores');
    await account.showTab('Store users / Employees');
    await account.pick('Add user to store', 'Sam');
    // The first round gives Sam a PIN and adds him. The second gives one to Olivia, who can't go
    // without it now that the store has two users.
    for (const [pin, button] of [
      ['1234', 'Add user'],
      ['5678', 'Save'],
    ] as const) {
      await account.button('Create PIN').click();
      await account.enterTwice('PIN', pin);
      await account.confirmStoreUser(button);
    }
    await expect(account.card('Olivia Hart')).not.toContainText('No PIN');
  });
});
