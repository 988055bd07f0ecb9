import { expect } from '../../fixtures';
import type { ItemSettings } from '../../pages/item-settings';
import { ITEMS, test } from './item-settings-test';

const REQUIRED = 'Error saving. Please enter all required data and then try again.';

test('a new item sells from the grid at its price, numbered by its category @main', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  till,
}) => {
  await signIn({ at: 'settings/itemsettings/attributes' });
  await items.press('Add new attribute');
  await items.dialog.getByLabel('Attribute name').fill('Colour');
  await items.dialog.getByLabel('Attribute default value').fill('White');
  await shell.answer('Done');
  await expect(shell.toast('Attribute saved successfully.')).toBeVisible();
  await items.row('Fabric').getByRole('button', { name: 'Delete attribute' }).click();
  await expect(shell.toast('Attribute is in use and cannot be deleted.')).toBeVisible();

  await items.tab('Categories').click();
  await items.press('Add new category');
  await items.dialog.getByLabel('Category name').fill('Casual');
  await items.dialog.getByLabel('Use a separate sequence').check();
  await items.dialog.getByLabel('Transaction number prefix').fill('a');
  await shell.answer('Done');
  await expect(shell.toast('Prefix used for another category')).toBeVisible();
  await items.dialog.getByLabel('Transaction number prefix').fill('C');
  await shell.answer('Done');
  await expect(items.row('Casual')).toContainText('Prefix: C');
  await items.row('Laundry').getByRole('button', { name: 'Delete category' }).click();
  await expect(shell.toast('Cannot delete. Category is used.')).toBeVisible();

  await items.tab('Items').click();
  await backend.dropReply({ path: 'Items', method: 'POST', times: 1 });
  await items.addItem('Polo shirt');
  await shell.answer('Yes, add to layout');
  expect((await backend.records('Items')).filter(({ Name }) => Name === 'Polo shirt')).toHaveLength(1);
  await expect(page.getByRole('dialog')).toBeHidden();
  await items.editor.getByLabel('Retail price', { exact: true }).fill('');
  await items.press('Save');
  await expect(shell.toast(REQUIRED)).toBeVisible();
  await items.editor.getByLabel('Retail price', { exact: true }).fill('7.7');
  await items.press('Add tax', 'GST');
  await items.choose('Category', 'Casual');
  await items.save();

  await shell.goTo('transact/cart');
  await till.grid.pick('Polo shirt');
  await expect(till.cart.total).toContainText('7.70');
  await till.cart.pay();
  await till.pay.cash(7.7);
  await expect
    .poll(() => backend.sales())
    .toMatchObject([{ TransactionDetails: [{ TransactionDetailTaxes: [{ Rate: 10 }] }] }]);
  await expect(page.getByText(/C-?1\b/).first()).toBeVisible();
});

test('variants must differ, and keep their order through a reload and into the sale', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  till,
}) => {
  await backend.add('Attributes', { Name: 'Colour', DefaultValue: 'White' });
  await signIn({ at: ITEMS });
  await items.press('Add attribute', 'Colour');
  await items.tab('Variants').click();
  for (const [position, colour] of ['Red', 'Blue', 'Green'].entries()) {
    await items.press('Add new variant');
    if (position === 0) {
      await shell.answer('Done');
      await expect(shell.toast('Item with the same attributes exists.')).toBeVisible();
    }
    await items.dialog.getByLabel('Colour').fill(colour);
    await shell.answer('Done');
    await expect(items.variants).toHaveCount(position + 2);
  }
  const writes = (await backend.calls('Items')).filter(
    ({ method, path }) => method !== 'GET' && !/ByItemIds/.test(path),
  );
  expect(writes.slice(-2).map(({ method }) => method)).toEqual(['POST', 'PUT']);

  await expect(page.getByRole('dialog')).toBeHidden();
  await items.dragVariant(3, 1);
  await expect(items.variants).toContainText(['White', 'Green', 'Red', 'Blue']);
  await items.press('More for Shirt - Red', 'Disable');
  await expect(shell.toast('Item Disabled')).toBeVisible();

  await signIn({ at: ITEMS });
  await items.tab('Variants').click();
  await expect(items.variants).toHaveText([/White/, /Green/, /Blue/]);
  await shell.goTo('transact/cart');
  await till.grid.tile('Shirt').click();
  await expect(till.grid.dialog.locator('button.tile')).toHaveText([/White/, /Green/, /Blue/]);
  await page.keyboard.press('Escape');

  await shell.goTo(ITEMS);
  await items.tab('Variants').click();
  await items.press('More for Shirt - Green', 'Delete');
  await shell.answer('Yes, delete Shirt');
  await expect(items.variants).toHaveText([/White/, /Blue/]);
  await expect
    .poll(async () => JSON.parse(String((await backend.record('Items', 'Shirt White'))['Variants'])) as unknown)
    .toHaveLength(2);
});

