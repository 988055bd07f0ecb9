/*
 * Drives roles through the browser: one test makes a role, narrows its pages and reports and gives
 * it to a store user, while the others check which pages a role may open or lose. Steps go through
 * the page helpers, and backend sets permissions, delays a reply or shows the recorded calls. The
 * first test builds up state in order: the role must be assigned before its deletion can be
 * refused, and the reassigned cashier must sign in last to feel its limits.
 */
import english from '@www/assets/i18n/en.json' with { type: 'json' };
import { expect, test } from './account-test';

/**
 * Taken from the app's own English texts, so the expected toast follows a change of wording there.
 */
const ACCESS_DENIED = english.GENERAL.ACCESSDENIED;
const ADDRESSES = ['company', 'stores', 'store/1', 'users', 'user/1', 'roles', 'role/1', 'extrafields'];

test('a new role closes a page and limits a report, and stays while it is used @main', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  account,
}) => {
  test.slow();
  await signIn({ at: 'account/roles' });
  // The angle brackets make sure that the name is shown as plain text; read as markup it would
  // vanish from the card and the dialog checked below.
  await account.addNamed('<Presser>');
  await page.getByLabel('Filter').fill('REFUND');
  await expect(page.getByRole('checkbox')).toHaveCount(1);
  await account.showTab('Pages');
  await page.getByRole('checkbox', { name: 'Notes', exact: true }).uncheck();
  await account.pick('Payments report: Unlimited access', '7 days');
  await account.pick('Transactions by date: Unlimited access', 'Start from date');
  const start = page.getByRole('textbox', { name: 'Select a date' });
  // February has no 31st, so Done has to stay disabled until a real date is typed.
  await start.fill('31/02/2026');
  await expect(account.button('Done')).toBeDisabled();
  await start.fill('01/02/2026');
  await start.press('Enter');
  await account.save();
  await expect(account.button('Payments report: 7 days access')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Transactions by date: Access from 01/02/2026' })).toBeVisible();

  await shell.visit('account/stores');
  await account.showTab('Store users / Employees');
  // Chloe Nguyen is the cashier whose PIN is entered further down. Moving her to the new role puts
  // that role in use, so its deletion is refused, and leaves Cashier free to be deleted.
  await account.button('Edit', account.card('Chloe Nguyen')).click();
  await account.choose('Role', '<Presser>');
  await account.confirmStoreUser('Save');
  await expect(account.card('Chloe Nguyen')).toContainText('Chloe Nguyen | <Presser>');

  await shell.visit('account/roles');
  await account.delete('<Presser>');
  await expect(account.dialog).toContainText('delete "<Presser>" role');
  await shell.answer('Yes, delete');
  await expect(shell.toast('This role is being used by one of the store users')).toBeVisible();
  await account.delete('Cashier');
  await shell.answer('Yes, delete');
  await expect(shell.toast('Role deleted successfully.')).toBeVisible();

  await shell.switchUser();
  await pinPad.enter(backend.users.cashier.pin);
  await shell.waitUntilOpen();
  await shell.visit('settings/notes');
  await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  await shell.visit('reports/payments');
  await expect.poll(() => backend.calls('PaymentsReport')).not.toEqual([]);
  const query = new URLSearchParams((await backend.calls('PaymentsReport'))[0].query);
  // Turns day/month/year into a form that Date.parse reads as UTC midnight: 07/03/2026 becomes
  // 2026-03-07.
  const [from, to] = ['fromDateString', 'toDateString'].map((name) =>
    Date.parse(query.get(name)?.split('/').reverse().join('-') ?? ''),
  );
  // 86,400,000 ms make one day. Seven days with both ends counted, such as 1 to 7 March, lie only
  // six days apart.
  expect((to - from) / 86_400_000).toBeLessThan(7);
  await expect(page.getByLabel('Start date')).not.toBeEditable();
});

test('an owner who closes a page for their own role loses it at once, but never the last way in', async ({
  page,
  backend,
  signIn,
  shell,
  account,
}) => {
  await signIn({ at: 'account/roles' });
  await account.showTab('Pages');
  await page.getByRole('checkbox', { name: 'Roles', exact: true }).uncheck();
  await account.save();
  await expect(shell.toast('The company must keep one active user')).toBeVisible();

  // With these two permissions given to the Manager role, the change that was refused above goes
  // through.
  await backend.setPermissions('Manager', { 172: true, 173: true });
  await shell.visit('account/role/1');
  await account.showTab('Pages');
  await page.getByRole('checkbox', { name: 'Roles', exact: true }).uncheck();
  await page.getByLabel('Role name').press('Enter');
  await expect(page).toHaveURL('/app/transact/cart');
});

test('a role that is saved over a slow line does not lead back who has gone on', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await signIn({ at: 'account/role/1' });
  await backend.hold({ path: 'Roles', method: 'PUT' });
  await page.getByLabel('Role name').fill('Chief');
  await page.getByLabel('Role name').press('Enter');
  await shell.open('Reports');
  await expect(page).toHaveURL(/\/reports/);
  // The wait starts before the release, or the reply could pass unseen. It looks for the method in
  // the posted body, not at the HTTP method of the request.
  const reply = page.waitForResponse((response) => !!response.request().postData()?.includes('"method":"PUT"'));
  await backend.release();
  await reply;
  // Once nothing is loading any more, a late redirect would have happened, so the address is
  // checked a second time.
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  await expect(page).toHaveURL(/\/reports/);
});

for (const as of ['manager', 'cashier'] as const) {
  test(`a ${as} is refused every address of the area`, async ({ page, signIn, shell }) => {
    await signIn({ as });
    for (const address of ADDRESSES) {
      await shell.visit(`account/${address}`);
      // The address is passed as the message, so a failure tells which page was let through.
      await expect(page, address).toHaveURL('/app/transact/cart');
      await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
    }
  });
}

test('the right to one page opens no other, by an address or by a tab', async ({
  page,
  backend,
  signIn,
  shell,
  account,
}) => {
  await backend.setPermissions('Manager', { 171: true });
  await signIn({ as: 'manager', at: 'account/store/1' });
  // The list of stores is allowed, so the address of a single store leads back to it and not to
  // the cart.
  await expect(page).toHaveURL('/app/account/stores');
  await account.showTab('Store users / Employees');
  await expect(account.editor).toContainText(ACCESS_DENIED);
  await shell.visit('account/role/1');
  await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  await expect(page.locator('role-settings')).toBeHidden();
});
