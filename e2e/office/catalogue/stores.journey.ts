/*
 * Checks a company with two stores: what the stores share, and what one of them keeps to itself.
 * Sign-in takes a store id, and several tests sign in again with the second id to look at the same
 * data from the other side. Price, stock and taxes for a store are set in a dialog opened from the
 * item editor, and its result must also reach that editor and the saved item record.
 */
import { expect } from '../../fixtures';
import { ITEMS, test } from './item-settings-test';

test.use({ company: { stores: 2 } });

test('a copy goes to both stores with the chosen variants', async ({ backend, signIn, shell, items }) => {
  await signIn({ at: ITEMS });
  await items.row('Dress').getByRole('button', { name: 'Duplicate item' }).click();
  // Silk is already chosen, so this click takes it out: the copy keeps Cotton and Beaded.
  await items.dialog.getByRole('option', { name: 'Silk' }).click();
  await shell.answer('Done');
  await shell.answer('No');
  await items.tab('Variants').click();
  await expect(items.editor).toContainText('Dress copy variants');
  await expect(items.variants).toHaveText([/Cotton/, /Beaded/]);

  await signIn({ at: ITEMS, storeId: backend.storeIds[1] });
  await items.open('Dress copy');
  await items.tab('Variants').click();
  await expect(items.variants).toHaveText([/Cotton/, /Beaded/]);
});

test("a change made elsewhere reaches the till, but another store's price does not", async ({
  page,
  backend,
  signIn,
  till,
}) => {
  // Writes to the back-end without going through the page's own forms, as a change made elsewhere
  // would. The token decides the store, and the record is sent complete with the changes laid over
  // it. The address names item 1, so the helper works for Shirt alone.
  const changeShirt = async (StoreId: string, changes: object) => {
    const body = { ...(await backend.record('Items', 'Shirt', StoreId)), ...changes };
    const headers = { authorization: `Bearer ${await backend.token({ StoreId })}` };
    await page.request.post('/proxy/route', { headers, data: { url: '/Items/1', method: 'PUT', body } });
  };
  await signIn();
  await expect(till.grid.tile('Shirt')).toContainText('6.50');
  await changeShirt(backend.storeId, { RetailPrice: 7 });
  await expect(till.grid.tile('Shirt')).toContainText('7.00');
  await changeShirt(backend.storeIds[1], { Name: 'Chemise', RetailPrice: 99 });
  // The new name is shared between the stores, so its arrival proves that the change came through.
  // The 7.00 next to it then shows that the price of 99 was held back and is not just late.
  await expect(till.grid.tile('Chemise')).toContainText('7.00');
});

test('a price book for all stores is found in the other one, which cannot keep it for itself', async ({
  page,
  backend,
  signIn,
  items,
}) => {
  const { Id } = await backend.add<{ Id: number }>('PriceBooks', { Name: 'Winter', Items: '' });
  await signIn({ at: `settings/itemsettings/pricebook/${Id}` });
  await expect(page.getByLabel('Price book name')).toHaveValue('Winter');
  await page.getByLabel('Available on all stores').check();
  await items.save();
  await signIn({ at: 'settings/itemsettings/pricebooks', storeId: backend.storeIds[1] });
  await items.pressOnRow('Winter');
  await expect(page.getByLabel('Available on all stores, shared by Quay Street')).toBeDisabled();
});

