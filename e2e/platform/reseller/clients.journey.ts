/*
 * Follows a reseller through the portal: signing up, adding a client company, moving text message
 * credit, working in a client's store and reading reports across clients. Tests drive the page
 * through `portal`, `till` and `shell`, and check the outcome against the calls and records kept
 * by `backend`. Many steps break a request on purpose, either before it takes effect or after,
 * when just the answer is lost, to show that nothing is done twice or left half done.
 */
import { LocalKey } from '@core/databases/local-key';
import dayjs from 'dayjs';
import { ringUp } from '../../counter/checkout/sales';
import { expect } from '../../fixtures';
import { localRows } from '../../local-rows';
import { ReportPage } from '../../pages/reports';
import { expectPresentable } from '../../screen-checks';
import { sessionValue } from '../../session';
import { HARBOUR, STITCH, test } from './fixtures';

/**
 * The characters &, +, # and the space have a meaning of their own in a web address. A password
 * sent there without escaping would arrive changed, and the log-in with it would fail.
 */
const PASSWORD = 'a&b+c#d 1';

test('a new reseller has no credit and no clients', async ({ page, backend, portal, startPage, shell }) => {
  // The company id in the address keeps it apart from those of other test companies.
  const email = `new@${backend.companyId}.example`;
  const create = page.getByRole('button', { name: 'Create my account' });
  await page.goto('/resellerapp/create');
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Company name').fill('Till Partners');
  // Eight letters without a digit don't satisfy the form, so the button stays disabled.
  await page.getByLabel('Password').fill('abcdefgh');
  await expect(create).toBeDisabled();
  await page.getByLabel('Password').fill(PASSWORD);
  await create.click();
  await expect(shell.toast('User created successfully.')).toBeVisible();
  // The form is still filled in after the success, so a second press sends the same address again
  // and must be refused.
  await create.click();
  await expect(shell.toast('This email address is already registered.')).toBeVisible();

  await page.getByRole('link', { name: 'Login here' }).click();
  await startPage.logIn({ userName: email, password: PASSWORD });
  await expect(portal.home).toContainText(/Till Partners.*Text message balance: 0/);
  // Opening the root address must lead a logged-in reseller back to the portal, not to a log-in.
  await page.goto('/');
  await expect(portal.home).toContainText('Till Partners');
  await expectPresentable(page, 'the portal');
  await portal.open('Companies');
  await expect(page.getByRole('heading', { name: 'No companies yet' })).toBeVisible();
  await portal.back();
  await portal.open('Reports');
  await expect(page.getByRole('heading', { name: 'No figures for these days' })).toBeVisible();
});

test("a new client's owner logs in with the chosen password", async ({
  page,
  backend,
  reseller,
  portal,
  startPage,
  shell,
}) => {
  const email = `owner+1@${backend.companyId}.example`;
  await portal.logIn(reseller.userName, backend.password);
  await portal.open('Companies');
  await expectPresentable(page, 'the companies');
  await portal.press('Add new company');
  await portal.fillInCompany(backend.userName, PASSWORD);
  await portal.press('Create');
  await expect(shell.toast('User name is taken. Please enter another user name.')).toBeVisible();
  // The taken name has to be caught before an account is requested; otherwise a refused form would
  // already have created something.
  expect(await backend.calls('jwt/CreateUser')).toEqual([]);

  await page.getByLabel('Email (User name)').fill(email);
  // Three tries fail in different places from the same open dialog: the connection is cut, the
  // company set-up fails after the account step, and at last the set-up succeeds but its answer is
  // lost. The user just presses Create again each time.
  await backend.cut({ path: 'jwt', times: 11 });
  await portal.press('Create');
  await expect(shell.toast('The service could not be reached.')).toBeVisible();
  await backend.fail({ path: 'jwt/setupNewCompany', times: 1 });
  await portal.press('Create');
  await expect(shell.toast('Error setting up your company')).toBeVisible();
  await backend.dropReply({ path: 'jwt/setupNewCompany', times: 1 });
  await portal.press('Create');
  await expect(shell.toast('Company created successfully.')).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The first recorded call is skipped, as what matters is whether the second one carries Data
  // over from the try before it.
  const [, second] = await backend.calls('jwt/CreateUser');
  expect(second.body, 'what the first try left in the visitor record').not.toHaveProperty('Data');
  await portal.open('Companies');
  // An array demands this number of cards in this order, so a company created twice by the retries
  // would show up as a fourth card.
  await expect(portal.cards).toHaveText([/Acme Laundry.*Depot/, /Harbour/, /Stitch/]);

  await portal.back();
  await portal.home.getByRole('button', { name: 'Log off' }).click();
  await startPage.logIn({ userName: email, password: PASSWORD });
  await shell.answer('No');
  await expect(page).toHaveURL('/app/wizard');
  // The owner's first page already knows the company name that the reseller entered.
  await expect(page.getByLabel('Store name')).toHaveValue('Acme Laundry');
});

