import type { Locator, Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';

/** A report page, or a dialog that one has opened. */
export class ReportScreen {
  constructor(readonly root: Locator) {}

  button(name: string): Locator {
    return this.root.getByRole('button', { name, exact: true });
  }

  /** Walks the menu of a button. */
  async choose(button: Locator, ...entries: string[]): Promise<void> {
    await button.click();
    for (const name of entries) await this.root.page().getByRole('menuitem', { name, exact: true }).click();
  }

  async export(format: 'CSV' | 'Excel'): Promise<Buffer> {
    const download = this.root.page().waitForEvent('download');
    await this.choose(this.button('Export'), format);
    return readFile(await (await download).path());
  }
}

export class PaymentsListDialog extends ReportScreen {
  readonly lines = this.root.locator('.list-row');

  constructor(page: Page) {
    super(page.locator('payments-list'));
  }
}

export class ClosureReportPage extends ReportScreen {
  readonly closures = this.root.getByRole('listitem');

  constructor(page: Page) {
    super(page.locator('register-closure-report'));
  }
}

export class PaymentsReportPage extends ReportScreen {
  readonly periods = this.root.locator('tbody tr');
  readonly total = this.root.locator('tfoot [data-column=total]');

  constructor(page: Page) {
    super(page.locator('payments-report-page'));
  }

  async startOn(day: string): Promise<void> {
    await this.root.getByLabel('Start date').fill(day);
    await this.root.getByLabel('Start date').blur();
  }

  show(choice: 'Daily' | 'Weekly' | 'Monthly' | 'Table' | 'Chart'): Promise<void> {
    return this.root.getByRole('radio', { name: choice }).click();
  }

  /** The header and the periods, without the column of buttons. */
  cells(): Promise<string[][]> {
    return this.root
      .locator('thead tr, tbody tr')
      .evaluateAll((rows) => rows.map((row) => [...row.children].slice(0, -1).map((cell) => cell.textContent.trim())));
  }
}
