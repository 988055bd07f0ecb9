/*
 * Checks the way of a file from its bytes to imported records. The first part feeds rows, written
 * by hand or read by readRows, to a ColumnMapping and looks at the cells, headers and date formats
 * that come out. The second renders the wizard in a browser, drops a small CSV on it and works it
 * through its buttons and boxes. Both build on one definition of people, parts of which a test can
 * replace.
 */
import { dayjs } from '@core/utilities/dates';
import { render, setUpWidgets } from '@www/testing/render';
import { Subject } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import writeXlsxFile from 'write-excel-file/universal';
import { ColumnMapping } from './column-mapping';
import {
  CONST_PREFIX,
  type ImportCells,
  type ImportDefinition,
  type ImportProgress,
} from './definition/import-definition';
import { numberIn } from './definition/import-numbers';
import { type FileCell, readRows } from './file-rows';
import { ImportWizardComponent } from './import-wizard';

/**
 * The changes are spread last, so a test that gives fields replaces the whole list and not single
 * fields. By default importRecords returns a Subject that never emits, so such an import stays
 * unfinished.
 */
function people(changes: Partial<ImportDefinition<ImportCells>> = {}): ImportDefinition<ImportCells> {
  return {
    title: 'Import people',
    entityNamePlural: 'people',
    fields: [
      { key: 'Email', label: 'Email', aliases: ['Email address'], requiredCell: true },
      { key: 'Born', label: 'Born', type: 'date' },
      { key: 'Kind', label: 'Kind', advanced: true, options: ['Mobile'] },
    ],
    // The wizard sets selected anew in forPreview, so the false given here does not leave the rows
    // unticked.
    buildRecords: (rows) => Promise.resolve(rows.map((cells) => ({ model: cells, cells, selected: false }))),
    importRecords: () => new Subject(),
    ...changes,
  };
}

function loaded(rows: FileCell[][], definition = people()): ColumnMapping {
  const file = new ColumnMapping(definition);
  file.load(rows);
  return file;
}

/**
 * One column under the header Born: '01/02/2024 never' becomes the rows [Born], [01/02/2024] and
 * [never].
 */
const births = (dates: string) => loaded(['Born', ...dates.split(' ')].map((date) => [date]));

// The locale of dayjs is global, so it is set before each test and none depends on what ran
// earlier.
beforeEach(() => void dayjs.locale('en'));