test('an uploaded picture is scaled, shows on the button, and stays while in use', async ({
  page,
  signIn,
  shell,
  items,
  till,
}) => {
  await signIn({ at: 'settings/itemsettings/images' });
  const chooser = page.locator('input[type=file]');
  await chooser.setInputFiles({ name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture') });
  await expect(shell.toast('Could not upload this file')).toBeVisible();
  const picture = await page.evaluate(() =>
    Object.assign(document.createElement('canvas'), { width: 1000, height: 500 }).toDataURL(),
  );
  await page.setViewportSize({ width: 1280, height: 240 });
  await chooser.setInputFiles({
    name: 'wide.png',
    mimeType: 'image/png',
    buffer: Buffer.from(picture.split(',')[1], 'base64'),
  });
  const stored = page.getByRole('button', { name: 'wide.png' }).locator('img');
  await expect(stored).toHaveJSProperty('naturalWidth', 200);
  await expect(stored).toHaveJSProperty('naturalHeight', 100);
  await expect(stored).toBeInViewport();
  await page.setViewportSize({ width: 1280, height: 800 });

  await items.tab('Items').click();
  await items.press('Select item image');
  await items.press('wide.png');
  await expect(items.row('Shirt').locator('img')).toBeVisible();
  await items.tab('Images').click();
  await items.press('wide.png');
  await shell.answer('Delete');
  await expect(shell.toast('Image is in use and cannot be deleted.')).toBeVisible();
  await shell.goTo('transact/cart');
  await expect(till.grid.tile('Shirt').locator('img')).toBeVisible();
});

test('a bundle goes round through the cart, and adds its lines to a sale', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  till,
}) => {
  await signIn({ at: ITEMS });
  await items.addItem('Abandoned', 'Bundle');
  await till.grid.pick('Coat');
  await shell.goTo(ITEMS);
  await items.addItem('Cape');
  await shell.answer('No');
  expect(await backend.record('Items', 'Cape')).not.toHaveProperty('Bundle');

  await items.addItem('Weekend', 'Bundle');
  await till.grid.pick('Shirt');
  await till.cart.pay();
  await shell.answer('Yes, add to layout');
  await expect(page).toHaveURL(
    `/app/settings/itemsettings/item/${Number((await backend.record('Items', 'Weekend'))['Id'])}`,
  );
  await expect(items.editor).toContainText(/Bundle detail.*Shirt.*6\.50/s);

  await items.press('Edit bundle');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await expect(items.editor).toContainText(/Shirt.*Trousers.*18\.50/s);

  await shell.goTo('transact/cart');
  await till.grid.pick('Weekend');
  await expect(till.cart.lines).toContainText(['Shirt', 'Trousers']);
  await expect(till.cart.total).toContainText('18.50');

  await till.grid.pick('Coat');
  await till.cart.pay();
  await till.pay.cash(2);
  await expect(till.pay.amount).toHaveValue(/^44/);
  await shell.goTo(ITEMS);
  await items.open('Weekend');
  await items.press('Edit bundle');
  await expect(till.cart.lines).toHaveCount(2);
  await till.cart.pay();
  await expect(items.editor).toContainText('18.50');
  await shell.goTo('transact/cart');
  await expect(till.cart.lines).toHaveCount(3);
  await expect(till.cart.payButton).toContainText(/Pay.*44\.50/);
});

test('whoever raises all prices and gets no answer is told to look before a second try', async ({
  backend,
  signIn,
  shell,
  items,
}) => {
  await signIn({ at: ITEMS });
  await backend.dropReply({ path: 'Items/IncreasePrices' });
  await items.press('More...', 'Increase / Decrease all prices');
  await items.dialog.getByLabel('Increase percentage').fill('10');
  await shell.answer('Update all prices');
  await shell.answer('Yes, proceed');
  await expect(shell.toast(/unknown whether the prices were changed/)).toBeVisible();
});

