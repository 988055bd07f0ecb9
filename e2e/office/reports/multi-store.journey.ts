/*
 * Checks the multi-store report page against the stored sales, the reports of a single store and
 * the calls that reach the backend. Sales are usually made by sellInBoth, which gives the second
 * store double quantities so that the two stores' figures can be told apart. After signing in, a
 * test picks a report with switchTo and reads a store's table, or the one labelled Summary,
 * through card. Some replies are held or made to fail, to see what the page shows in the meantime.
 * The company has two stores unless a describe block overrides that.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import type { Page } from '@playwright/test';
import dayjs from 'dayjs';
import { ringUp } from '../../counter/checkout/sales';
import { expect, test } from '../../fixtures';
import { EmployeeReportsPage } from '../../pages/employee-reports';
import { dollars, plain, ReportPage } from '../../pages/reports';
import { pickTime, Timesheet } from '../../pages/staff';
import { expectPresentable } from '../../screen-checks';

test.use({ company: { stores: 2 } });

const ROUTE = 'reports/multistore';
const MULTI_STORE = 210;
const [PARKED, VOIDED] = [10, 100];
/**
 * The first day of last month. Sales are placed on both sides of it, so that the monthly view has
 * a boundary to split them at.
 */
const MONTH_START = dayjs().subtract(1, 'month').startOf('month');
/**
 * Three days earlier takes in the sale made 40 hours before the month began. The span to today
 * stays at 64 days or fewer, below the 100 days that the daily report accepts.
 */
const FIRST_DAY = MONTH_START.subtract(3, 'days');
const INTERVALS = [
  ['Daily', 'Date'],
  ['Weekly', /^Last day of/],
  ['Monthly', 'Month / Year'],
] as const;

/**
 * The aria-label tells the tables on the page apart: a store's name gives that store's table, and
 * "Summary" gives the one with a row per store.
 */
const card = (page: Page, label: string) => new ReportPage(page, `report-table[aria-label="${label}"]`);
const switchTo = (page: Page, report: string) => page.getByRole('radio', { name: report }).click();
const storeNames = async (backend: TestCompany) =>
  (await backend.records<{ Name: string }>('Stores')).map(({ Name }) => Name);

/**
 * Adds the same orders to each store, one after another. The quantity is the store's position plus
 * one and replaces any that the caller gave, so a shirt comes to $6.50 in the first store and
 * $13.00 in the second.
 */
async function sellInBoth(backend: TestCompany, ...orders: OrderRequest[]): Promise<void> {
  for (const [index, storeId] of backend.storeIds.entries()) {
    for (const { lines, ...order } of orders)
      await backend.addOrder({ ...order, storeId, lines: lines.map((line) => ({ ...line, quantity: index + 1 })) });
  }
}

interface Sale {
  StoreId: string;
  Calc_TotalCalculatedIncludingTax: number;
  Payments: { Amount: number }[];
  TransactionStatuses: { Status: number }[];
}

/**
 * Works out the expected totals from the stored records. A sale that was ever parked or voided is
 * left out of the transactions, but the payments of all sales count, whatever their status.
 */
async function storedSums(backend: TestCompany, storeIds: string[]) {
  const sales = (await backend.sales<Sale>()).filter(({ StoreId }) => storeIds.includes(StoreId));
  const counted = sales.filter(
    (sale) => !sale.TransactionStatuses.some(({ Status }) => [PARKED, VOIDED].includes(Status)),
  );
  // Adds in whole cents, so that fractions such as 0.1 + 0.2 leave no rounding error in the text
  // that is compared.
  const sum = (amounts: number[]) =>
    dollars(amounts.reduce((cents, amount) => cents + Math.round(amount * 100), 0) / 100);
  return {
    Transactions: sum(counted.map((sale) => sale.Calc_TotalCalculatedIncludingTax)),
    Payments: sum(sales.flatMap(({ Payments }) => Payments.map(({ Amount }) => Amount))),
  };
}

