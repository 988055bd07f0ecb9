/*
 * Runs item and customer files through the import wizard in a browser, then compares what the page
 * announces with what the backend has stored. A test first prepares backend data where it needs
 * to, signs in, uploads a file and presses Continue to reach the preview. Where an import follows,
 * the button is looked up with its row count, so pressing "Import 6" also checks how many rows are
 * ticked. Records are read from the backend after a toast or a change of URL, which is the sign
 * that the import has finished.
 */
import { createTestCompany, type Row } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { readdirSync, readFileSync } from 'node:fs';
import Papa from 'papaparse';
import writeXlsxFile from 'write-excel-file/node';
import { ringUp } from '../../counter/checkout/sales';
import { expect } from '../../fixtures';
import { ItemSettings } from '../../pages/item-settings';
import { PinPad } from '../../pages/pin-pad';
import { Till } from '../../pages/till';
import { expectPresentable } from '../../screen-checks';
import { buttonIn, test } from './fixtures';

const PAGE = 'settings/imports/items';
const ITEMS = 'settings/itemsettings/items';
const SAMPLES = 'app/src/www/assets/csvsamples';

/**
 * Moves one field's row onto another's by dragging its icon with raw mouse events. A row is
 * recognised by the combobox inside it, and the icon in that row is the handle.
 */
async function dragField(page: Page, field: string, onto: string): Promise<void> {
  const handleOf = (name: string) =>
    page
      .locator('.cdk-drag')
      .filter({ has: page.getByRole('combobox', { name }) })
      .locator('mat-icon');
  // Centring the target first helps to have both handles on screen, because the mouse can reach
  // only what is inside the viewport.
  await handleOf(onto).evaluate((icon) => icon.scrollIntoView({ block: 'center' }));
  await handleOf(field).hover();
  // Measured after the hover, which may scroll the page: the box is relative to the viewport, so
  // an earlier reading could be out of date.
  const target = await handleOf(onto).boundingBox();
  await page.mouse.down();
  // Fifteen small moves let the drag start and the list follow the pointer, where a single jump
  // might not register as a drag.
  await page.mouse.move((target?.x ?? 0) + 10, target?.y ?? 0, { steps: 15 });
  await page.mouse.up();
  // The preview stays until the drop has settled. Going on earlier could press Continue before the
  // new order is in place.
  await expect(page.locator('.cdk-drag-preview')).toHaveCount(0);
}

test('a workbook makes a family in the dragged order, and adds variants to an item @main', async ({
  page,
  backend,
  signIn,
  shell,
  wizard,
  till,
}) => {
  await backend.remove('Items', 'Scarf');
  await signIn({ at: PAGE });
  // Three Scarf rows form a new family, and three Dress rows have neither SKU nor size, which
  // makes the six rows of the Import button.
  const rows = [
    ['Name', 'Price', 'SKU', 'Tax1', 'Fabric', 'Size'],
    ['Scarf', 9, 'SC1', 'GST', 'Wool', 'Short'],
    ['Scarf', 11, 'SC2', 'GST', 'Wool', 'Long'],
    ['Scarf', 22, 'SC3', 'GST', 'Silk', 'Long'],
    ...['Linen', 'Velvet', 'Lace'].map((fabric) => ['Dress', 30, null, 'GST', fabric, null]),
  ];
  await wizard.upload('items.xlsx', await writeXlsxFile(rows).toBuffer());
  await dragField(page, 'Size', 'Fabric');
  await wizard.button('Continue').click();
  await expect(wizard.remark('New variant of your existing item "Dress".')).toHaveCount(3);
  await wizard.button('Import 6').click();
  await expect(page).toHaveURL(new RegExp('itemsettings/item'));

  const stored = await backend.records('Items');
  // The sheet has Fabric before Size, yet the name reads "Short Wool": Size was dragged to the
  // front, and the names follow that order.
  const head = await backend.record('Items', 'Scarf Short Wool');
  const variantsOf = ({ ItemId }: Row) =>
    stored.filter((item) => item['ParentItemId'] === ItemId).map((item) => item['ItemId']);
  const dress = await backend.record('Items', 'Dress Cotton');
  // The first Scarf row becomes the parent, which leaves 2 variants. Dress ends with 5, of which 3
  // come from this file.
  expect([head, dress].map((parent) => variantsOf(parent).length)).toEqual([2, 5]);
  // The link is stored twice, as ParentItemId on the variant and as a JSON list on the parent.
  // Both must name the same ids in the same order.
  for (const parent of [head, dress]) expect(JSON.parse(String(parent['Variants']))).toEqual(variantsOf(parent));
  await new ItemSettings(page).search.fill('Scarf');
  await new ItemSettings(page).open('Scarf');
  await expect(page).toHaveURL(new RegExp(`item/${String(head['Id'])}$`));

  await shell.goTo('transact/cart');
  await till.cart.scan('SC3');
  await till.grid.pick('Dress', 'Lace');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  const taxed = (Price: number) => ({ Price, TransactionDetailTaxes: [{ Rate: 10 }] });
  const [{ TransactionDetails }] = await backend.sales<{ TransactionDetails: { Price: number }[] }>();
  // Sorted by price so that the order of the sale's lines does not matter: 22 is the scanned SC3
  // and 30 the Lace dress, both taxed at 10.
  expect(TransactionDetails.toSorted((a, b) => a.Price - b.Price)).toMatchObject([taxed(22), taxed(30)]);
});

