/*
 * Drives the price book settings in a browser: filling a book, exporting and importing it, turning
 * down bad files, and copying and deleting. Steps within a test build on each other, so a later
 * check often depends on data made earlier, such as the exported text that is edited and uploaded
 * again. Outcomes are read from the page and, where the screen is not proof enough, from the
 * records and calls that the backend fixture keeps.
 */
import type { Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';
import { expect } from '../../fixtures';
import { test } from './item-settings-test';

const PRICE_BOOKS = 'settings/itemsettings/pricebooks';

/**
 * Finds a list row through its edit button, whose name must match exactly, so an item whose name
 * merely contains the wanted one is not picked up.
 */
const priceOf = (page: Page, item: string) =>
  page
    .getByRole('list', { name: 'Prices' })
    .getByRole('listitem')
    .filter({ has: page.getByRole('button', { name: `Edit ${item}`, exact: true }) });

async function download(page: Page, start: () => Promise<void>): Promise<Buffer> {
  // The wait for the download is set up before start() runs, as the array is evaluated from left
  // to right. With the click first, a quick download could be over before anyone listened.
  const [file] = await Promise.all([page.waitForEvent('download'), start()]);
  return readFile(await file.path());
}

test('a price book is filled, exported, changed in the file, imported and sold from @main', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  wizard,
  till,
}) => {
  await signIn({ at: PRICE_BOOKS });
  await items.press('Add new price book');
  await items.enter('Price book name', 'Club', 'Add');
  await expect(page.getByRole('heading', { name: 'No prices yet' })).toBeVisible();
  await items.press('Or add all items to this price book');
  await items.dialog.getByLabel('Increase percentage').fill('10');
  await items.dialog.getByLabel('Round last 2 digits').check();
  await shell.answer('Add all items');
  await expect(priceOf(page, 'Jacket')).toContainText('$18.00');

  await items.press('Edit Coat');
  await items.dialog.getByLabel('new price').fill('12.505');
  await expect(items.dialog.getByRole('button', { name: 'Save' })).toBeDisabled();
  await items.enter('new price', '1250', 'Save');
  await expect(priceOf(page, 'Coat')).toContainText('$1,250.00');

  const exported = (await download(page, () => items.press('Export', 'CSV'))).toString();
  // The header line is taken off, so count is the number of items exported. The two rows added
  // below must not raise it: the import button is expected to offer exactly this number.
  const count = exported.trim().split('\n').length - 1;
  await items.press('Import');
  await items.choose('Import into', 'Club');
  // Shirt's new price is swapped in the text and two rows are appended. Nothing separates them
  // from the export, so it has to end with a line break. Cape is an unknown item, and the
  // lower-case shirt repeats row 1, which shows that names are matched without regard to case.
  await wizard.upload(
    'CLUB.CSV',
    `${exported.replace(',Shirt,$6.50,$7.00', ',Shirt,$6.50,$4.25')},Cape,,3\n,shirt,,1\n`,
  );
  await wizard.button('Continue').click();
  await items.dialog.getByRole('button', { name: 'Last page' }).click();
  await expect(wizard.remark('Repeated in this import file (same item as row 1).')).toBeVisible();
  await wizard.button('Show only rows with errors').click();
  // The repeated row is missing from this view, so a repeat is left out of the import without
  // counting as an error.
  await expect(wizard.rows).toHaveText([/Cape/]);
  await expect(wizard.remark('No item with this name exists in this store.')).toBeVisible();
  await wizard.button(`Import ${count}`).click();
  await expect(items.dialog).toContainText(`${count} price book items imported successfully.`);
  await shell.answer('Close');
  await expect(priceOf(page, 'Shirt')).toContainText('$4.25');
  await expect(priceOf(page, 'Coat')).toContainText('$1,250.00');

  const { PriceBookId } = await backend.record('PriceBooks', 'Club');
  // The book is tied to the customer through the preferences, which are stored as JSON text.
  // Choosing this customer at the till should therefore bring Shirt down to the imported $4.25.
  await backend.patch('Contacts', 'Alice Morgan', {
    Preferences: JSON.stringify({ PriceBookId, UseTransactionTaxes: true }),
  });
  await signIn();
  await till.cart.chooseCustomer('Alice Morgan');
  await till.grid.pick('Shirt');
  await expect(till.cart.total).toHaveText('$4.25');
});

