/*
 * Exports small tables and reads the resulting files back, as CSV text, as spreadsheet rows or as
 * the raw XML inside the workbook. A helper catches the download link before the browser follows
 * it. Beside the whole files, the tests try the functions for single cells and column widths
 * directly, and the sharing path of the mobile host.
 */
import { TestBed } from '@angular/core/testing';
import { MobilePlugins } from '@core/device/mobile-plugins';
import { environment } from '@www/environments/environment';
import { setUpWidgets } from '@www/testing/render';
import { strFromU8, unzipSync } from 'fflate';
import { readSheet } from 'read-excel-file/universal';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { csvCell } from './csv-text';
import { FileExportProvider } from './file-export-provider';
import { columnWidths, typedCell } from './workbook';

/**
 * Brings together a formula, a line break, an amount with a separator, a comma within a text, a
 * missing cell and a numeric zero.
 */
const TABLE = [
  ['Name', 'Note', 'Total'],
  ['=1+1', 'Fold\r\nNo starch', '£1,234.50'],
  ['Smith, John', null, 0],
];

async function downloaded(run: (exports: FileExportProvider) => void) {
  const link = await new Promise<HTMLAnchorElement>((resolve) => {
    // Replaces the click on every link, so nothing is really downloaded, and must be in place
    // before the export runs. The link then gives the file name and the address of its bytes.
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      resolve(this);
    });
    run(TestBed.inject(FileExportProvider));
  });
  return { name: link.download, bytes: await (await fetch(link.href)).arrayBuffer() };
}

