/*
 * Exports items, a price book and customers, imports the very same files again and expects the
 * data to come back unchanged. Each text in the list becomes an item and a customer, used in as
 * many fields as will hold it, so that one pass tries it in many columns. The whole is repeated
 * for two cultures and two formats, which makes four tests. Items and the price book are written
 * over in place, while the customers are deliberately imported as second copies.
 */
import type { Row } from '@backend/testing/controls-client';
import { expect } from '../../fixtures';
import { ReportPage } from '../../pages/reports';
import { choose, test } from './fixtures';

const DATE = 2;
/** Texts that a spreadsheet program, or our own files, could take for something else. */
const TEXTS = [
  'Hem 12.50',
  'AB2.50',
  '0012',
  '1-2',
  '+61 2 5550 1234',
  '12.375',
  '12.50',
  '1,234',
  '-5',
  '=1+1',
  '5%',
  'Fold\nNo starch',
  'Soap, mild',
  '"Big" Jim',
  '5" hem',
  'CHF 12.50',
  'Größe 3',
  'Цвет 2',
  'ნინო 12',
  '’Tis',
  '1e5',
  'TRUE',
  '12/05/2024',
  '10:30',
  '1.234,50',
  '₹1,23,456.00',
  'AUD 5',
];
/**
 * Handed out in rotation: the sixth text, at index 5, gets 12.375 again. The values include three
 * decimals and amounts above a thousand, where the cultures write separators differently.
 */
const PRICES = [12.375, 1250, 0.5, 1234.5, 19];
const SHOPS = [
  { Culture: 'en-AU', CurrencyCode: 'AUD' },
  { Culture: 'de-DE', CurrencyCode: 'EUR' },
];

const FIELDS = [
  'FirstName',
  'LastName',
  'DisplayName',
  'Notes',
  'Street',
  'ZipPostCode',
  'Phones',
  'ExtraData',
  'SearchableId',
  'TotalPoints',
  'InStoreCredits',
  'InsertDateTime',
];
/**
 * Keeps the fields that must survive; ids are left out, since an imported copy may have its own.
 */
const pick = (row: Row) => Object.fromEntries(FIELDS.map((field) => [field, row[field]]));
/**
 * Sorts by the JSON text, which works because pick() gives all rows the same fields in the same
 * order. Equal rows end up side by side, whatever order the backend returns.
 */
const order = (rows: Row[]) => rows.toSorted((one, other) => (JSON.stringify(one) < JSON.stringify(other) ? -1 : 1));

