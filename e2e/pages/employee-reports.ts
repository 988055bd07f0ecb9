/*
 * Reads the employees report and exports its timesheets. Cells are found by a row's name and a
 * column's key, within the table on show.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';
import { ReportScreen } from './reports';

export class EmployeeReportsPage extends ReportScreen {
  /**
   * Field initialisers run once `super` has returned, so `root` is set by then; `names` needs
   * `table` declared before it.
   */
  readonly table = this.root.getByRole('table');
  readonly names = this.table.locator('tbody td:first-child');
  readonly chart = this.root.locator('app-echart').locator('canvas, svg').first();
  readonly processes = new ReportScreen(this.root.page().locator('employeeProcesses'));

  constructor(page: Page) {
    super(page.locator('employees-report'));
  }

  async openTab(name: string): Promise<void> {
    const tab = this.root.getByRole('tab', { name });
    await tab.click();
    // Waits for the switch, so that rows are not read from the previous tab.
    await expect(tab).toHaveAttribute('aria-selected', 'true');
  }

  row(name: string): Locator {
    return this.table.getByRole('row').filter({ hasText: name }).last();
  }

  /** The footer is the row named "Total". */
  cell(name: string, column: string): Locator {
    return this.row(name).locator(`[data-column=${column}]`);
  }

  async startOn(day: string): Promise<void> {
    await this.root.getByLabel('Start date').fill(day);
    // Leaving the field lets handlers that wait for the end of typing run.
    await this.root.getByLabel('Start date').blur();
  }

  show(name: string): Promise<void> {
    return this.root.getByRole('radio', { name }).click();
  }

  async chooseAllStores(): Promise<void> {
    const page = this.root.page();
    await this.root.getByRole('combobox', { name: 'Select store(s)' }).click();
    await page.getByRole('option', { name: 'All stores' }).click();
    // The list stays open after a choice, so it is closed by key.
    await page.keyboard.press('Escape');
    await expect(page.getByRole('listbox')).toBeHidden();
  }

  async exportTimesheets(format: 'CSV' | 'Excel', type: 'Summary' | 'Detailed'): Promise<Buffer> {
    const page = this.root.page();
    // Listens before the clicks that start the download; `path()` then waits until the file is
    // complete.
    const download = page.waitForEvent('download');
    await this.choose(this.button('Export'), format);
    await page.getByRole('button', { name: type }).click();
    return readFile(await (await download).path());
  }
}