test('all prices change as the back-end has them, and what was sold cannot be deleted', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  till,
}) => {
  await backend.addOrder({ lines: [{ item: 'Shirt' }] });
  await signIn({ at: ITEMS });
  const exported = async (format: string) => {
    const download = page.waitForEvent('download');
    await items.press('Export', format);
    return download;
  };
  const csv = async () => (await (await (await exported('CSV')).createReadStream()).toArray()).join('');

  await items.press('More...', 'Increase / Decrease all prices');
  await items.dialog.getByLabel('Increase percentage').fill('10');
  await items.dialog.getByLabel('Round last digit').check();
  await shell.answer('Update all prices');
  await shell.answer('Yes, proceed');
  await expect(items.editor.getByLabel('Retail price', { exact: true })).toHaveValue('7.10');
  const local = await csv();
  await shell.goTo('transact/cart');
  await expect(till.grid.tile('Trousers')).toContainText('13.20');
  await signIn({ at: ITEMS });
  await expect(items.editor).toBeVisible();
  expect(await csv()).toBe(local);
  expect((await exported('Excel')).suggestedFilename()).toBe('items_export.xlsx');

  await items.press('Item menu', 'Delete');
  await shell.answer("Yes, delete 'Shirt'");
  await expect(shell.toast("'Shirt' is used in a transaction.")).toBeVisible();
  await items.press('More...', 'Delete all items');
  await shell.answer('Yes, delete all items');
  await expect(items.dialog).toContainText('Cannot remove all items');
  await shell.answer('OK');

  await items.open('Suit');
  await items.press('Item menu', 'Delete');
  await shell.answer("Yes, delete 'Suit' and all variants");
  await expect(items.row('Suit')).toBeHidden();
  await shell.goTo('transact/cart');
  await expect(till.grid.tile('Shirt')).toBeVisible();
  await expect(till.grid.tile('Suit')).toBeHidden();
});

test('a save that fails changes nothing at the till, and one that works keeps the stock', async ({
  backend,
  signIn,
  shell,
  items,
  till,
}) => {
  await signIn({ at: ITEMS });
  const price = items.editor.getByLabel('Retail price', { exact: true });
  await backend.fail({ path: 'Items', method: 'PUT', status: 200, body: { Error: 'Not today' }, times: 2 });
  await price.fill('99');
  await items.save();
  await expect(shell.toast('Not today')).toBeVisible();
  await expect(price).toHaveValue('99.00');
  await items.press('Item menu', 'Disable');
  const saves = async () => (await backend.calls('Items/')).filter(({ method }) => method === 'PUT');
  await expect.poll(saves).toHaveLength(2);

  await items.open('Lint roller');
  await backend.addOrder({ lines: [{ item: 'Lint roller', quantity: 3 }], state: 'paid' });
  await price.fill('6');
  await items.save();
  await expect(items.editor.getByLabel('Current stock')).toHaveValue('37');
  await shell.goTo('transact/cart');
  await expect(till.grid.tile('Shirt')).toContainText('6.50');
});

test('an item that was found by its old name stays open when it is renamed, and takes no price below zero', async ({
  page,
  backend,
  signIn,
  shell,
  items,
}) => {
  await signIn({ at: 'settings/itemsettings/items' });
  await items.search.fill('Lint roller');
  await items.open('Lint roller');
  await page.getByLabel('Retail price', { exact: true }).fill('-13');
  await items.press('Save');
  await expect(shell.toast('Please enter all required data')).toBeVisible();
  await page.getByLabel('Retail price', { exact: true }).fill('13');
  await page.getByLabel('Item name').fill('Lint brush');
  await items.save();
  await expect(items.rows).toHaveCount(0);
  await expect(page.getByLabel('Item name')).toHaveValue('Lint brush');
  expect(await backend.record('Items', 'Lint brush')).toMatchObject({ RetailPrice: 13 });
});

test('disabling a variant leaves the keyboard at its menu', async ({ page, signIn, shell, items }) => {
  await signIn({ at: ITEMS });
  await items.press('Filters');
  await items.press('Active only', 'Show disabled');
  await items.open('Dress');
  await items.tab('Variants').click();
  await items.press('More for Dress - Silk', 'Disable');
  await expect(shell.toast('Item Disabled')).toBeVisible();
  await expect(page.getByRole('button', { name: 'More for Dress - Silk' })).toBeFocused();
});

