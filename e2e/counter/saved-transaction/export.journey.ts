/*
 * Exports two stored orders as CSV from the transaction history and reads the file back with Papa
 * Parse. Rows are told apart by the kind in their first column, and cells are looked up by
 * heading.
 */
import { readFile } from 'node:fs/promises';
import Papa from 'papaparse';
import { addOrder, ALICE, expect, test } from './fixtures';

test('the export has a row for each sale and line, with every cell under its heading', async ({
  page,
  backend,
  signIn,
}) => {
  await addOrder(backend, { state: 'ready' });
  // An explicit undefined overrides the default customer of addOrder, so the display name is
  // empty.
  await addOrder(backend, {
    customer: undefined,
    lines: [{ item: 'Suit 2 piece Dry clean', notes: 'Torn cuff' }],
  });
  await signIn({ at: 'transactionhistory/bydate' });
  await expect(page.locator('transaction-row')).toHaveCount(2);

  // The wait starts before the clicks, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export' }).click();
  await page.getByRole('menuitem', { name: 'CSV' }).click();
  const text = await readFile(await (await download).path(), 'utf8');
  const [header = [], ...rows] = Papa.parse<string[]>(text, { skipEmptyLines: true }).data;
  // A heading that is missing gives undefined cells, which fail the comparison. Sorting makes the
  // order of rows in the file irrelevant.
  const cells = (kind: string, ...headings: string[]) =>
    rows
      .filter(([type]) => type === kind)
      .map((row) => headings.map((heading) => row[header.lastIndexOf(heading)]?.trim()))
      .toSorted();

  expect(cells('Transaction/Customer', 'Total', 'GST', 'Total due', 'Done', 'Display name')).toEqual([
    ['$19.50', '$1.77', '$0.00', 'Yes', ALICE],
    ['$26.00', '$2.36', '$26.00', 'No', ''],
  ]);
  expect(cells('Transaction line item', 'Item', 'Details', 'Quantity', 'Unit price incl-tax', 'Notes')).toEqual([
    ['Shirt', '', '3', '$19.50', ''],
    ['Suit', '2 piece / Dry clean', '1', '$26.00', 'Torn cuff'],
  ]);
});