// The ids in the file belong to a second company, so they are unknown to the importing one, but
// they still tie the Silk row to its Cotton parent.
test('a price list of another company comes in whole, and a name that is there twice is pointed out', async ({
  server,
  backend,
  signIn,
  shell,
  wizard,
}) => {
  const other = await createTestCompany(server.url);
  const idOf = async (name: string) => (await other.record('Items', name))['ItemId'];
  const [head, variant] = [await idOf('Dress Cotton'), await idOf('Dress Silk')];
  // The Gown rows carry foreign ids and a parent link. The two Quilt rows have no ids and differ
  // in price alone, so they clash by name.
  const rows = [
    'Item id,Parent item id,Name,Price,Fabric',
    `${String(head)},,Gown,40,Cotton`,
    `${String(variant)},${String(head)},Gown,50,Silk`,
    ...[30, 40].map((price) => `,,Quilt,${price},`),
  ];
  await signIn({ at: PAGE });
  await wizard.upload('items.csv', rows.join('\n'));
  await wizard.button('Continue').click();
  await expect(wizard.remark('can never be sold').first()).toBeVisible();
  // Of the two Quilt rows one starts out ticked; the price of 30 checked further down shows that
  // it is the first.
  await expect(wizard.rows.filter({ hasText: 'Quilt' }).getByRole('checkbox', { checked: true })).toHaveCount(1);
  // Ticks whichever Gown rows are not ticked yet, as check() leaves a ticked box alone. Two Gowns
  // and one Quilt make the 3 on the button.
  for (const row of await wizard.rows.filter({ hasText: 'Gown' }).all()) await row.getByRole('checkbox').check();
  await wizard.button('Import 3').click();
  await expect(shell.toast('3 items imported')).toBeVisible();
  expect(await backend.record('Items', 'Quilt')).toMatchObject({ RetailPrice: 30 });
  const gowns = (await backend.records('Items')).filter(({ Name }) => Name === 'Gown');
  // Matching against an array also fixes its length, so there must be exactly two Gowns, linked to
  // each other by the ids they have in this company.
  expect(gowns).toMatchObject([
    { Variants: JSON.stringify([gowns[1]['ItemId']]) },
    { ParentItemId: gowns[0]['ItemId'] },
  ]);
});

// The export is taken before a sale and imported after it, so its stock figures may be out of date
// by then. Comparing the facts from before and after the import shows that just the edited price
// has moved.
test('an edited export changes one price, and neither names nor stock', async ({
  page,
  context,
  backend,
  signIn,
  shell,
  wizard,
  till,
}) => {
  test.slow();
  // A leading plus and a comma are awkward in a CSV file; the names have to survive the way out
  // and back.
  await backend.patch('Items', 'Hat', { Name: '+ Hat, felt' });
  await backend.patch('Taxes', 'GST', { Name: 'GST, national' });
  await signIn({ at: ITEMS });
  // Listening starts before the press, otherwise a quick download could be missed.
  const download = page.waitForEvent('download');
  await new ItemSettings(page).press('Export', 'CSV');
  const exported = readFileSync(await (await download).path(), 'utf8');
  await shell.goTo('transact/cart');
  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.cash();
  await till.summary.finish();
  // Reduces an item to the fields that must not change. Attributes are compared by their values
  // alone, and the rest of each attribute entry is left out.
  const facts = async () =>
    (await backend.records('Items')).map(
      ({ Id, Name, Stock, RetailPrice, Taxes, Variants, CategoryId, Attributes, Bundle }) => {
        const values = (JSON.parse(String(Attributes)) as Row[]).map(({ Value }) => Value);
        return { Id, Name, Stock, RetailPrice, Taxes, Variants, CategoryId, values, Bundle };
      },
    );
  // Read after the sale, so that the expected stock is the shop's current one and not the one in
  // the file.
  const before = await facts();

  // A second tab keeps a till open during the import. It is never reloaded here, so the 7.25 at
  // the end must reach it by itself.
  const second = await context.newPage();
  await second.goto('/app/pin');
  await new PinPad(second).enter(backend.users.owner.pin);
  await expect(new Till(second).grid.tile('Shirt')).toContainText('6.50');

  const { data } = Papa.parse<Row>(exported, { header: true, skipEmptyLines: true });
  // Spreading false adds nothing, so rows other than Shirt pass through unchanged.
  const edited = data.map((row) => ({ ...row, ...(row['Name'] === 'Shirt' && { RetailPrice: 7.25 }) }));
  await page.bringToFront();
  await shell.goTo(PAGE);
  await wizard.upload('items.csv', Papa.unparse(edited));
  await wizard.button('Continue').click();
  // The count equals the number of stored items, so unchanged rows are imported too and really put
  // names and stock to the test.
  await wizard.button(`Import ${before.length}`).click();
  await shell.answer("No, keep the shop's stock");
  await expect(shell.toast(`${before.length} items imported`)).toBeVisible();
  expect(await facts()).toEqual(before.map((item) => (item.Name === 'Shirt' ? { ...item, RetailPrice: 7.25 } : item)));
  await expect(new Till(second).grid.tile('Shirt')).toContainText('7.25');
});