describe('reading a file', () => {
  it('takes the currency symbol off numbers only', async () => {
    // Holds a byte order mark, a row of blanks alone, a line break within quotes and a minus sign
    // before the currency. R100 keeps its R because SKU is not a number field, while R 12.50 and
    // -R1 lose theirs.
    const file = new File(['\uFEFFSKU,Price\r\nR100,R 12.50\r\n , \r\n"a\r\nb",-R1'], 'prices.csv');
    const fields = [
      { key: 'SKU', label: 'SKU' },
      { key: 'Price', label: 'Price', type: 'number' as const },
    ];
    expect(loaded(await readRows(file), people({ fields })).cellMaps({ CurrencyDisplay: 'R' })).toEqual([
      { SKU: 'R100', Price: '12.50' },
      { SKU: 'a\nb', Price: '-1' },
    ]);
  });

  it('keeps the numbers of a workbook, and takes none from its times and dates', async () => {
    // A workbook keeps a time as a fraction of a day, so 1.5 / 24 is half past one.
    const time = { value: 1.5 / 24, format: 'h:mm' };
    const day = { value: new Date(Date.UTC(2024, 2, 5)), format: 'dd/mm/yyyy' };
    const rows = [['Minutes', 'Code'], [1.125, 1.125], [12.5], [12.5 * 1.1], [time], [day]];
    const file = new File([await writeXlsxFile(rows).toBlob()], 'a.xlsx');
    const fields = [
      { key: 'Minutes', label: 'Minutes', type: 'number' as const },
      { key: 'Code', label: 'Code' },
    ];
    // In German a dot groups thousands, so the text 1.125 could mean 1125. The number field is
    // therefore expected as 1.1250, whose four digits after the dot cannot be a group, while Code
    // keeps 1.125.
    const cells = loaded(await readRows(file), people({ fields })).cellMaps({ Culture: 'de-DE' });
    expect(cells.map(({ Minutes }) => [Minutes, numberIn(Minutes)])).toEqual([
      ['1.1250', 1.125],
      ['12.5', 12.5],
      ['13.75', 13.75],
      ['01:30', undefined],
      ['2024-03-05', undefined],
    ]);
    expect(cells[0]['Code']).toBe('1.125');
  });

  // Only the first line, without its quoted parts, decides the delimiter: Name;Credit, $;City
  // gives three cells by semicolon and two by comma. The bytes that are not valid UTF-8 are read
  // in the code page of the culture, which for en-AU is windows-1252.
  it.each([
    ['in the code page of Windows', Uint8Array.from('José;B\n1,5;2', (letter) => letter.charCodeAt(0)), 'José|B|1,5|2'],
    ['with a comma in a heading', new TextEncoder().encode('Name;Credit, $;City'), 'Name|Credit, $|City'],
    [
      'with semicolons in a heading',
      new TextEncoder().encode('Name,"Notes; tags;\nand more"'),
      'Name|Notes; tags;\nand more',
    ],
    ['that lost a letter long ago', new TextEncoder().encode('Jos\uFFFD\té'), 'Jos\uFFFD|é'],
    ['from a Russian Windows', Uint8Array.of(0xcd, 0xe8, 0xed, 0xe0, 0x3b, 0x31), 'Нина|1', 'ru-RU'],
    ['from a Turkish Windows', Uint8Array.of(0xdd, 0xfe, 0xfd, 0x6b), 'İşık', 'tr-TR'],
    ['from a Windows in Taiwan', Uint8Array.of(0xa4, 0xfd), '王', 'zh-TW'],
  ])('reads a file %s, whichever character separates its cells', async (_, bytes, cells, culture = 'en-AU') => {
    // The cells of all rows are joined by a bar, so a wrong delimiter shows as a missing or
    // misplaced bar.
    expect((await readRows(new File([bytes], 'people.csv'), culture)).flat().join('|')).toBe(cells);
  });

  it('maps by header, lets the definition add to it, and starts again without a header', () => {
    const definition = people({ afterAutoMap: (mapping) => (mapping['Kind'] = `${CONST_PREFIX}Mobile`) });
    const file = loaded(
      [
        ['', ' E-Mail Address ', 'email'],
        ['x', ' ann@shop ', 'y'],
      ],
      definition,
    );
    // E-Mail Address and the alias Email address both normalize to emailaddress. That column
    // stands left of the one headed email, so it wins, and y is not imported.
    expect([file.cellMaps(), file.advancedExpanded()]).toEqual([[{ Email: 'ann@shop', Kind: 'Mobile' }], true]);

    // The former header row now counts as data, hence two rows. Names such as Column 1 match no
    // field, so only the constant for Kind is left.
    file.hasHeaderChanged(false);
    expect(file.columns().map(({ header }) => header)).toEqual(['Column 1', 'Column 2', 'Column 3']);
    expect(file.cellMaps()).toEqual([{ Kind: 'Mobile' }, { Kind: 'Mobile' }]);
  });

  it("reorders the definition's own fields", () => {
    const definition = people();
    // The third field goes before the first, and the order is read from the definition because the
    // move must reach its own array.
    loaded([], definition).moveField(definition.fields[2], definition.fields[0]);
    expect(definition.fields.map(({ key }) => key)).toEqual(['Kind', 'Email', 'Born']);
  });

  // No month is the 13th or the 25th, so in the first case only day first fits all three dates.
  // 01/02/2024 and 03/04/2024 fit both orders, and there month first is expected, without the word
  // Detected.
  it.each([
    ['13/02/2024 25/12/2024 02/03/2024', 'DD/MM/YYYY', 'Detected: all 3 dates in the file match.'],
    ['01/02/2024 03/04/2024', 'MM/DD/YYYY', 'all 2 dates in the file match.'],
    ['01/02/2024 never', 'MM/DD/YYYY', 'Only 1 of 2 dates match. The rest will be flagged.'],
    ['never', 'MM/DD/YYYY', 'None of the 1 date in the file match any format offered. Their rows will be flagged.'],
    ['2024-03-05', 'MM/DD/YYYY', 'Dates in the file are ISO and import as they are.'],
  ])('detects the format of %s', (dates, format, hint) => {
    const file = births(dates);
    expect([file.dateFormat(), file.dateFormatHint()]).toEqual([format, hint]);
  });

  it("keeps the user's date format, with a warning", () => {
    const file = births('13/02/2024 25/12/2024');
    // Both dates are written with slashes, so neither matches the format with dots. The choice
    // stands all the same, and the hint names the format that would match.
    file.dateFormatChanged('DD.MM.YYYY');
    expect([file.dateFormatHint(), file.dateFormatWarning()]).toEqual([
      'Only 0 of 2 dates match. DD/MM/YYYY matches 2.',
      true,
    ]);
  });
});