for (const shop of SHOPS) {
  for (const format of ['CSV', 'Excel'] as const) {
    test(`lists that leave as ${format} come back the same in a shop with ${shop.Culture}`, async ({
      page,
      backend,
      signIn,
      shell,
      wizard,
    }) => {
      test.slow();
      // Stops at the preview, so that the customer part can look at the ticks before it imports;
      // takeIn() goes on from there.
      const preview = async (file: Buffer) => {
        await wizard.upload(format === 'CSV' ? 'list.csv' : 'list.xlsx', file);
        await wizard.button('Continue').click();
      };
      const takeIn = async (file: Buffer) => {
        await preview(file);
        await page.getByRole('button', { name: /^Import \d+$/ }).click();
      };
      // Set before sign-in, so that the page starts with this culture and currency.
      await backend.patch('Stores', backend.storeId, shop);
      const { AttributeId } = await backend.add('Attributes', { Name: 'Цвет' });
      // The tax name begins like a formula and contains a comma, so it is put to the same test as
      // the texts.
      const { TaxId } = await backend.add('Taxes', { Name: '=Tax, local', Rate: 3, IsInclusive: false });
      await backend.add('ExtraFields', { Name: 'Цвет 2', Target: 0, Type: 0 });
      await backend.add('ExtraFields', { Name: 'Jahrestag', Target: 0, Type: DATE });
      const entries: Row[] = [];
      for (const [index, text] of TEXTS.entries()) {
        const price = PRICES[index % PRICES.length];
        const { ItemId } = await backend.add('Items', {
          Name: text,
          SKU: text,
          UnitText: text,
          SoldBy: 1,
          RetailPrice: price,
          SupplyPrice: price,
          Attributes: JSON.stringify([{ AttributeId, Value: text }]),
          Taxes: JSON.stringify([TaxId]),
          StockTracking: true,
          Stock: price,
        });
        // Collects what the price book must contain, and serves both to create it and to check it
        // after the import.
        entries.push({ ItemId, ParentItemId: null, Price: price });
        // Two of the four phones are called Mobile, so they cannot be told apart by name. The
        // numbers stay unique: index 3 gives 55013 for the first and 55213 for the third. The
        // SearchableId begins with zeros, which would be lost if it were read as a number.
        await backend.add('Contacts', {
          FirstName: text,
          LastName: 'Tester',
          DisplayName: text,
          Notes: text,
          Street: text,
          ZipPostCode: text,
          TotalPoints: 12,
          InStoreCredits: 12.5,
          InsertDateTime: '2021-03-05T04:05:06.000Z',
          SearchableId: `00${index}`,
          // Every other customer has declined text messages.
          Phones: JSON.stringify(
            ['Mobile', 'Work', 'Mobile', 'Wife'].map((Name, place) => ({
              Name,
              Number: `+61 4005 55${place}${10 + index}`,
              EnableTextMessage: place === 2 && index % 2 === 0,
            })),
          ),
          ExtraData: JSON.stringify([
            { Key: 'Цвет 2', Value: text },
            { Key: 'Jahrestag', Value: '1980-05-03' },
          ]),
        });
      }
      await backend.add('PriceBooks', { Name: 'Club', Items: JSON.stringify(entries) });

      await signIn({ at: 'settings/itemsettings/items' });
      // Leaves out Revision and LastModified, which a save may change even when the content stays
      // the same.
      const items = async () => (await backend.records('Items')).map(({ Revision, LastModified, ...item }) => item);
      const itemsBefore = await items();
      const itemsFile = await new ReportPage(page, 'all-items-menu').export(format);
      await shell.goTo('settings/imports/items');
      await takeIn(itemsFile);
      await expect(page).toHaveURL(/itemsettings/);
      expect(await items()).toMatchObject(itemsBefore);

      await shell.goTo('settings/itemsettings/pricebooks');
      const books = new ReportPage(page, 'body');
      await page.getByText('Club', { exact: true }).first().click();
      const book = await books.export(format);
      await books.button('Import').click();
      await choose(page, 'Import into', 'Club');
      await takeIn(book);
      await expect(page.getByText('imported successfully.')).toBeVisible();
      // Compared in order and with number types intact, so a price that came back as text would
      // fail.
      expect(JSON.parse(String((await backend.record('PriceBooks', 'Club'))['Items']))).toEqual(entries);
      await shell.answer('Close');

      const testers = async () =>
        order(
          (await backend.records('Contacts')).filter(({ LastName }) => LastName === 'Tester').map((row) => pick(row)),
        );
      const testersBefore = await testers();
      await shell.goTo('reports/customers/list');
      const list = new ReportPage(page);
      await list.select('Search by', 'All Customers');
      // The list is narrowed to one customer before the export. The final comparison still expects
      // all testers twice, so the file has to contain the whole list, not just the row on screen.
      await page.getByLabel('Filter').fill('Soap, mild');
      await expect(list.row('Soap, mild')).toBeVisible();
      const customers = await list.export(format);
      await shell.goTo('settings/imports/customers');
      await preview(customers);
      // All of them are there already.
      await expect(wizard.button('Import 0')).toBeDisabled();
      // Known customers start out unticked. Ticking them by hand imports them all the same, as
      // additional records.
      await page.getByRole('checkbox', { name: 'Select all' }).check();
      await page.getByRole('button', { name: /^Import \d+$/ }).click();
      await expect(page.getByText('imported successfully.')).toBeVisible();
      // Each tester must now be there twice with equal fields, so the copy is checked against the
      // original in full.
      expect(await testers()).toEqual(order([...testersBefore, ...testersBefore]));
    });
  }
}