test('credit moves both ways, within both balances, and once', async ({ backend, reseller, portal, shell }) => {
  // Checks one transfer in three places: the client's card, the reseller's own balance and the
  // stored company record. The two amounts add up to 2500 at each call, as credit only changes
  // hands: 1950 + 550, 1965 + 535, 1900 + 600.
  const expectBalances = async (own: number, clients: number) => {
    await expect(portal.card(HARBOUR)).toContainText(`Current text message balance: ${clients}`);
    await expect(portal.home).toContainText(`Text message balance: ${own}`);
    expect(await backend.records('Companies')).toMatchObject([{ PrePaidTextMessageBalance: clients }]);
  };
  const calls = () => backend.calls('ResellerApp/AddTextMessage');
  await portal.logIn(reseller.userName, backend.password);
  await portal.open('Companies');
  await portal.transfer(HARBOUR);
  await expectBalances(1950, 550);
  // A negative quantity takes credit back: 15 leave the client (550 to 535) and return to the
  // reseller (1950 to 1965).
  await portal.transfer(HARBOUR, -15);
  await expectBalances(1965, 535);

  // Both refused amounts are one above the limit: 1966 against the reseller's 1965, and 536
  // against the client's 535. The count of calls stays at 2, so the portal refuses them without
  // asking the service.
  await portal.transfer(HARBOUR, 1966);
  await expect(shell.toast('Quantity exceeds the available text message balance.')).toBeVisible();
  await portal.transfer(HARBOUR, -536);
  await expect(shell.toast('Deducted text messages are more than total available credit.')).toBeVisible();
  expect(await calls()).toHaveLength(2);

  await backend.dropReply({ path: 'ResellerApp/AddTextMessage' });
  // The service moves the 65 but its answer is lost. The portal must say that it doesn't know the
  // outcome, show the true balances (1965 - 65 = 1900, 535 + 65 = 600) and not send the transfer
  // again, hence 3 calls and not 4.
  await portal.transfer(HARBOUR, 65);
  await expect(shell.toast('The transfer was not confirmed.')).toBeVisible();
  await expectBalances(1900, 600);
  expect(await calls()).toHaveLength(3);
});

test('a reseller sells in one client’s store, and takes nothing of it to the next @main', async ({
  page,
  backend,
  reseller,
  portal,
  pinPad,
  shell,
  till,
}) => {
  test.slow();
  // Gives the first client a contact and an item name that the second one doesn't have. Either
  // name turning up in Market Lane would mean that data was carried over.
  await backend.add('Contacts', { DisplayName: 'Zora Quill', FirstName: 'Zora' });
  await backend.patch('Items', 'Cedar hanger', { Name: 'Walnut hanger' });
  await portal.logIn(reseller.userName, backend.password);
  await portal.open('Companies');
  await backend.fail({ path: 'jwt/GetResellerToken', times: 1 });
  await portal.enter('Quay Street', 'Cashier');
  await expect(shell.toast('The store could not be opened.')).toBeVisible();
  // A failed entry must not leave the session marked as a reseller's visit.
  expect(await sessionValue(page, LocalKey.ResellerUserId)).toBe('');

  await portal.open('Companies');
  await portal.enter('Quay Street', 'Cashier');
  await expect(page).toHaveURL('/app/transact/cart');
  await expect(shell.toolbar).toContainText(backend.users.cashier.displayName);
  await ringUp(till, 'Shop', ['Lint roller'], 'Zora Quill');
  await till.pay.cash();
  const { cashier } = backend.users;
  // The sale belongs to the store and to the cashier whose role was chosen, not to the reseller.
  await expect.poll(() => backend.sales()).toMatchObject([{ StoreId: backend.storeId, InsertedBy: cashier.userId }]);

  await page.reload();
  await pinPad.enter(cashier.pin);
  // Leaves a customer and an item in the open cart on purpose, so that there is something that
  // could be carried into the next store.
  await till.cart.chooseCustomer('Zora Quill');
  await till.grid.showLayout('Shop');
  await till.grid.pick('Walnut hanger');
  await portal.comeBack();
  await portal.open('Companies');
  await portal.enter('Market Lane', 'Owner');
  await expect(shell.toolbar).toContainText('Market Lane');
  await till.grid.showLayout('Shop');
  // The item still has its first name in this store. Waiting for its tile shows that the grid is
  // loaded before the cart is found empty.
  await expect(till.grid.tile('Cedar hanger')).toBeVisible();
  await expect(till.cart.lines).toHaveCount(0);
  await till.cart.search('Zora');
  await expect(page.getByText(/Zora Quill|Walnut hanger/)).toHaveCount(0);
});