test('each store’s figures are those of its own reports, and the summary is their sum', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  test.slow();
  const at = (hours: number) => MONTH_START.add(hours, 'hours').toISOString();
  // The hours count from the start of last month: -40 and -1 fall in the month before it, 40 and
  // 200 inside it. The voided and parked coats must not show up in the transaction totals.
  await sellInBoth(
    backend,
    { customer: 'Alice Morgan', state: 'ready', at: at(-40), lines: [{ item: 'Coat' }] },
    { customer: 'Ben Carter', state: 'partPaid', at: at(-1), discount: 'Seniors 10%', lines: [{ item: 'Shirt' }] },
    { customer: 'Alice Morgan', at: at(200), lines: [{ item: 'Trousers' }] },
    ...(['voided', 'parked'] as const).map((state) => ({ state, at: at(40), lines: [{ item: 'Coat' }] })),
  );
  // Signing in to the second store makes the single reports below show that store's figures, which
  // are later compared with its table on the multi-store page.
  await signIn({ storeId: backend.storeIds[1] });
  await ringUp(till, 'Shop', ['Cedar hanger'], 'Ben Carter');
  await till.pay.cash();
  await till.summary.choose('Refund/Return');
  await expect(till.cart.total).toContainText('-$12.00');
  await till.cart.pay();
  await till.pay.cash();
  // The stored sums are read next, so the return has to be completed first.
  await expect(till.summary.title).toBeVisible();

  const names = await storeNames(backend);
  const screen = new ReportPage(page);
  const open = async (route: string) => {
    await shell.visit(route);
    await screen.startOn(FIRST_DAY);
  };
  // Keeps the first cell and the last two of each row. Callers drop the heading row with slice(1).
  const totalsOf = async (table: ReportPage) => plain(await table.cells()).map((row) => [row[0], ...row.slice(-2)]);
  // Three sums in a fixed order: the first store alone, the second alone, and both together.
  const [ofFirst, ofSecond, ofBoth] = await Promise.all(
    [backend.storeIds.slice(0, 1), backend.storeIds.slice(1), backend.storeIds].map((ids) => storedSums(backend, ids)),
  );

  for (const report of ['Transactions', 'Payments'] as const) {
    // Holds the second store's own rows by interval. The first loop fills it, and the second loop
    // looks up the same interval to compare.
    const own = new Map<string, unknown>();
    await open(`reports/${report.toLowerCase()}`);
    for (const [interval, title] of INTERVALS) {
      await screen.show(interval);
      await expect(page.getByRole('columnheader').first()).toHaveText(title);
      await expect(screen.footer('total')).toHaveText(ofSecond[report]);
      own.set(interval, (await totalsOf(screen)).slice(1));
    }
    await open(ROUTE);
    // The page opens on transactions, so only payments needs a switch.
    if (report === 'Payments') await switchTo(page, report);
    await expect(page.getByText(`Daily ${report.toLowerCase()}`)).toHaveCount(2);
    for (const [interval] of INTERVALS) {
      await screen.show(interval);
      // The text must appear once per store. Waiting for it matters because the totals are the
      // same for each interval and can't show that the new one has arrived.
      await expect(page.getByText(`${interval} ${report.toLowerCase()}`)).toHaveCount(2);
      await expect(card(page, names[0]).footer('total')).toHaveText(ofFirst[report]);
      await expect(card(page, 'Summary').column('total')).toHaveText([ofFirst[report], ofSecond[report]]);
      await expect(card(page, 'Summary').footer('total')).toHaveText(ofBoth[report]);
      expect((await totalsOf(card(page, names[1]))).slice(1)).toEqual(own.get(interval));
    }
  }

  await switchTo(page, 'Customers');
  await expect(page.getByText('Monthly customers')).toHaveCount(2);
  // The interval is still Monthly from the loop above, which is why the store's own report is set
  // to Monthly before it is compared with these cells.
  const visits = await card(page, names[1]).cells();
  await switchTo(page, 'Employees');
  // Waiting for the footer makes sure that the staff rows are loaded before they are read once
  // into `staff`.
  await expect(screen.footer('TransactionsAmount')).toHaveText(ofBoth.Transactions);
  const staff = await screen.cells();

  await open('reports/customers/newvsreturningcustomers');
  await screen.show('Monthly');
  // cells() takes a single reading, so it is polled until the report has caught up with the new
  // dates and interval.
  await expect.poll(() => screen.cells()).toEqual(visits);
  await open('reports/employees/productivity');
  await page.getByRole('combobox', { name: /store/i }).click();
  await page.getByRole('option', { name: 'All stores' }).click();
  await page.keyboard.press('Escape');
  await expect.poll(() => screen.cells()).toEqual(staff);
});