describe('FileExportProvider', () => {
  beforeEach(() => void setUpWidgets());
  afterEach(() => {
    // The environment is a shared object, so the mobile setting would leak into later tests.
    environment.isMobileApp = false;
    vi.restoreAllMocks();
  });

  it('writes a CSV with its mark, one line for each row and no formula', async () => {
    const { name, bytes } = await downloaded((exports) => exports.exportDataToCsv(TABLE, 'sales'));
    expect(name).toBe('sales.csv');
    // Decoding normally drops the byte order mark; here it is kept so that it can be compared. The
    // comma in "Smith, John" becomes " - " before the existing space, hence the two spaces.
    expect(new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes)).toBe(
      "\uFEFFName,Note,Total,\n'=1+1,Fold - No starch,£1234.50,\nSmith -  John,,0,\n",
    );
  });

  // Separators vanish from amounts, as in "1,234%", while other commas become " - ", as in
  // "12,50". "-R$12" gets an apostrophe because it could name a cell, and "-R$12.50" does not.
  // Only a text that begins with a quote is quoted as a whole.
  it.each([
    ['@SUM(A1)', "'@SUM(A1)"],
    ['\tcmd', "'\tcmd"],
    ['-$5.00', '-$5.00'],
    ['-R$12.50', '-R$12.50'],
    ['-AUD 12.50', '-AUD 12.50'],
    ['-R$12', "'-R$12"],
    ['-F\u202fCFA12,500.00', '-F\u202fCFA12500.00'],
    ['1,234%', '1234%'],
    ['-A$12,500.00', '-A$12500.00'],
    ['12,50', '12 - 50'],
    ['Cash: $1,033.50 on 05/03; CHF 1,012,500.00, then', 'Cash: $1033.50 on 05/03; CHF 1012500.00 -  then'],
    ['Orders 101,102', 'Orders 101 - 102'],
    ['+61 (2) 5550', '+61 (2) 5550'],
    ['"Big" Jim', '"""Big"" Jim"'],
    ['5" hem', '5" hem'],
  ])('writes the CSV cell %j as %j', (cell, expected) => expect(csvCell(cell)).toBe(expected));

  it('writes a spreadsheet with a frozen header, numbers for money and no formula', async () => {
    const { bytes } = await downloaded((exports) => exports.exportDataToExcel(TABLE, 'sales'));
    // The amount comes back as a number, and "=1+1" as plain text without an apostrophe.
    expect(await readSheet(bytes)).toEqual([
      TABLE[0],
      ['=1+1', expect.stringContaining('No starch'), 1234.5],
      ['Smith, John', null, null],
    ]);

    const files = unzipSync(new Uint8Array(bytes));
    const sheet = strFromU8(files['xl/worksheets/sheet1.xml']);
    expect(sheet).toMatch(/<pane[^>]*ySplit="1"[^>]*state="frozen"/);
    // A formula would be stored in this element of the sheet.
    expect(sheet).not.toContain('<f>');
    expect(strFromU8(files['xl/styles.xml'])).toContain('&quot;£&quot;#,##0.00');
  });

  it('writes numbers below a first row that is only a title', async () => {
    // The title row has a single cell, so the amounts stand in a column that the first row does
    // not have.
    const table = [['Summary'], [''], ['Store', 'Total'], ['North', '1,234.50']];
    const { bytes } = await downloaded((exports) => exports.exportDataToExcel(table, 'stores'));
    expect((await readSheet(bytes)).at(-1)).toEqual(['North', 1234.5]);
  });

  // A leading zero would be lost in a number, and a spreadsheet keeps only 15 significant digits,
  // so "0123" and the 16-digit entry stay text. "AB2.50" has cents, but its letters are no known
  // currency.
  it.each([
    ['1,234', { value: 1234, format: '0' }],
    ['-2.5', { value: -2.5, format: '0.00' }],
    ['12,50', { value: '12,50', format: '@' }],
    ['CHF1,250.00', { value: 1250, format: '"CHF"#,##0.00' }],
    ['AB12', { value: 'AB12', format: '@' }],
    ['AB2.50', { value: 'AB2.50', format: '@' }],
    ['Hem 12.50', { value: 'Hem 12.50', format: '@' }],
    ['Rs. 500.00', { value: 500, format: '"Rs. "#,##0.00' }],
    ['-R$1,250.00', { value: -1250, format: '"R$"#,##0.00' }],
    ['0123', { value: '0123', format: '@' }],
    ['1234567890123456', { value: '1234567890123456', format: '@' }],
    [' 5% ', { value: '5%', format: '@' }],
  ])('types the cell %j as %j', (cell, expected) => expect(typedCell(cell)).toMatchObject(expected));

  // Three letters still get a width of 12, and a hundred stop at 60. Seven wide characters need
  // more room than ten Latin ones.
  it('sizes columns by their longest entry', () => {
    expect(
      columnWidths([
        ['abc', 'x'.repeat(10)],
        [null, '', 'x'.repeat(100), '字'.repeat(7)],
      ]),
    ).toEqual([12, 13, 60, 16]);
  });

  it('reads an HTML table without running anything in it, and exports none as an empty sheet', async () => {
    // If the markup were live, the image would fail to load and its handler would change the page
    // title.
    const html = `<table><tr><th>A</th></tr><tr><td><img src="x:" onerror="document.title='ran'">B</td></tr></table>`;
    expect(TestBed.inject(FileExportProvider).htmlTableToAoA(html)).toEqual([['A'], ['B']]);
    const { bytes } = await downloaded((exports) => exports.exportToExcel('<p>None</p>', 'none'));
    expect(await readSheet(bytes)).toEqual([]);
    expect(document.title).not.toBe('ran');
  });

  it('shares the file on the mobile host, and says when that fails', async () => {
    environment.isMobileApp = true;
    // The spy only records: the real method still runs, and its failure in this browser brings up
    // the message.
    const share = vi.spyOn(TestBed.inject(MobilePlugins), 'shareFile');
    TestBed.inject(FileExportProvider).exportDataToExcel(TABLE, 'sales');
    await expect.element(page.getByText('Could not save the Excel file.')).toBeVisible();
    const [{ path, content }] = share.mock.calls[0];
    expect(path).toMatch(/^exports\/sales-\d+\.xlsx$/);
    // A workbook is a zip archive, whose bytes begin with "PK".
    expect('base64' in content && atob(content.base64)).toMatch(/^PK/);
  });
});
