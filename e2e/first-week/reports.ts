/*
 * Opens the reports one after another and compares their totals with FIGURES, which the journey
 * adds up without asking the shop. It changes no records, but it needs everything to be sold,
 * paid, processed and billed beforehand. Each report is reached through the local helper open, and
 * the expectations wait for the figures to load.
 */
import { expect, type Page } from '@playwright/test';
import { EmployeeReportsPage } from '../pages/employee-reports';
import { dollars, ReportPage } from '../pages/reports';
import { Shell } from '../pages/shell';
import { FIGURES, SAM, SHOP } from './facts';

/** Every report is opened from the menu, and read against what the journey has added up itself. */
export async function readReports(page: Page): Promise<void> {
  const report = new ReportPage(page);
  const open = async (name: string, ...choices: string[]) => {
    await new Shell(page).open('Reports');
    // The locator is looked up afresh at each click, so once a choice opens a further menu of that
    // name, the last one is used.
    const menu = page.getByRole('navigation', { name: 'Reports' }).last();
    for (const entry of [name, ...choices]) await menu.getByText(new RegExp(`^${entry}`)).click();
  };

  await open('Transactions report');
  await expect(report.footer('total')).toHaveText(dollars(FIGURES.sold));

  await open('Payments report');
  await expect(report.footer('total')).toHaveText(dollars(FIGURES.paid));

  await open('Items report');
  await expect(report.footer('total')).toHaveText(dollars(FIGURES.sold));
  for (const [item, total] of Object.entries(FIGURES.byItem))
    await expect(report.row(item).locator('[data-column=total]')).toHaveText(dollars(total));
  // Seven different items were sold. The count catches a row too many, which the loop above would
  // not notice.
  await expect(report.rows).toHaveCount(Object.keys(FIGURES.byItem).length);

  await open('Customers', 'Customers accounts');
  await expect(report.footer('Outstanding')).toHaveText(dollars(FIGURES.owing));
  await page.getByRole('checkbox', { name: 'Exclude paid' }).uncheck();
  // With paid accounts included the total is 52 + 72 + 109 = 233. The passer-by's 12 is missing,
  // as that sale has no customer.
  await expect(report.footer('Total')).toHaveText(dollars(FIGURES.soldToCustomers));

  await open('Employee reports', 'Productivity & Performance');
  const staff = new EmployeeReportsPage(page);
  await expect(staff.cell(SAM.name, 'TransactionsAmount')).toHaveText(dollars(FIGURES.sold));
  await expect(staff.cell(SAM.name, 'ProcessAmount')).toHaveText(dollars(FIGURES.processed));
  // 2% of 245 sold plus 10% of 224 processed, which is 4.90 + 22.40 = 27.30.
  await expect(staff.cell(SAM.name, 'TotalCommission')).toHaveText(dollars(FIGURES.commission));

  await open('Multi-store reports');
  const summary = new ReportPage(page, 'report-table[aria-label="Summary"]');
  for (const [subject, total] of [
    ['Transactions', FIGURES.sold],
    ['Payments', FIGURES.paid],
  ] as const) {
    await page.getByRole('radio', { name: subject }).click();
    // The second store has sold nothing yet.
    await expect(summary.column('name')).toHaveText([SHOP]);
    await expect(summary.column('total')).toHaveText([dollars(total)]);
    await expect(summary.footer('total')).toHaveText(dollars(total));
  }
}
