/*
 * Checks what a role's permissions and an awkward name do to the office reports. Each test writes
 * its orders, permissions or names through `backend`, signs in after that, and then drives the
 * pages through the shell and page objects. The limits are checked both on screen and in the dates
 * that the calls carried, the names both on screen and in the exported rows.
 */
import english from '@www/assets/i18n/en.json' with { type: 'json' };
import dayjs from 'dayjs';
import { expect, test } from '../../fixtures';
import { PaymentsListDialog, ReportPage } from '../../pages/reports';

const lines = [{ item: 'Trousers' }];
/**
 * Permission numbers against report routes. Integer-like keys are walked in ascending order,
 * however they are written, so the routes come out as 200, 201, 202, 216, 218, 219.
 */
const LOOKING_BACK = {
  200: 'transactions',
  202: 'registerclosure',
  216: 'customers/ar',
  218: 'customers/newcustomers',
  219: 'customers/newvsreturningcustomers',
  201: 'payments',
};

test('a role that may see one day starts on today, and opens no more than that', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const report = new ReportPage(page);
  const today = dayjs().format('DD/MM/YYYY');
  // The week began yesterday, whatever day this is.
  await backend.patch('Stores', backend.storeId, { FirstDayOfWeek: dayjs().subtract(1, 'day').day() });
  // This order lies in the current week but outside the one allowed day. If it counted, the
  // payments list would total $24.00 instead of $12.00.
  await backend.addOrder({ lines, state: 'paid', at: dayjs().subtract(1, 'day').toISOString() });
  await backend.addOrder({ lines, state: 'paid' });
  const limited = Object.keys(LOOKING_BACK).map((key) => ({ type: Number(key), value: true, days: 1, date: '' }));
  await backend.patch('Roles', 'Manager', { BooleanPermissions: JSON.stringify(limited) });
  await signIn({ as: 'manager' });

  // Payments is visited again at the end because the walk stops at 219, and the steps after the
  // loop need the payments report on screen.
  for (const route of [...Object.values(LOOKING_BACK), 'payments']) {
    await shell.visit(`reports/${route}`);
    await expect(page.getByLabel('Start date'), route).toHaveValue(dayjs().format('DD/MM/YYYY'));
  }
  await report.show('Weekly');
  await expect(page.getByRole('columnheader').first()).toHaveText('Last day of week');
  await report.button('View payments').click();
  await expect(new PaymentsListDialog(page).root).toContainText('Total: $12.00');

  // Calls without the parameter yield an empty array and drop out. The set must hold today and
  // nothing else, so an earlier start fails, and so does a run in which no call carried a date.
  const firstDays = (await backend.calls()).flatMap(({ query }) => /fromDateString=([^&]+)/.exec(query)?.[1] ?? []);
  expect(new Set(firstDays.map(decodeURIComponent))).toEqual(new Set([today]));
});

test('a report that a role lacks has no entry, and its address is refused', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await backend.setPermissions('Manager', { 203: false, 216: false });
  await signIn({ as: 'manager', at: 'reports' });
  await page.getByRole('button', { name: /^Customers/ }).click();
  await expect(page.locator('reports-menu')).not.toContainText('Items report');
  await expect(page.locator('employeeReportsMenu').getByRole('button')).toHaveText([
    /New c/,
    /New vs/,
    /Customers list/,
  ]);
  await page.getByRole('button', { name: /^Customers list/ }).click();
  await expect(page.getByRole('tab')).toHaveText(['New customers', 'New vs returning customers', 'List']);

  for (const route of ['reports/items', 'reports/customers/ar']) {
    await shell.visit(route);
    await expect(shell.toast(english.GENERAL.ACCESSDENIED)).toBeVisible();
    await expect(page).not.toHaveURL(new RegExp(route));
  }
});

test('a hostile name shifts no column and runs nothing', async ({ page, backend, signIn, shell }) => {
  const report = new ReportPage(page);
  const name = '=1+1, <img src=x onerror=alert(1)>';
  await backend.addOrder({ lines, customer: 'Alice Morgan' });
  await backend.patch('Contacts', 'Alice Morgan', { DisplayName: name });
  await backend.patch('Categories', 'Dry cleaning', { Name: name });
  await backend.patch('Items', 'Trousers', { Name: name });
  await signIn();

  for (const [route, fileName, workbookName] of [
    ['transactions', 'transactions_report'],
    ['items', 'items_report'],
    ['customers/ar', 'customer_accounts_export', 'customers_accounts_export'],
  ]) {
    await shell.visit(`reports/${route}`);
    await expect(report.root.locator('report-table')).toContainText(name);
    const file = await report.exported(fileName, { workbookName });
    // An apostrophe goes before the equals sign and the comma becomes a spaced dash. The space
    // that followed the comma stays, hence the two spaces.
    expect(file.flat()).toContain("'=1+1 -  <img src=x onerror=alert(1)>");
    expect(file[1].at(-1)).toMatch(/^\$?12/);
  }
});
