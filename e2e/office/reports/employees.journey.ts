/*
 * Drives the employee reports in a browser against a backend the tests fill themselves, and
 * compares what the table, dialogs and exported sheets show. Set-up goes through backend calls or
 * through the till, and the results are read through EmployeeReportsPage. Expected figures are
 * either worked out from small known inputs, such as an hourly rate and clocked hours, or taken
 * from one tab and looked for in another. Awaited expectations retry until the page catches up
 * while innerText() reads once, so the order of waiting and reading matters.
 */
import { sumOf } from '@model/transaction/line-amounts';
import dayjs from 'dayjs';
import { readSheet } from 'read-excel-file/node';
import { ALICE, expect, test } from '../../counter/saved-transaction/fixtures';
import { EmployeeReportsPage } from '../../pages/employee-reports';
import { pickOption, pickTime, Timesheet } from '../../pages/staff';
import { expectAccessible } from '../../screen-checks';
import { clock, csvCells, daysAgo } from '../staff/time-logs';

const [OLIVIA, MARCO, CHLOE] = ['Olivia Hart', 'Marco Silva', 'Chloe Nguyen'];
/**
 * Permission numbers as the backend keys them: 355 is handed to setPermissions, 253 is matched
 * against the type of a stored row.
 */
const [TIMESHEETS, VIEW_OTHERS] = [253, 355];
/**
 * Turns a displayed amount into whole cents, so '$1,234.50' gives 123450. The rounding is needed
 * because 0.29 * 100 is 28.999999999999996 in floating point.
 */
const cents = (money: string) => Math.round(Number(money.replace(/[$,]/g, '')) * 100);

test('a sale made and processed under one PIN counts for that employee', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
  dialog,
}) => {
  const report = new EmployeeReportsPage(page);
  // This 6.50 sale is credited to someone other than the owner of the PIN entered below. It makes
  // the report hold two names and a total of 18.50, of which 12.00 must go to the PIN's owner.
  await backend.addOrder({ lines: [{ item: 'Shirt' }], state: 'paid' });
  await signIn({ at: 'pin' });
  await pinPad.enter(backend.users.manager.pin);
  await till.cart.chooseCustomer(ALICE);
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await dialog.open(ALICE);
  await dialog.process('Trousers');
  await shell.answer('50% - Cleaned');
  // Waiting for the progress bar proves that the process has reached the order before the report
  // is opened.
  await expect(dialog.line('Trousers').getByRole('progressbar', { name: '50% processed' })).toBeVisible();
  await page.keyboard.press('Escape');

  await shell.open('Reports');
  await page.getByText('Employee reports').click();
  await page.getByRole('button', { name: 'Productivity & Performance' }).click();
  await expect(report.cell(MARCO, 'TransactionsAmount')).toHaveText('$12.00');
  await expect(report.cell('Total', 'TransactionsAmount')).toHaveText('$18.50');
  // One commission of 0.24 comes from the 12.00 sold and one from the 6.00 processed, which is
  // half of that line. Together they make the 0.48 on the button.
  await report.cell(MARCO, 'TotalCommission').getByRole('button', { name: '$0.48' }).hover();
  await expect(page.getByRole('dialog', { name: 'Commissions summary' })).toContainText(
    /from transactions: \$0.24\s*Commission from processes: \$0.24/,
  );
  await report.button('Transactions').click();
  await expect(report.names).toHaveText([OLIVIA, MARCO]);
  await expectAccessible(page, 'employees-report');

  await report.cell(MARCO, 'ProcessAmount').getByRole('button', { name: '$6.00' }).click();
  const { processes } = report;
  await expect(processes.root).toContainText(/Alice Morgan\s*Cleaned \| Trousers\s*50% : \$6.00 of \$12.00/);
  await expect(processes.root).toContainText(/Process - no label\s*\$0.00\s*Cleaned\s*\$6.00\s*Total:\s*\$6.00/);
  await expectAccessible(page, 'employeeProcesses');
  // Skips the header row, and in the data row the third cell, which goes unchecked. The remaining
  // seven cells end with the 6.00 processed and the 12.00 of the whole line.
  const [, [number, customer, , ...work]] = csvCells(await processes.export('CSV'));
  expect([number, customer]).toEqual([expect.stringMatching(/^[A-Z]*\d+$/), ALICE]);
  expect(work).toEqual(['Trousers', 'Cleaned', '50%', expect.any(String), '$6.00', '$6.00', '$12.00']);
  await processes.button(ALICE).click();
  // Two containers mean that the order opened on top of the processes dialog instead of replacing
  // it, so last() is the upper one.
  await expect(page.locator('mat-dialog-container')).toHaveCount(2);
  await expect(page.getByRole('dialog').last()).toContainText(ALICE);
});