test('a variant joins a price book at a valid price, and only once that is stored', async ({
  backend,
  signIn,
  shell,
  items,
}) => {
  await signIn({ at: ITEMS });
  await items.open('Dress');
  await items.tab('Variants').click();
  const price = items.dialog.getByLabel('Price');
  await backend.fail({ path: 'PriceBooks', status: 200, body: null, times: 1 });
  await items.press('More for Dress - Silk', 'Add to pricebook', 'Hospitality');
  await price.fill('12.505');
  await price.blur();
  await expect(items.dialog).toContainText('Enter valid amount');
  await price.fill('99');
  await price.press('Enter');
  await expect(shell.toast('Could not save')).toBeVisible();

  await items.press('More for Dress - Silk', 'Add to pricebook', 'Hospitality');
  await price.fill('12.50');
  await price.press('Enter');
  await expect(shell.toast('Item added to price book')).toBeVisible();
  const added = async () =>
    (JSON.parse((await backend.record<{ Items: string }>('PriceBooks', 'Hospitality')).Items) as object[]).slice(4);
  expect(await added()).toMatchObject([{ Price: 12.5 }]);

  await items.press('More for Dress - Silk', 'Add to pricebook', 'Hospitality');
  await price.fill('14');
  await price.press('Enter');
  await expect.poll(added).toMatchObject([{ Price: 14 }]);
});

test('an address opens its item, and the tabs follow the page and wait for a save', async ({
  page,
  backend,
  signIn,
  items,
}) => {
  const { Id } = await backend.record<{ Id: number }>('Items', 'Coat');
  await signIn({ at: `settings/itemsettings/item/${Id}` });
  await expect(items.editor.getByLabel('Item name')).toHaveValue('Coat');
  await backend.hold({ path: 'Items', method: 'PUT' });
  await items.press('Save');
  await expect(items.tab('Taxes')).toBeDisabled();
  await backend.release();

  for (const name of ['Layouts', 'Taxes', 'Categories', 'Attributes', 'Price books', 'Images', 'Items']) {
    await items.tab(name).click();
    await expect(page.getByRole('tablist', { name: 'Item settings' }).getByRole('tab', { selected: true })).toHaveText(
      name,
    );
  }
});

test('a new item that is saved over a slow line does not lead back who has gone on', async ({
  page,
  backend,
  signIn,
  shell,
  items,
}) => {
  await signIn({ at: ITEMS });
  await backend.hold({ path: 'Items', method: 'POST' });
  await items.addItem('Polo shirt');
  await shell.open('Reports');
  await expect(page).toHaveURL(/\/reports/);
  const reply = page.waitForResponse((response) => !!response.request().postData()?.includes('Polo shirt'));
  await backend.release();
  await reply;
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  await expect(page).toHaveURL(/\/reports/);
});

test('on a phone the list and the editor take turns', async ({ page, signIn, items }) => {
  await page.setViewportSize({ width: 375, height: 700 });
  await signIn({ at: ITEMS });
  await expect(page).toHaveURL(/item\/\d+$/);
  await items.open('Trousers');
  await expect(items.search).toBeHidden();
  await items.press('Back');
  await expect(items.search).toBeVisible();
  await items.press('Back');
  await expect(page).toHaveURL('/app/settings/menu');
});

test.describe('with 20,000 items', () => {
  test.use({ company: { extraItems: 20_000 } });

  test('the list draws one page, and a search from a later page finds its item', async ({ page, signIn, items }) => {
    test.slow();
    await signIn({ at: ITEMS });
    await expect(items.rows).toHaveCount(50, { timeout: 60_000 });
    await page.getByRole('button', { name: 'Next page' }).click();
    await expect(items.row('Shirt')).toBeHidden();
    await items.search.fill('art19999');
    await expect(items.rows).toHaveText([/Article 19999/]);
    await items.search.fill('BEADED');
    await expect(items.rows).toHaveText([/Dress/]);
  });
});

for (const { who, rethink, shown } of [
  { who: 'leaves', rethink: () => Promise.resolve(), shown: 'Reports' },
  { who: 'thinks better of leaving', rethink: (items: ItemSettings) => items.tab('Items').click(), shown: 'Shirt' },
]) {
  test(`who ${who} the items page while its items are on their way sees ${shown}`, async ({
    page,
    backend,
    signIn,
    shell,
    items,
  }) => {
    await backend.hold({ path: 'Items', method: 'GET' });
    await signIn({ at: ITEMS });
    const code = Promise.withResolvers<undefined>();
    await page.route('**/*.js', (route) => code.promise.then(() => route.continue()));
    await shell.open('Reports');
    await backend.release();
    await expect(items.row('Shirt')).toBeVisible();
    await rethink(items);
    code.resolve(undefined);
    await expect(page.locator('h1, item-details h2').filter({ hasText: shown })).toBeVisible();
  });
}