test('each store sells at its own price and taxes', async ({ page, backend, signIn, shell, items, till }) => {
  await signIn({ at: ITEMS });
  await items.press('Item menu', 'Edit in all stores');
  const stores = page.locator('store-availability tbody tr');
  // The answer names the button that closes the form: Save while the second store has the item,
  // Add once it has been deleted there.
  const priceInSecondStore = async (price: string, answer = 'Save') => {
    await stores.nth(1).getByRole('button').click();
    await page.locator('newedit-store-item').getByLabel('Retail price', { exact: true }).fill(price);
    await shell.answer(answer);
  };

  await backend.fail({ path: 'StoreItems', status: 200, body: null, times: 1 });
  await priceInSecondStore('99');
  await expect(shell.toast('Error saving. Please try again later.')).toBeVisible();
  await expect(stores.nth(1)).toContainText('6.50');
  await priceInSecondStore('9');
  await expect(stores.nth(1)).toContainText(/9\.00.*Dry cleaning.*GST/);
  expect((await backend.calls('StoreItems')).at(-1)).toMatchObject({ method: 'PUT', path: 'StoreItems/1' });

  await stores.nth(1).getByRole('button').click();
  await shell.answer('Delete');
  await shell.answer('Yes, delete');
  await expect(stores.nth(1)).toContainText('Unavailable');
  await priceInSecondStore('8', 'Add');
  await expect(stores.nth(1)).toContainText(/8\.00.*Dry cleaning.*GST/);

  await stores.first().getByRole('button').click();
  await items.press('Remove GST');
  await shell.answer('Save');
  await expect(stores.first()).not.toContainText('GST');
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await shell.answer('Back');
  // The tax was removed in the dialog for the store that is signed in, so it must also be gone
  // from the editor behind it, without a reload.
  await expect(items.editor).toContainText('Item has no taxes');

  await shell.goTo('transact/cart');
  await till.grid.pick('Shirt');
  await expect(till.cart.total).toContainText('6.50');
  await signIn({ storeId: backend.storeIds[1] });
  await till.grid.pick('Shirt');
  await expect(till.cart.total).toContainText('8.00');
});

for (const leaves of [false, true]) {
  const when = leaves ? 'while the page is left and opened again' : 'over a slow line';
  test(`the stock set for this store outlives the item's next save, also ${when}`, async ({
    page,
    backend,
    signIn,
    shell,
    items,
  }) => {
    await signIn({ at: ITEMS });
    await items.open('Lint roller');
    // Without leaving, the SKU is typed before the stock is set and stays unsaved meanwhile. When
    // the page is left, it is typed after the return instead, so there is something to save in
    // both cases.
    if (!leaves) await items.editor.getByLabel('SKU').fill('LR-1');
    await items.press('Item menu', 'Edit in all stores');
    await page.locator('store-availability tbody tr').first().getByRole('button').click();
    await page.locator('newedit-store-item').getByLabel('Current stock').fill('12');
    // The reply is held back so that the dialogs close, and in one case the page is left, before
    // the new stock is confirmed.
    await backend.hold({ path: 'StoreItems' });
    await shell.answer('Save');
    await expect(page.getByRole('dialog')).toHaveCount(1);
    await shell.answer('Back');
    await expect(page.getByRole('dialog')).toBeHidden();
    if (leaves) {
      await shell.open('Reports');
      await expect(items.editor).toBeHidden();
      await page.goBack();
      await items.editor.getByLabel('SKU').fill('LR-1');
    }
    await backend.release();
    await expect(page.getByRole('progressbar', { name: 'Working' })).toBeHidden();
    await expect(items.editor.getByLabel('Current stock')).toHaveValue('12');
    // This save sends the item from the editor. If the editor still had the old stock, it would
    // overwrite the 12 that was set through the dialog.
    await items.save();
    expect(await backend.record('Items', 'Lint roller')).toMatchObject({ Stock: 12, SKU: 'LR-1' });
  });
}

test('a price that was typed into the item is saved with the stock set for this store', async ({
  page,
  backend,
  signIn,
  shell,
  items,
}) => {
  await signIn({ at: ITEMS });
  await items.open('Lint roller');
  await items.editor.getByLabel('Retail price', { exact: true }).fill('7.50');
  await items.press('Item menu', 'Edit in all stores');
  const here = page.locator('store-availability tbody tr').first();
  await here.getByRole('button').click();
  await page.locator('newedit-store-item').getByLabel('Current stock').fill('12');
  await shell.answer('Save');
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await shell.answer('Done');
  await expect(page.getByRole('dialog')).toBeHidden();
  // There is no call to items.save() here, so the typed 7.50 has to reach the record by way of the
  // dialogs, together with the stock.
  expect(await backend.record('Items', 'Lint roller')).toMatchObject({ Stock: 12, RetailPrice: 7.5 });
});