describe('the import wizard', () => {
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  // The file has the columns Email and Kind and three rows, the second with a blank Email. Nothing
  // here waits for the file to be read, so a test must wait for what it wants to see.
  async function withFile(definition: ImportDefinition<ImportCells>): Promise<HTMLElement> {
    setUpWidgets();
    const root = (await render(ImportWizardComponent, { definition })).nativeElement as HTMLElement;
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['Email,Kind\n10,a\n,b\n9,c'], 'people.csv'));
    root.querySelector('file-drop button')?.dispatchEvent(new DragEvent('drop', { dataTransfer }));
    return root;
  }

  it('says which column it needs before it can go on', async () => {
    // Neither header of the file is Name, so the required field starts without a column.
    await withFile(people({ fields: [{ key: 'Name', label: 'Name', required: true }] }));
    const request = page.getByText('To continue, choose the column for "Name".');
    await expect.element(request).toBeVisible();
    await page.getByRole('combobox', { name: 'Name *' }).click();
    await page.getByRole('option', { name: 'Column 2: Kind' }).click();
    await expect.element(request).not.toBeInTheDocument();
    await button('Continue').click();
  });

  it('drops a preview whose mapping was changed while it was built', async () => {
    // Once buildRecords runs, finish is the resolve of its promise. Until it is called the preview
    // stays unfinished, which leaves time to change the mapping.
    let finish: () => void = vi.fn();
    const buildRecords = (rows: ImportCells[]) =>
      new Promise<void>((resolve) => (finish = resolve)).then(() => people().buildRecords(rows, ''));
    const root = await withFile(people({ buildRecords }));
    await button('Continue').click();
    await page.getByRole('combobox', { name: 'Email' }).click();
    await page.getByRole('option', { name: 'Column 2: Kind' }).click();
    // The records arrive after Email has moved to the second column, so continueToPreview finds
    // another reading and drops them.
    finish();
    await expect.element(button('Continue')).toBeEnabled();
    expect(root.querySelectorAll('tbody tr')).toHaveLength(0);
  });

  it('imports the ticked rows in file order, shows progress, and starts over after a failure', async () => {
    const result = new Subject<true>();
    // The comma operator reports 1 of 2 at once and then returns the Subject, which stays open
    // until the test makes it fail.
    const importRecords = vi.fn((_: ImportCells[], onProgress: ImportProgress) => (onProgress(1, 2), result));
    const root = await withFile(people({ importRecords }));
    await button('Continue').click();
    // Emails in rising order are blank, 9 and 10, so the Kinds read b, c, a. Compared letter by
    // letter, 10 would stand before 9.
    await button('Email').click();
    await expect
      .poll(() => [...root.querySelectorAll('td:last-child')].map((cell) => cell.textContent.trim()))
      .toEqual(['b', 'c', 'a']);
    // A phone cannot hover.
    root.querySelector<HTMLElement>('td mat-icon')?.click();
    await expect.element(page.getByText('Blank required value: Email')).toBeVisible();

    const selectAll = page.getByRole('checkbox', { name: 'Select all' });
    // Two of the three rows start ticked, as the one with the blank Email cannot be. No other row
    // is left to tick, so the first click clears them and the second ticks the two again.
    await selectAll.click();
    await expect.element(button('Import 0')).toBeDisabled();
    await selectAll.click();
    await expect.element(selectAll).toBePartiallyChecked();
    await button('Import 2').click();
    await expect.element(page.getByText('Importing 1 of 2 people...')).toBeVisible();
    // The preview shows 9 before 10, but the import keeps the order of the file.
    expect(importRecords.mock.calls[0][0].map((cells) => cells['Email'])).toEqual(['10', '9']);

    result.error(new Error('refused'));
    await button('Start over').click();
    await expect.element(page.getByText('Upload from this device')).toBeVisible();
    expect(root.textContent).not.toContain('people.csv');
  });
});