test('an Excel export imports into a new price book, with its durations', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  wizard,
}) => {
  await signIn({ at: PRICE_BOOKS });
  await page.getByLabel('Set durations').check();
  await priceOf(page, 'Shirt').getByRole('button', { name: 'Default duration (0 min)' }).click();
  await items.enter('Duration (minutes)', '45', 'Save');
  await expect(priceOf(page, 'Shirt')).toContainText('45 min');

  const workbook = await download(page, () => items.press('Export', 'Excel'));
  await items.press('Import');
  await wizard.upload('prices.xlsx', workbook);
  await wizard.button('Continue').click();
  await wizard.button('Import 7').click();
  await shell.answer('Close');
  await expect(page.getByLabel('Price book name', { exact: true })).toHaveValue('Imported price book');
  // Items is JSON text inside the record. Reducing the entries to three fields leaves other
  // differences out of the comparison, while toEqual still demands the same order.
  const entries = async (book: string) =>
    (JSON.parse((await backend.record<{ Items: string }>('PriceBooks', book)).Items) as Record<string, unknown>[]).map(
      ({ ItemId, Price, Duration }) => [ItemId, Price, Duration],
    );
  expect(await entries('Imported price book')).toEqual(await entries('Corporate'));
  await expect(page.getByLabel('Set durations')).toBeChecked();
});

test('a broken or hostile file gives a clear message and changes nothing', async ({
  backend,
  signIn,
  shell,
  items,
  wizard,
}) => {
  await signIn({ at: PRICE_BOOKS });
  await items.press('Import');
  for (const [name, content, message] of [
    ['prices.exe', 'MZ', 'Unsupported file type.'],
    ['prices.xlsx', 'not a spreadsheet', 'Could not read the file.'],
    ['prices.csv', ' , ,\n,,\n', 'The file appears to be empty.'],
    ['photo.csv', 'PNG\0\0\0', 'Could not read the file.'],
    ['large.csv', 'a'.repeat(5_120_001), 'File size exceeds 5MB.'],
  ]) {
    await wizard.upload(name, content);
    await expect(shell.toast(message)).toBeVisible();
  }

  // The three rows fail for different reasons: free is no amount, Tie has no price, and the last
  // one names no known item. Hence Import 0 further down.
  await wizard.upload('prices.csv', 'Colour,Cost\nShirt,free\nTie,\n<img src=x onerror=alert(1)>,5\n');
  await expect(wizard.button('Continue')).toBeDisabled();
  await items.choose('Price *', 'Column 2: Cost');
  await expect(items.dialog).toContainText('Map ItemId or Item so each row can be matched to an item.');
  await items.dialog.getByRole('combobox', { name: /^Item( Not|$)/ }).press('Enter');
  await items.dialog.page().getByRole('option', { name: 'Column 1: Colour' }).last().click();
  await wizard.button('Continue').click();
  await expect(items.dialog).toContainText('3 rows have errors and cannot be selected');
  await expect(wizard.remark('Blank required value: Price. Price is not a valid amount.')).toBeVisible();
  // The tag can be found as text only if the page shows it literally instead of turning it into an
  // image element.
  await expect(wizard.rows.last()).toContainText('<img src=x');
  await expect(wizard.button('Import 0')).toBeDisabled();
  await shell.answer('Close');
  expect(await backend.calls('PriceBooks')).toEqual([]);
});

test('an item is added and a book copied; what the back-end refuses changes nothing', async ({
  page,
  backend,
  signIn,
  shell,
  items,
}) => {
  // The refusal comes as status 200 with a null body, so the page has to judge the body and not
  // the status. With times: 1 the following call gets through, which is why the second delete
  // works.
  const refuse = (method: string) => backend.fail({ path: 'PriceBooks', method, status: 200, body: null, times: 1 });
  await signIn({ at: PRICE_BOOKS });
  await page.getByRole('combobox', { name: 'Pick item to add' }).fill('Stain');
  await page.getByRole('option', { name: 'Stain removal' }).click();
  await items.enter('Price', '3.5', 'Add');
  await expect(priceOf(page, 'Stain removal')).toContainText('$3.50');

  await items.pressOnRow('Corporate', 'Duplicate price book');
  await expect(page.getByLabel('Price book name')).toHaveValue('Corporate copy');
  await refuse('PUT');
  await items.press('Remove Stain removal');
  await expect(shell.toast('Could not save.')).toBeVisible();
  await expect(priceOf(page, 'Stain removal')).toBeVisible();

  await refuse('DELETE');
  await items.pressOnRow('Corporate copy', 'Delete price book');
  await shell.answer('Yes, delete');
  await expect(shell.toast('Could not delete.')).toBeVisible();
  await items.pressOnRow('Corporate copy', 'Delete price book');
  await shell.answer('Yes, delete');
  // The text filter matches Corporate copy as well as Corporate, so a count of one means that the
  // copy is gone.
  await expect(items.rows.filter({ hasText: 'Corporate' })).toHaveCount(1);
});