test('it opens on today, lists a store’s sales, and shows only the newest load', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const [first, second] = await storeNames(backend);
  await backend.patch('Stores', backend.storeIds[1], { CurrencyCode: 'EUR', CurrencyDisplay: 'symbol' });
  // One shirt and one pair of trousers make $6.50 + $12.00 = $18.50 in the first store, and double
  // that, 37.00, in the second. Only the shirts are paid for.
  await sellInBoth(backend, { state: 'paid', lines: [{ item: 'Shirt' }] }, { lines: [{ item: 'Trousers' }] });
  // With a different name for cash in one store, the payment columns show whose payment methods a
  // table uses.
  await backend.patch('PaymentMethods', 'Cash', { Name: 'Notes' }, backend.storeIds[1]);
  await signIn({ at: ROUTE });
  const [screen, summary] = [new ReportPage(page), card(page, 'Summary')];
  const calls = () => backend.calls('MultiStoreReports');
  await expect(summary.column('total')).toHaveText(['$18.50', '€37.00']);
  // An array must match in length too, so this also proves that one call fetched both stores.
  expect(await calls()).toMatchObject([{ path: 'MultiStoreReports/GetDailyTransactions', body: backend.storeIds }]);
  await expectPresentable(page, 'multi-store transactions');

  // A total counts as it was stored, whatever the lines come to now.
  const stored = await backend.sales<{ StoreId: string; TransactionId: string }>();
  const sale = stored.find(({ StoreId }) => StoreId === backend.storeIds[1]);
  await backend.patch('Transactions', sale?.TransactionId ?? '', { Calc_TotalCalculatedIncludingTax: 99 });
  await summary.row(second).getByRole('button', { name: 'View transactions' }).click();
  const sales = page.locator('store-transactions tbody tr');
  await expect(sales).toHaveCount(2);
  await expect(sales.filter({ hasText: '€99.00' })).toHaveCount(1);
  await sales.first().click();
  await expect(page.locator('transaction-totals')).toContainText('€');
  await expect(page.locator('transaction-totals')).not.toContainText('$');
  // The transaction lies over the list of sales, so the first Escape leaves one dialog and the
  // second leaves none.
  for (const left of [1, 0]) {
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toHaveCount(left);
  }

  await screen.startOn(dayjs().subtract(101, 'days'));
  await expect(shell.toast('"To date" must be within 100 days of "From date"')).toBeVisible();
  // Two orders in each store make 4. Counting pieces would give 6, as the second store sold two of
  // each item.
  await expect(summary.footer('qty')).toHaveText('4');
  await expect(page.getByText('still of the days chosen before')).toBeVisible();
  // The span that was refused sent no call; the one counted here is from opening the page.
  expect(await calls()).toHaveLength(1);

  // The failure comes with status 200 and shows only in the body, so the page can't rely on the
  // status alone. The daily tables, headed "Date", have to stay.
  await backend.fail({ path: 'MultiStoreReports/GetWeekly', status: 200, body: { Error: 'No' }, times: 1 });
  await screen.show('Weekly');
  await expect(page.getByRole('alert').filter({ hasText: 'could not be loaded' })).toBeVisible();
  await expect(card(page, first).root.getByRole('columnheader').first()).toHaveText('Date');

  await backend.hold({ path: 'MultiStoreReports/GetMonthlyTransactions' });
  await screen.show('Monthly');
  // The monthly call must be on its way before the switch to payments; otherwise there would be no
  // older reply to arrive late.
  await expect.poll(async () => (await calls()).at(-1)?.outcome).toBe('held');
  await switchTo(page, 'Payments');
  await expect(summary.column('total')).toHaveText(['$6.50', '€13.00']);
  await backend.release();
  await expect(card(page, first).root.getByRole('columnheader').nth(1)).toHaveText('Cash');
  await expect(card(page, second).root.getByRole('columnheader').nth(1)).toHaveText('Notes');
  // Repeated on purpose after the release: if the late transactions reply were taken, the column
  // would show $18.50 and €37.00.
  await expect(summary.column('total')).toHaveText(['$6.50', '€13.00']);

  // With no figures to keep, a span that is too long must not pass for days without sales.
  await screen.show('Daily');
  await switchTo(page, 'Transactions');
  await expect(page.getByRole('heading', { name: 'must be within 100 days' })).toBeVisible();
});

