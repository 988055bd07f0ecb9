/*
 * Compares the payments report with the stored payments, at each interval and in its export, and
 * then works through the list behind one row: filter, sort, export and customer. The expected
 * total is summed from the backend before signing in. ReportPage drives the report and
 * PaymentsListDialog the list that opens over it.
 */
import dayjs from 'dayjs';
import { readSheet } from 'read-excel-file/node';
import { expect, test } from '../../fixtures';
import { dollars, PaymentsListDialog, plain, ReportPage } from '../../pages/reports';
import { expectAccessible } from '../../screen-checks';

test.use({ company: { orders: 120 } });

test('the payments report adds up to the stored payments, by day, week and month @abroad @main', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const [report, payments] = [new ReportPage(page), new PaymentsListDialog(page)];
  const stored = (await backend.sales<{ Payments: { Amount: number }[] }>()).flatMap(({ Payments }) => Payments);
  const total = dollars(stored.reduce((sum, { Amount }) => sum + Amount, 0));

  await signIn({ as: 'manager' });
  await shell.open('Reports');
  await page.getByRole('link', { name: 'Payments report' }).click();
  await expect(report.rows.first()).toBeVisible();
  // The total below covers all stored payments, so the span has to reach back to the oldest of
  // them.
  await report.startOn(dayjs().subtract(40, 'days'));
  await expect(report.footer('total')).toHaveText(total);
  await expectAccessible(page, 'payments-report-page');

  expect(plain(await report.exported('payments_export'))).toEqual(plain(await report.cells()));

  for (const [interval, title] of [
    ['Weekly', 'Last day of week'],
    ['Monthly', 'Month / Year'],
    ['Daily', 'Date'],
  ] as const) {
    await report.show(interval);
    // The grand total is the same at each interval, so only the heading proves that the new rows
    // are in place before the last one is read.
    await expect(page.getByRole('columnheader').first()).toHaveText(title);
    await expect(report.footer('total')).toHaveText(total);
    const periodTotal = await report.rows.last().locator('[data-column=total]').innerText();
    await report.rows.last().getByRole('button', { name: 'View payments' }).click();
    await expect(payments.root).toContainText(`Total: ${periodTotal}`);
    await payments.button('Back').click();
    await expect(payments.root).toBeHidden();
  }

  await report.show('Weekly');
  await expect(page.getByRole('columnheader').first()).toHaveText('Last day of week');
  await report.rows.nth(1).click();
  await payments.button('Filter').click();
  await page.getByRole('option', { name: 'Card', exact: true }).click();
  await shell.answer('Apply');
  // Choosing Card in the filter takes card payments out of the list.
  await expect(payments.lines.filter({ hasText: '| Card' })).toHaveCount(0);
  await payments.choose(payments.button('Sort'), 'Customer name');
  const [, ...lines] = await readSheet(await payments.export('Excel'));
  const customers = lines.map((cells) => String(cells[3]));
  // With a single customer, the order check below would pass without any sorting.
  expect(new Set(customers).size).toBeGreaterThan(1);
  expect(customers).toEqual(customers.toSorted((a, b) => a.localeCompare(b)));
  await expectAccessible(page, 'payments-list');
  await payments.choose(payments.button('Payment menu').first(), 'View customer');
  await expect(page.locator('mat-dialog-container')).toHaveCount(2);
  // The first line on screen has to belong to the first customer in the file, so the export
  // follows the order shown.
  await expect(page.getByRole('dialog').last()).toContainText(customers[0]);
  await page.keyboard.press('Escape');
  await payments.button('Back').click();

  await report.show('Chart');
  await expect(report.root.locator('app-echart').locator('canvas, svg').first()).toBeVisible();
});