test('a tax that the store does not have is told above the preview, with the number of its rows', async ({
  page,
  backend,
  signIn,
  wizard,
}) => {
  // With GST renamed to VAT, the Rug and Mat rows name a tax that is gone while Bag names one that
  // exists, hence "2 rows".
  await backend.patch('Taxes', 'GST', { Name: 'VAT' });
  await signIn({ at: PAGE });
  await wizard.upload('items.csv', 'Name,Price,Tax1\nRug,70,GST\nMat,20,GST\nBag,5,VAT');
  await wizard.button('Continue').click();
  await expect(
    page.getByText('2 rows: Your store has no tax "GST", so these items would be sold without it.'),
  ).toBeVisible();
  await expectPresentable(page, 'the preview');
});

test('bad input gets its message and no call', async ({ page, backend, signIn, shell, wizard }) => {
  await signIn({ at: 'settings/imports/customers' });
  // Each of these files is refused with a toast straight after the upload, without Continue. The
  // last one has separators and blanks but no values, and must count as empty.
  for (const [name, content, message] of [
    ['big.csv', 'a'.repeat(5_120_001), 'File size exceeds 5MB. Please split the file and import in parts.'],
    ['notes.txt', 'a', 'Unsupported file type. Please upload a .csv or .xlsx file.'],
    ['empty.csv', ' , \n', 'The file appears to be empty.'],
  ]) {
    await wizard.upload(name, content);
    await expect(shell.toast(message)).toBeVisible();
  }
  // This file can be read, but an email alone gives a customer no name, so the complaint appears
  // on the page and not as a toast.
  await wizard.upload('nameless.csv', 'Email\na@b.example');
  await expect(page.getByText('Map at least one of First name, Last name or Display name.')).toBeVisible();

  await shell.visit(PAGE);
  await expect(page.getByRole('heading', { name: 'Import products and services' })).toBeVisible();
  // One row has markup for a name and a price that is no number; the other two differ only in the
  // case of "Double". With the bad price and the duplicate left out, "Import 1" remains.
  await wizard.upload(
    'items.csv',
    'Name,Price,Size\n<img src=x onerror=alert(1)>,abc,\nDoona,5,Double\nDoona,5,double',
  );
  await wizard.button('Continue').click();
  await expect(wizard.remark('"abc" is not a valid number for Retail price')).toBeVisible();
  await expect(wizard.remark('Identical to another row in this file (same attribute values).')).toBeVisible();
  // The tag has to appear as literal text, which it would not if the browser had taken it for
  // markup.
  await expect(wizard.rows.first()).toContainText('<img src=x onerror=alert(1)>');
  await expect(buttonIn(page, 'Import 1')).toBeVisible();
  // Neither import endpoint may have been called, by the customer files or by the item file.
  expect([...(await backend.calls('Items/')), ...(await backend.calls('Contacts/Import'))]).toEqual([]);
});

test("every brand's sample files import without an error", async ({ page, signIn, shell, wizard }) => {
  await signIn();
  for (const [route, kind, count] of [
    ['customers', 'Customer', 3],
    ['items', 'Item', 5],
  ] as const) {
    const files = readdirSync(SAMPLES).map((domain) =>
      readFileSync(`${SAMPLES}/${domain}/Sample${kind}Import.csv`, 'utf8'),
    );
    // There must be four sample folders with identical contents, which is why uploading the first
    // file is enough for all of them.
    expect(files).toEqual(Array(4).fill(files[0]));
    await shell.visit(`settings/imports/${route}`);
    await expect(page.getByRole('link', { name: 'Download a sample file' })).toHaveAttribute(
      'href',
      new RegExp(`Sample${kind}Import.csv$`),
    );
    await wizard.upload('sample.csv', files[0]);
    await wizard.button('Continue').click();
    await wizard.button(`Import ${count}`).click();
    await expect(shell.toast(`${count} ${route} imported`)).toBeVisible();
  }
});

test('items whose reply was lost count as imported, so that nobody imports them again', async ({
  page,
  backend,
  signIn,
  shell,
  wizard,
}) => {
  await signIn({ at: PAGE });
  // The first UpdateMulti call gets no reply, so the page cannot learn the result from it. The
  // toast must still count the item, and the item list must show it.
  await backend.dropReply({ path: 'Items/UpdateMulti', times: 1 });
  await wizard.upload('items.csv', 'Name,Price\nZip pull,5');
  await wizard.button('Continue').click();
  await wizard.button('Import 1').click();
  await expect(shell.toast('1 items imported')).toBeVisible();
  await new ItemSettings(page).search.fill('Zip pull');
  await expect(page.getByText('Zip pull').filter({ visible: true })).toBeVisible();
});