test('the customers come store by store, and a store that fails is named', async ({ page, backend, signIn }) => {
  const [first, second] = await storeNames(backend);
  await sellInBoth(backend, { customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
  await signIn({ at: ROUTE });
  const [screen, summary] = [new ReportPage(page), card(page, 'Summary')];
  const visits = () => backend.calls('MultiStoreReports/GetNewVsReturning');

  await backend.hold({ path: 'MultiStoreReports/GetNewVsReturning' });
  await switchTo(page, 'Customers');
  // While the first store's call is held, it must be the only one. A second call at this point
  // would fail the match on length.
  await expect.poll(visits).toMatchObject([{ body: [backend.storeIds[0]], outcome: 'held' }]);
  await backend.release();
  await expect(summary.column('total')).toHaveText(['$6.50', '$13.00']);
  await screen.button('Report settings').click();
  await page.getByRole('radio', { name: 'Define new by join date' }).click();
  await expect.poll(async () => (await visits()).at(-1)?.query).toContain('defineNew=1');
  await page.keyboard.press('Escape');

  await page.getByRole('tab', { name: 'Accounts receivable' }).click();
  // Neither order has been paid: $6.50 + $13.00 = $19.50.
  await expect(summary.footer('Outstanding')).toHaveText('$19.50');
  await expect(card(page, second).rows).toHaveText([/Alice Morgan.*\$13\.00/s]);
  await expectPresentable(page, 'multi-store receivables');

  const [sale] = await backend.sales<{ TransactionId: string }>();
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
  // Settles the shirt of the first store in full. A store to which nothing is owed then loses its
  // row in the summary.
  await backend.call('PUT', 'Transactions/1', {
    ...sale,
    Calc_TotalDue: 0,
    Payments: [{ PaymentMethodId, Amount: 6.5 }],
  });
  await screen.button('Refresh').click();
  await expect(summary.column('Store')).toHaveText([second]);

  // The stores are asked in turn, so a single failure hits the first one. The second store's
  // $13.00 must still be shown.
  await backend.fail({ path: 'MultiStoreReports/GetAccountsReceivable', status: 200, body: { Error: 'No' }, times: 1 });
  await screen.button('Refresh').click();
  await expect(page.getByText(`The figures of ${first} could not be loaded.`)).toBeVisible();
  await expect(summary.footer('Outstanding')).toHaveText('$13.00');
  await expect(page.getByRole('progressbar')).toHaveCount(0);
});

test.describe(() => {
  // 14 worked days match the span chosen below, which runs from 13 days ago up to today.
  test.use({ company: { stores: 2, workedDays: 14 } });

  test('the employees have one row each, and every report exports', async ({ page, backend, signIn }) => {
    const HOSTILE = '=A1, <b>North</b>';
    const [first] = await storeNames(backend);
    await backend.patch('Stores', backend.storeIds[1], { Name: HOSTILE });
    await sellInBoth(
      backend,
      { customer: 'Alice Morgan', state: 'ready', lines: [{ item: 'Shirt' }] },
      { customer: 'Ben Carter', lines: [{ item: 'Trousers' }] },
    );
    await signIn({ at: ROUTE });
    const [screen, summary] = [new ReportPage(page), card(page, 'Summary')];
    // Joins each exported row with commas and reduces the commas at its end to one, so "a,b,,,"
    // and "a,b" both become "a,b,". The number of blank cells at the end then makes no difference.
    const exported = async (name: string) =>
      (await screen.exported(`${name}_export`)).map((cells) => cells.join().replace(/,*$/, ','));
    const north = "'=A1 -  <b>North</b>";

    await expect(summary.column('name')).toHaveText([first, HOSTILE]);
    // Two shirts at $6.50 and two trousers at $12.00 make 37.00, which is 33.64 before tax plus
    // 3.36 tax.
    expect(await exported('daily_transactions')).toContainEqual(
      expect.stringMatching(`^${north},2,50.00,.*,24.00,0,33.64,3.36,37.00,$`),
    );
    await switchTo(page, 'Payments');
    await expect(summary.footer('total')).toHaveText('$19.50');
    expect(await exported('daily_payments')).toEqual(
      expect.arrayContaining([`${north},11.82,1.18,13.00,`, 'Date,Cash,Pre-tax,Tax,Total,']),
    );
    await switchTo(page, 'Customers');
    await expect(summary.footer('total')).toHaveText('$55.50');
    expect(await exported('daily_customers')).toContainEqual(expect.stringMatching(/^[\d/]+,2,0,37,0,37,$/));
    await page.getByRole('tab', { name: 'Accounts receivable' }).click();
    // Only the trousers are unpaid: $12.00 in the first store and $24.00 in the second.
    await expect(summary.footer('Outstanding')).toHaveText('$36.00');
    expect(await exported('daily_customers')).toContain('Ben Carter,24.00,0.00,24.00,');

    await screen.startOn(dayjs().subtract(13, 'days'));
    await switchTo(page, 'Employees');
    await expect(screen.footer('TransactionsAmount')).toHaveText('$55.50');
    await expect(screen.footer('ProcessAmount')).toHaveText('$19.50');
    // Three names for two stores: somebody who works in both must not get a row for each.
    await expect(screen.column('DisplayName')).toHaveText(['Chloe Nguyen', 'Marco Silva', 'Olivia Hart']);
    // The wages are read from the screen, stripped of currency sign and separators, and then
    // looked for in the export, so no amount has to be fixed here.
    const wages = (await screen.footer('HourlyWage').innerText()).replace(/[$,\s]/g, '');
    expect(Number(wages)).toBeGreaterThan(0);
    expect((await exported('employees_snapshot'))[3]).toMatch(new RegExp(`,,,55.50,55.50,.*,${wages},`));

    await screen.button('Report settings').click();
    await screen.select('Select store', first);
    await expect(screen.footer('TransactionsAmount')).toHaveText('$18.50');
  });
});

test('each user gets the stores in which their role has the page', async ({ page, backend, signIn, shell, pinPad }) => {
  const [first, second] = await storeNames(backend);
  const cashier = await backend.record('Roles', 'Cashier');
  // The manager becomes a cashier in the second store only, and cashiers lose the page on the next
  // line. That leaves the first store for this user.
  await backend.patch('StoreUsers', 'Marco Silva', { RoleId: cashier['RoleId'] }, backend.storeIds[1]);
  await backend.setPermissions('Cashier', { [MULTI_STORE]: false });
  await sellInBoth(backend, { lines: [{ item: 'Shirt' }] });
  await signIn({ as: 'manager', at: ROUTE });
  const summary = card(page, 'Summary');
  await expect(summary.column('name')).toHaveText([first]);
  await switchTo(page, 'Employees');
  await expect(page.getByRole('columnheader', { name: 'Commissions' })).toBeVisible();
  // The check for a missing column comes after the wait for Commissions, because it would also
  // pass on a table that had not loaded yet.
  await expect(page.getByRole('columnheader', { name: 'Total pay' })).toHaveCount(0);

  await shell.switchUser();
  await pinPad.enter(backend.users.owner.pin);
  await shell.open('Reports');
  await page.getByText('Multi-store reports').click();
  await expect(summary.column('name')).toHaveText([first, second]);
  const calls = await backend.calls('MultiStoreReports/GetDailyTransactions');
  // The first call asks for one store and the second for both, so the limit is applied to the
  // request itself, and the owner does not inherit the manager's shorter list.
  expect(calls.map(({ body }) => body)).toEqual([backend.storeIds.slice(0, 1), backend.storeIds]);
});

test.describe(() => {
  test.use({ company: { stores: 1 } });

  test('a company with one store is not offered the report', async ({ page, signIn }) => {
    await signIn({ at: 'reports/menu' });
    // Waiting for a neighbouring entry shows that the menu is there; without it, the count of zero
    // below could pass too early.
    await expect(page.getByText('Employee reports')).toBeVisible();
    await expect(page.getByText('Multi-store reports')).toHaveCount(0);
  });
});

test("an evening further west counts on that store's own day, in figures, lists and wages", async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const day = dayjs().subtract(3, 'days').format('YYYY-MM-DD');
  // The clocks of neither place ever change.
  const [east, west] = backend.storeIds;
  await backend.patch('Stores', east, { TimeZoneId: 'Tokyo Standard Time' });
  await backend.patch('Stores', west, { TimeZoneId: 'W. Australia Standard Time' });
  // Turns a clock time in the western store into UTC. 23:30 there is 15:30 UTC, which is 00:30 on
  // the next day in the eastern store where the user signs in.
  const at = (time: string) => new Date(`${day}T${time}+08:00`).toISOString();
  await backend.addOrder({ storeId: west, customer: 'Alice Morgan', at: at('23:30'), lines: [{ item: 'Trousers' }] });
  const { userId: UserId, displayName } = backend.users.cashier;
  await backend.patch('Users', displayName, { HourlyRate: 20 });
  // True starts the shift and false ends it, from 15:00 to 23:30 by the western clock.
  for (const [LogType, time] of [
    [true, '15:00'],
    [false, '23:30'],
  ] as const)
    await backend.call('POST', 'TimeLogs', { UserId, StoreId: west, LogType, LogDateTime: at(time) });

  await signIn({ storeId: east, at: ROUTE });
  const screen = new ReportPage(page);
  // Narrows the report to the single day. A sale dated by the eastern clock would fall outside it
  // and be missing from the figures.
  const chooseDay = async () => {
    await screen.startOn(dayjs(day));
    await screen.root.getByLabel('End date').fill(dayjs(day).format('DD/MM/YYYY'));
    await screen.root.getByLabel('End date').blur();
  };
  await chooseDay();
  await expect(card(page, 'Summary').footer('total')).toHaveText('$12.00');
  await screen.button('View transactions').click();
  await expect(new ReportPage(page, 'store-transactions').rows).toHaveText([/\$12\.00/]);
  await page.locator('store-transactions').getByRole('button', { name: 'Back', exact: true }).click();
  await switchTo(page, 'Customers');
  await page.getByRole('tab', { name: 'Accounts receivable' }).click();
  await expect(card(page, 'Summary').footer('Outstanding')).toHaveText('$12.00');

  // 8.5 hours, less the break.
  const staff = new EmployeeReportsPage(page);
  await shell.visit('reports/employees/emptimesheets');
  await chooseDay();
  await staff.chooseAllStores();
  // $160.00 at 20 an hour is 8 hours, so half an hour of the 8.5 is taken off as the break.
  await expect(staff.cell(displayName, 'totalWage')).toHaveText('$160.00');
  await staff.openTab('Productivity');
  await expect(staff.cell(displayName, 'TotalWage')).toHaveText('$160.00');

  await staff.openTab('Timesheets');
  await staff.button('View logs').click();
  const timesheet = new Timesheet(page);
  await timesheet.days.first().click();
  // The log is found by the western time. By the eastern clock it would read 12:30 AM.
  await timesheet.log('11:30 PM').getByRole('button', { name: 'Change time' }).click();
  await pickTime(page, '22:30');
  await expect(timesheet.day).toContainText('Total: 7h');
  // From 15:00 to 22:30 is 7.5 hours, or 7 after the break. The picked time must also be stored as
  // western time, not as the time of the store signed in to.
  expect((await backend.records('TimeLogs', west)).at(-1)).toMatchObject({ StoreId: west, LogDateTime: at('22:30') });
});