test('leaving a client’s store asks first while a sale is unsent', async ({
  page,
  backend,
  reseller,
  portal,
  shell,
  till,
}) => {
  const leave = page.getByRole('button', { name: 'Back to reseller portal' });
  await portal.logIn(reseller.userName, backend.password);
  await portal.open('Companies');
  await portal.enter('Quay Street', 'Cashier');
  await till.grid.showLayout('Shop');
  await backend.goDown();
  // The sale must wait until the app has noticed the loss of connection, so that it is kept on the
  // device as unsent.
  await expect(shell.offlineBanner).toBeVisible();
  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.cash();
  await till.summary.finish();
  await leave.click();
  await expect(portal.dialog).toContainText('1 unsent sale(s)');
  // Staying keeps the store open, which lets the waiting sale go out once the service is back.
  await shell.answer('Stay');

  await backend.comeBack();
  await expect.poll(() => backend.sales()).toHaveLength(1);
  const stored = () => localRows(page, backend.storeId, 'Transactions');
  // The service having the sale is not enough: the device's own row must also have lost its
  // waiting mark, or leaving could still bring up the question.
  await expect.poll(async () => (await stored()).filter((row) => row['SyncStatus'] === 'Sync')).toEqual([]);
  await portal.comeBack();
});

test.describe('with sales in both clients', () => {
  // Replaces the company of the shared fixture for this group, as the reports need orders and
  // worked days to show. It must keep `reseller: true`, which the portal log-in relies on.
  test.use({ company: { stores: 2, reseller: true, orders: 30, workedDays: 14 } });

  test('every report spans the clients', async ({ page, backend, reseller, portal }) => {
    // Payment on collection leaves this order open, which puts the customer among the accounts
    // receivable further down.
    await backend.addOrder({
      customer: 'Alice Morgan',
      state: 'ready',
      payOnCollection: true,
      lines: [{ item: 'Coat' }],
    });
    await portal.logIn(reseller.userName, backend.password);
    await portal.open('Reports');
    const report = new ReportPage(page, 'multi-store-report');
    const summary = new ReportPage(page, 'report-table[aria-label="Summary"]');
    await report.startOn(dayjs().subtract(60, 'days'));
    // The summary lists stores, not companies: both clients' stores appear in one table.
    await expect(summary.rows).toHaveText([/Quay Street/, /Northside/, /Market Lane/]);
    await summary.row('Market Lane').getByRole('button', { name: 'View transactions' }).click();
    await expect(page.locator('store-transactions tbody tr').first()).toBeVisible();
    await portal.back();

    await page.getByRole('radio', { name: 'Payments' }).click();
    await expect(page.getByText('Daily payments')).toHaveCount(3);
    await page.getByRole('radio', { name: 'Customers' }).click();
    await page.getByRole('tab', { name: 'Accounts receivable' }).click();
    await expect(report.root).toContainText('Alice Morgan');
    await expect(report.root).toContainText(STITCH);

    await page.getByRole('radio', { name: 'Employees' }).click();
    // Here the summary has one row per client instead. The names go into the patterns unescaped,
    // so they must not contain characters with a special meaning there.
    await expect(summary.rows).toHaveText([new RegExp(HARBOUR), new RegExp(STITCH)]);
    const staff = new ReportPage(page, `report-table[aria-label="${HARBOUR}"]`);
    await staff.row('Olivia Hart').getByTitle('View processes').click();
    await expect(page.locator('employeeProcesses')).toContainText('Pressed');
  });
});
