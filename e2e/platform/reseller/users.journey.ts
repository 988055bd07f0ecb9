/*
 * Checks what the claims of a reseller's user do, from the dialog that edits them to the service
 * that enforces them. The main test creates a user, narrows the claims to one store, logs in as
 * that user and finds the same limits in the menu, the reports, the store list and direct
 * requests. The others cover a save that fails or hides the stores, and a store user who opens the
 * portal's address.
 */
import { LocalKey } from '@core/databases/local-key';
import { expect } from '../../fixtures';
import { ReportPage } from '../../pages/reports';
import { expectPresentable } from '../../screen-checks';
import { sessionValue } from '../../session';
import { test } from './fixtures';

const PASSWORD = 'chosen-123';

test('a user who is limited to one store gets only that', async ({ page, backend, reseller, portal, shell }) => {
  test.slow();
  const email = `new@${backend.companyId}.example`;
  // Takes the second store, whose id must be the only one in the saved claims.
  const [, northside] = backend.storeIds;
  // Every store gets one shirt, so the limited report can prove itself by its total: $6.50 is a
  // single shirt, and any further store would raise it.
  for (const storeId of backend.storeIds) await backend.addOrder({ storeId, lines: [{ item: 'Shirt' }] });
  await backend.setPermissions('Owner', { 370: false });
  await portal.logIn(reseller.userName, backend.password);
  await portal.open('Users');
  await portal.press('Add user');
  await portal.dialog.getByLabel('Email').fill(email);
  await portal.dialog.getByLabel('Password').fill(PASSWORD);
  await expect(portal.dialog.getByLabel('Company name')).toBeHidden();
  await portal.press('Create user');
  await expect(shell.toast('User created successfully.')).toBeVisible();
  await portal.press('Close');
  await expect(page.locator('signup')).toBeHidden();
  await portal.back();

  await portal.open('Users');
  await portal.dialog.getByRole('button', { name: email }).click();
  await expect(portal.claim('Northside')).toBeChecked();
  await expectPresentable(page, 'the claims');
  // With every store unticked the save must be refused. Ticking Northside again then makes it the
  // one store that is left.
  for (const claim of ['Can apply SMS credits', 'Can view users', 'Quay Street', 'Northside', 'Market Lane'])
    await portal.claim(claim).uncheck();
  await portal.press('Save');
  await expect(shell.toast('Select at least one store.')).toBeVisible();
  await portal.claim('Northside').check();
  await portal.press('Save');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The list has one entry, so the refused save sent nothing. The body is compared as text,
  // including the order of its fields; `stores` is a JSON array written as a string inside the
  // JSON, hence the escaped quotes.
  expect((await backend.calls('jwt/SaveAuthorizationClaims')).map(({ body }) => body)).toEqual([
    '{"canAccessReports":true,"canAccessStores":true,"canEditUsers":true,"canViewUsers":false,"canAddUsers":false,' +
      `"canApplySMSCredits":false,"canAccessUsersWithHiddenRoles":false,"stores":"[\\"${northside}\\"]"}`,
  ]);

  // Runs after the log-in and again after a visit to the store, because coming back must restore
  // the same limits. The Users button is absent since the claim to view users was taken away.
  const expectLimits = async () => {
    await expect(portal.home.getByRole('button')).toHaveText([/Companies/, /Reports/, /Log off/]);
    await portal.open('Reports');
    await expect(new ReportPage(page, 'multi-store-report').column('total').first()).toHaveText('$6.50');
    await expect(portal.dialog).toContainText('Northside');
    await expect(portal.dialog).not.toContainText(/Quay Street|Market Lane/);
    await portal.back();
    await portal.open('Companies');
    // This assertion needs a single match, so it also proves that there is just one store button.
    await expect(portal.cards.getByRole('button')).toHaveAccessibleName('Menu of Northside');
  };
  await portal.logIn(email, PASSWORD);
  await expectLimits();
  await portal.openStore('Northside');
  // The array must match in full, so an Owner entry in this list would fail.
  await expect(page.getByRole('option')).toHaveText(['Manager', 'Cashier']);
  await page.getByRole('option', { name: 'Manager' }).click();
  await portal.press('Login to Northside');
  await expect(page).toHaveURL('/app/transact/cart');
  await portal.comeBack();
  await expectLimits();

  // Uses the limited user's own token to ask the service directly. Hidden buttons are not enough:
  // the service has to refuse these requests itself.
  const headers = { authorization: `Bearer ${String(await sessionValue(page, LocalKey.Jwt))}` };
  const { companyId, storeId, users } = backend;
  for (const url of [
    'jwt/GetResellerUsers',
    `ResellerApp/AddTextMessage?companyId=${companyId}&quantity=1`,
    `jwt/GetResellerToken?storeId=${storeId}&companyId=${companyId}&userId=${users.cashier.userId}`,
  ]) {
    // The proxy is called by POST, while the method and address meant for the service travel in
    // the data.
    const reply = await page.request.post('/proxy/route', { headers, data: { method: 'GET', url } });
    expect(await reply.json(), url).toEqual({ error: 'You do not have permission to do this.' });
  }
});

test('hiding the stores keeps them, and a failed save says so', async ({ backend, reseller, portal, shell }) => {
  const hideStores = async () => {
    await portal.dialog.getByRole('button', { name: reseller.limitedUserName }).click();
    await portal.claim('Can access stores').uncheck();
    await expect(portal.claim('Quay Street')).toBeHidden();
    await portal.press('Save');
  };
  await portal.logIn(reseller.userName, backend.password);
  await portal.open('Users');
  // The refusal comes with status 200, so the portal has to look into the body to notice it and
  // show its text.
  await backend.fail({ path: 'jwt/SaveAuthorizationClaims', status: 200, body: { Error: 'Not now' }, times: 1 });
  await hideStores();
  await expect(shell.toast('Not now')).toBeVisible();

  await hideStores();
  await expect(portal.dialog).toBeHidden();
  // The first call is the refused save; the second must still list the store although its box was
  // hidden, so that access can be given back without choosing again.
  const [, { body }] = await backend.calls('jwt/SaveAuthorizationClaims');
  expect(JSON.parse(body as string)).toMatchObject({ canAccessStores: false, stores: `["${backend.storeId}"]` });
});

// The portal's address is tried with and without a query, as both must end the store user's
// session.
for (const address of ['/resellerapp', '/resellerapp?start']) {
  test(`a store user who opens ${address} is logged out`, async ({ page, signIn, startPage }) => {
    await signIn();
    await page.goto(address);
    await expect(startPage.nameField).toBeVisible();
    expect(await sessionValue(page, LocalKey.Jwt)).toBe('');
  });
}