test.describe('with weeks of trade', () => {
  test.use({ company: { orders: 200, workedDays: 14 } });

  test('the tabs agree with each other', async ({ page, backend, signIn, shell }) => {
    const report = new EmployeeReportsPage(page);
    await signIn({ at: 'reports/employees/productivity' });
    await expect(report.names).toHaveCount(3);
    const ofLastWeek = await report.cell('Total', 'TransactionsAmount').innerText();
    await report.startOn(daysAgo(500).format('DD/MM/YYYY'));
    await expect(shell.toast('must be within 13 months')).toBeVisible();
    await report.startOn(daysAgo(80).format('DD/MM/YYYY'));
    // The total of the shorter range serves as a marker: once it has changed, the figures of the
    // 80 days are in. Without this wait the two reads below could pick up last week's amounts, and
    // the other tabs would be compared with those.
    await expect(report.cell('Total', 'TransactionsAmount')).not.toHaveText(ofLastWeek);
    const sold = await report.cell(CHLOE, 'TransactionsAmount').innerText();
    const processed = await report.cell(CHLOE, 'ProcessAmount').innerText();

    await report.openTab('Comparison');
    await expect(report.cell(CHLOE, 'total')).toHaveText(sold);
    await expect(page.locator('mat-sidenav-container')).toHaveJSProperty('scrollLeft', 0);
    await report.show('Processes');
    await expect(report.cell(CHLOE, 'duration')).toBeVisible();
    await expect(report.cell(CHLOE, 'total')).toHaveText(processed);
    await report.show('Chart');
    await expect(report.chart).toBeVisible();
    await report.show('Table');

    await report.openTab('Processes');
    await pickOption(report.root.getByRole('combobox', { name: 'Employee' }), CHLOE);
    for (const [interval, title] of [
      ['Daily', 'Date'],
      ['Weekly', 'Last day of the week'],
      ['Monthly', 'Month / Year'],
    ]) {
      await report.show(interval);
      await expect(report.table.getByRole('columnheader').first()).toHaveText(title);
      await expect(report.button('View processes').first()).toBeVisible();
      // Declared outside the retried block so that the totals of the attempt that passed can be
      // compared with the dialog further down.
      let totals: number[] = [];
      // The rows may still be on their way, and each period is rounded to the cent.
      await expect(async () => {
        totals = (await report.table.locator('tbody [data-column=total]').allInnerTexts()).map(cents);
        // Rounding shifts a row by at most half a cent, so the allowance is half a cent per row.
        // Twelve weekly rows may differ from the overall amount by 6 cents, three monthly rows by
        // 1.5.
        expect(Math.abs(sumOf(totals, Number) - cents(processed))).toBeLessThanOrEqual(totals.length / 2);
      }).toPass();
      await report.button('View processes').first().click();
      const listed = report.processes.root.getByRole('region', { name: 'Totals' }).locator('.amount').last();
      expect(Math.abs(cents(await listed.innerText()) - totals[0])).toBeLessThanOrEqual(1);
      await report.processes.button('Back').click();
    }

    await report.openTab('Transactions');
    await expect(report.root.getByRole('radio', { name: 'Daily' })).toBeChecked();
    await expect(report.chart).toBeVisible();
    // The request succeeds with status 200 but carries no data. The tab has to treat that as a
    // failed load and offer a retry in place of the chart.
    await backend.fail({ path: 'EmployeesReport', status: 200, body: null, times: 1 });
    await pickOption(report.root.getByRole('combobox', { name: 'Employee' }), MARCO);
    await expect(report.button('Try again')).toBeVisible();
    await expect(report.chart).toBeHidden();
  });

  test('a role sees no wage, no colleague and no day that it may not', async ({ page, backend, signIn }) => {
    const report = new EmployeeReportsPage(page);
    await backend.setPermissions('Manager', { [VIEW_OTHERS]: false });
    // Read after the permission above was changed, because the whole list is written back below. A
    // copy taken earlier would restore the right to see colleagues.
    const { BooleanPermissions } = await backend.record<{ BooleanPermissions: string }>('Roles', 'Manager');
    const limited = (JSON.parse(BooleanPermissions) as { type: number }[]).map((row) =>
      row.type === TIMESHEETS ? { ...row, days: 4 } : row,
    );
    await backend.patch('Roles', 'Manager', { BooleanPermissions: JSON.stringify(limited) });
    await signIn({ as: 'manager', at: 'reports/employees/productivity' });

    await expect(report.names).toHaveText([MARCO]);
    // The total row must equal the manager's own time, otherwise it would give away the hours of
    // colleagues who are not listed.
    await expect(report.cell('Total', 'TotalWorkMinutes')).toHaveText(
      await report.cell(MARCO, 'TotalWorkMinutes').innerText(),
    );
    await expect(report.table).not.toContainText(/wage|pay|net /i);
    const [headers, ...rows] = await readSheet(await report.export('Excel'));
    expect([headers.length, rows.length]).toEqual([17, 1]);
    // Cell 8 and the cells from 12 on must hold nothing. The filter drops blank and zero cells, so
    // whatever is left over appears in the failure message.
    expect([rows[0][8], ...rows[0].slice(12)].filter(Boolean)).toEqual([]);

    await report.openTab('Comparison');
    await expect(report.names).toHaveText([MARCO]);
    await report.openTab('Transactions');
    await expect(report.root.getByRole('combobox', { name: 'Employee' })).toBeDisabled();

    await report.openTab('Timesheets');
    // The limit of 4 days counts today, so the earliest day is three days ago.
    await expect(report.root.getByLabel('Start date')).toHaveValue(daysAgo(3).format('DD/MM/YYYY'));
    await expect(report.root.getByLabel('Start date')).not.toBeEditable();
    await expect(report.names).toHaveText([MARCO]);
    await expect(report.table).not.toContainText(/wage|\$/i);
    expect(csvCells(await report.exportTimesheets('CSV', 'Summary')).map((cells) => cells.length)).toEqual([8, 8]);
  });
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('wages follow the pay rules, and the corrected logs @abroad', async ({ page, backend, signIn, shell }) => {
    const [report, timesheet] = [new EmployeeReportsPage(page), new Timesheet(page)];
    // Rate is a percentage on top of the hourly wage: at 20 an hour, Sunday pays 40 and time
    // beyond eight hours a day pays 30.
    const Rules = [
      { RuleType: 'Day of week', DayOfWeek: 0, Rate: 100 },
      { RuleType: 'Daily overtime', DailyOverTime: 8, Rate: 50 },
    ];
    const EmployeePayStructuresJson = JSON.stringify([{ Id: 'award', Name: 'Award', Rules }]);
    await backend.patch('Companies', backend.companyId, { EmployeePayStructuresJson });
    await backend.patch('Users', CHLOE, { HourlyRate: 20, PayStructure: 'award' });
    // Going back a full week keeps both the Sunday and the Monday in the past, whatever day the
    // test runs on.
    const sunday = dayjs().startOf('week').subtract(1, 'week');
    await clock(backend, 'cashier', sunday, '10:00', '14:30');
    await clock(backend, 'cashier', sunday.add(1, 'day'), '08:00', '12:00', '13:00', '18:00');
    await signIn({ at: 'reports/employees/emptimesheets' });
    await report.startOn(sunday.format('DD/MM/YYYY'));
    // Sunday's 4.5 hours count as 4 after a half-hour break, giving 4 x 40 = 160. Monday's 9 hours
    // give 8 x 20 = 160 plus 1 x 30 = 30, so the sum is 350.
    await expect(report.cell(CHLOE, 'totalWage')).toHaveText('$350.00');

    const [, summary] = await readSheet(await report.exportTimesheets('Excel', 'Summary'));
    // Minutes and wages stand in pairs after the hourly rate of 20: 480 and 160 at the plain rate,
    // 240 and 160 for Sunday, 60 and 30 for overtime.
    expect(summary.join()).toBe('E-003,Chloe Nguyen,Cashier,2,1h 30min,90,13h,780,20,480,160,240,160,0,0,60,30,0,0');
    const [, , monday] = csvCells(await report.exportTimesheets('CSV', 'Detailed'));
    expect(monday.slice(6).join()).toBe('1h,60,9h,540,9h,540');

    await report.root.getByRole('switch', { name: 'Working employees' }).click();
    await expect(report.names).toHaveText([CHLOE, MARCO, OLIVIA]);
    // No displayed name contains this text, so the filter has to match on something besides the
    // name.
    await report.root.getByLabel('Filter by name').fill('cashier@');
    await expect(report.names).toHaveText([CHLOE]);

    await report.button('View logs').click();
    await timesheet.days.first().click();
    // Two failures, one for the change of type and one for the deletion. After the first, the box
    // must fall back to the type that is still stored.
    await backend.fail({ path: 'TimeLogs', status: 200, body: null, times: 2 });
    await pickOption(timesheet.log('02:30 PM').getByRole('combobox'), 'Clocked in');
    await expect(shell.toast('Error saving time log')).toBeVisible();
    await expect(timesheet.log('02:30 PM').getByRole('combobox')).toHaveText('Clocked out');
    await timesheet.log('02:30 PM').getByRole('button', { name: 'Delete' }).click();
    await expect(shell.toast('Error deleting time log')).toBeVisible();

    await timesheet.day.getByRole('button', { name: 'Add clock-in' }).click();
    await pickTime(page, '9:00');
    await timesheet.log('10:00 AM').getByRole('button', { name: 'Delete' }).click();
    // From 9:00 to 14:30 is 5.5 hours, less the half-hour break. Moving the end to 15:30 makes it
    // 6.
    await expect(timesheet.day).toContainText('Total: 5h');
    await timesheet.log('02:30 PM').getByRole('button', { name: 'Change time' }).click();
    await pickTime(page, '15:30');
    await expect(timesheet.day).toContainText('Total: 6h');
    await expectAccessible(page, 'timeLogDetail');
    const [first, second] = await backend.records<{ Name: string }>('Stores');
    // Both logs of the Sunday move, so the whole day's wage leaves the first store.
    for (const time of ['09:00 AM', '03:30 PM']) {
      await timesheet.choose(timesheet.log(time).getByRole('button', { name: first.Name }), second.Name);
      await expect(timesheet.log(time)).toContainText(second.Name);
    }
    await shell.answer('Back');
    await expect(timesheet.day).toBeHidden();
    await expect(timesheet.days.first()).toContainText('Worked: 6h');

    await timesheet.button('Add clock-in').click();
    await page.locator('.mat-calendar-body-today').click();
    // Midnight has already passed at whatever hour the test runs, so this clock-in cannot lie in
    // the future.
    await pickTime(page, '0:00');
    await expect(timesheet.days).toHaveCount(3);
    await timesheet.button('Back').click();

    // What stays in this store is Monday's 190. Sunday now earns 6 x 40 = 240 in the other one,
    // which brings the sum over both stores to 430. Today's open clock-in adds a third day but no
    // wage.
    await expect(report.cell(CHLOE, 'totalWage')).toHaveText('$190.00');
    await expect(report.button('View logs')).toBeFocused();
    await report.chooseAllStores();
    await expect(report.cell(CHLOE, 'totalWage')).toHaveText('$430.00');
    await expect(report.cell(CHLOE, 'days')).toHaveText('3');
  });

  test('whoever clocks out in another store has worked in the one where the day began', async ({
    backend,
    signIn,
    page,
  }) => {
    const report = new EmployeeReportsPage(page);
    await backend.patch('Users', CHLOE, { HourlyRate: 20 });
    await clock(backend, 'cashier', daysAgo(3), '09:00');
    const { userId: UserId } = backend.users.cashier;
    const LogDateTime = dayjs(`${daysAgo(3).format('YYYY-MM-DD')}T17:00`).toISOString();
    const [, StoreId] = backend.storeIds;
    // The clock-out is posted directly, since it has to carry the second store's id while the
    // clock-in above belongs to the first.
    await backend.call('POST', 'TimeLogs', { UserId, StoreId, LogType: false, LogDateTime });

    await signIn({ at: 'reports/employees/emptimesheets' });
    // Eight hours less the half-hour break, at 20 an hour. The second store must then show no
    // logs, or the same day would count twice.
    await expect(report.cell(CHLOE, 'totalWage')).toHaveText('$150.00');
    await report.openTab('Productivity');
    await expect(report.cell(CHLOE, 'TotalWage')).toHaveText('$150.00');
    await signIn({ at: 'reports/employees/emptimesheets', storeId: StoreId });
    await expect(page.getByRole('heading', { name: 'No time logs found' })).toBeVisible();

    const { userId: managerId } = backend.users.manager;
    const members = await backend.records<{ StoreUserId: string; UserId: string }>('StoreUsers', StoreId);
    const elsewhere = members.find((member) => member.UserId === managerId);
    // Without membership of the second store, the manager must still see the full 7.5 hours,
    // although the clock-out that ends them was made there.
    await backend.remove('StoreUsers', elsewhere?.StoreUserId ?? '', StoreId);
    await signIn({ as: 'manager', at: 'reports/employees/emptimesheets' });
    await expect(report.cell(CHLOE, 'totalWorked')).toHaveText('7h 30min');
  });
});
