import { type Download, expect, type Locator, type Page } from '@playwright/test';
import type { Dayjs } from 'dayjs';
import { readFile } from 'node:fs/promises';
import { readSheet } from 'read-excel-file/node';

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

  async export(format: 'CSV' | 'Excel', button = 'Export'): Promise<Buffer> {
    const download = this.root.page().waitForEvent('download');
    await this.choose(this.button(button), format);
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

/** Any report with a table, by its element's name. */
export class ReportPage extends ReportScreen {
  readonly rows = this.root.locator('tbody tr');

  constructor(page: Page, selector = 'reports-page') {
    super(page.locator(selector));
  }

  row(text: string): Locator {
    return this.rows.filter({ hasText: text });
  }

  /** A column's cells, by its key. */
  column(key: string): Locator {
    return this.rows.locator(`[data-column="${key}"]`);
  }

  footer(key: string): Locator {
    return this.root.locator(`tfoot [data-column="${key}"]`);
  }

  async startOn(day: Dayjs): Promise<void> {
    await this.root.getByLabel('Start date').fill(day.format('DD/MM/YYYY'));
    await this.root.getByLabel('Start date').blur();
  }

  show(choice: 'Daily' | 'Weekly' | 'Monthly' | 'Table' | 'Chart' | 'Bars' | 'Pie'): Promise<void> {
    return this.root.getByRole('radio', { name: choice }).click();
  }

  async select(label: string, option: string): Promise<void> {
    const page = this.root.page();
    await page.getByRole('combobox', { name: label }).click();
    await page.getByRole('option', { name: option, exact: true }).click();
    await page.getByRole('listbox').waitFor({ state: 'detached' });
  }

  /** From now on notes what charts write on their canvases. The function gives the texts so far. */
  async watchCharts(): Promise<() => Promise<string[]>> {
    const texts = await this.root.page().evaluateHandle(() => {
      const written = new Set<string>();
      CanvasRenderingContext2D.prototype.fillText = (text) => written.add(text);
      return written;
    });
    return () => texts.evaluate((written) => [...written]);
  }

  sortBy(header: string): Promise<void> {
    return this.root.getByRole('columnheader', { name: header, exact: true }).click();
  }

  /** The header and the rows, without the columns of controls. */
  cells(): Promise<string[][]> {
    return this.root
      .locator('thead tr, tbody tr')
      .evaluateAll((rows) =>
        rows.map((row) => [...row.querySelectorAll(':scope > :not(.controls)')].map((cell) => cell.textContent.trim())),
      );
  }

  /** Exports both ways, expects the workbook to hold what the CSV does, and gives the CSV's cells. */
  async exported(name: string, { workbookName = name, button = 'Export' } = {}): Promise<string[][]> {
    const names: string[] = [];
    const note = (download: Download) => names.push(download.suggestedFilename());
    this.root.page().on('download', note);
    const csv = String(await this.export('CSV', button))
      .trim()
      .split('\n');
    const sheet = await readSheet(await this.export('Excel', button));
    this.root.page().off('download', note);

    const lines = csv.map((line) => line.split(',').slice(0, sheet[0].length));
    expect(names).toEqual([`${name}.csv`, `${workbookName}.xlsx`]);
    const typed = (cell: string, column: number) => (lines[0][column] === POST_CODE ? cell || null : asTyped(cell));
    expect(filled(sheet, withoutCommas)).toEqual(filled(lines, typed));
    return lines;
  }
}

const POST_CODE = 'Zip/Postcode';

/** Figures that a spreadsheet must be able to add up. A phone's or a card's number is none. */
const FIGURES = /^(-?)\$?((0|[1-9]\d{0,14})(\.\d+)?)$/;

/** What a workbook holds where the CSV has this text. */
function asTyped(cell: string): string | number | null {
  const [, minus, figures] = FIGURES.exec(cell) ?? [];
  return figures ? Number(minus + figures) : cell.replace(/^'/, '').trimEnd() || null;
}

function withoutCommas(cell: unknown): unknown {
  if (typeof cell !== 'string') return cell;
  return cell.replaceAll(',', /^-?[\d,.]+%$/.test(cell) ? '' : ' - ');
}

/** Without what is empty at the end of a row, and without empty rows. */
function filled<Cell>(table: Cell[][], read: (cell: Cell, column: number) => unknown): unknown[][] {
  const rows = table.map((row) => row.map(read));
  return rows.map((row) => row.slice(0, row.findLastIndex((cell) => cell !== null) + 1)).filter(({ length }) => length);
}

/** Money as it is shown and as it is exported, both as numbers to the cent. An empty cell is 0. */
export function plain(table: string[][]): (string | number)[][] {
  return table.map((row) =>
    row.map((cell) => {
      const amount = Number(cell.replace(/[$,]/g, ''));
      return Number.isNaN(amount) ? cell : Math.round(amount * 100) / 100;
    }),
  );
}

export const dollars = (amount: number) => amount.toLocaleString('en-US', { style: 'currency', currency: 'USD' });
