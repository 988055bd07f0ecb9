/*
 * Rings up items from the grid and edits their lines, comparing the cart's texts and totals with
 * prices worked out by hand. Catalogue, price book, label and permission changes are made in the
 * backend before signing in. Some tests also read the device's own rows, polling them because a
 * change on screen may be stored a little later. Two small helpers find buttons by name and fields
 * inside the open dialog.
 */
import { SyncStatus } from '@core/storage/sync-status';
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { localRows } from '../../local-rows';

/**
 * Exact matching keeps a short name such as Set from matching longer ones. It has no effect on a
 * regular expression, which is why those are anchored with ^ where needed.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Looks inside dialogs alone, so a label of the same text elsewhere on the page does not count.
 * With two dialogs open that both have the label, it would match twice and fail.
 */
const field = (page: Page, label: string) => page.getByRole('dialog').getByLabel(label, { exact: true });

test('rings up plain, grouped and weighed items, keeps the sale on the device and cancels it @main', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  const { cart, grid } = till;
  // Without the popup the pick goes straight into the cart, and the weight is entered from the
  // line instead.
  await backend.patch('Items', 'Wash and fold', { AutoEditPopup: false });
  await signIn();
  await grid.showLayout('Laundry');
  await grid.pick('Ironing');
  await grid.pick('Bedding', 'Pillow');
  await grid.pick('Wash and fold');
  await button(page, /^Quantity of Wash and fold/).click();
  await field(page, 'Weight').fill('1.25');
  await button(page, 'Set').click();

  // 1.25 kg for $6.00 means $4.80 a kilo.
  await expect(cart.lines).toHaveText([/Ironing.*3\.50/, /Pillow.*15\.00/, /1\.25kg.*Wash and fold.*6\.00/]);
  await button(page, 'Total').click();
  // The lines add up to 3.50 + 15.00 + 6.00 = 24.50 with tax included. An eleventh of that, 2.23,
  // is tax and 22.27 is left.
  await expect(cart.pane.getByRole('definition')).toHaveText(['$22.27', '$2.23', '$2.23']);
  await expect(cart.total).toHaveText('$24.50');
  // A function, so that each poll reads the rows again.
  const kept = () => localRows(page, backend.storeId, 'Transactions');
  await expect
    .poll(kept)
    .toMatchObject([
      { SyncStatus: SyncStatus.Modified, TransactionDetails: [{ Price: 3.5 }, { Price: 15 }, { Amount: 1.25 }] },
    ]);

  await cart.saleMenu('Cancel');
  await expect(cart.lines).toHaveCount(0);
  // Cancelling empties the row and keeps it: one sale without details remains.
  await expect.poll(kept).toMatchObject([{ TransactionDetails: [] }]);
});

test('keeps variants, add-ons and bundles in their own groups @main', async ({ page, backend, signIn, till }) => {
  const { cart, grid } = till;
  // Builds one line of a bundle from the catalogue's own id and price. Lines with the same GroupId
  // belong together, and IsGrouped marks the add-on within the group.
  const line = async (name: string, GroupId: number, IsGrouped = false) => {
    const { ItemId, RetailPrice: Price } = await backend.record('Items', name);
    return { ItemId, Price, OriginalPrice: Price, Quantity: 1, GroupId, IsGrouped };
  };
  const TransactionDetails = [
    await line('Jacket', 1),
    await line('Hand finish', 1, true),
    await line('Coat', 2),
    await line('Same day', 2, true),
  ];
  // The bundle is stored as a JSON string on the item, with the add-ons directly after the
  // garments they belong to.
  await backend.patch('Items', 'Business week', { Bundle: JSON.stringify({ TransactionDetails }) });
  await signIn();

  await grid.pick('Dress', 'Silk');
  // The suit has two levels of variants, and both names end up on its line.
  await grid.pick('Suit', '3 piece', 'Press only');
  await expect(cart.line('Suit')).toContainText(/3 piece \/ Press only.*21\.00/);

  await button(page, 'add to Dress').click();
  const more = page.getByRole('group', { name: 'Stain removal' }).getByRole('button', { name: 'One more' });
  await more.click();
  await more.click();
  await button(page, 'Confirm add-ons').click();
  // The add-ons are shown inside the line of the dress and counted in its price.
  await expect(cart.lines).toHaveText([/Dress.*37\.00.*Silk.*2 x Stain removal/, /Suit/]);

  await button(page, /^Quantity of Dress/).click();
  await field(page, 'Quantity').fill('2.5');
  await expect(page.getByText('"Quantity" must be a whole number.')).toBeVisible();
  // A fraction is refused before it can reach the cart.
  await expect(button(page, 'Set')).toBeDisabled();
  await button(page, '+1').click();
  await button(page, 'Set').click();
  // The amounts fit a dress at $27.00 and a stain removal at $5.00: 27 + 2 x 5 = 37 before, 3 x 27
  // + 3 x 5 = 96 now.
  await expect(cart.line('Dress')).toContainText(/96\.00.*3 x Stain removal/);
  await button(page, 'Delete Dress').click();
  // Deleting the dress takes its add-ons along, as no line of their own is left behind.
  await expect(cart.lines).toHaveText([/Suit/]);

  await grid.pick('Business week');
  // Both copies bring the group numbers 1 and 2, so this would show if lines of different copies
  // were mixed up.
  await grid.pick('Business week');
  await grid.pick('Dress', 'Cotton');
  await button(page, 'add to Dress').click();
  await grid.choice('Waterproofing').click();
  const bundle = [/Jacket\s*\$20\.00.*Hand finish/, /Coat\s*\$36\.00.*Same day/];
  // The bundle is expected twice, in order and unmerged, and the waterproofing must land on the
  // dress, not on a garment from the bundles.
  await expect(cart.lines).toHaveText([/Suit/, ...bundle, ...bundle, /Dress\s*\$31\.00.*Waterproofing/]);
});

test('a bundle rings up what its tile shows, also when it is found by name', async ({ page, signIn, till }) => {
  await signIn();
  await expect(till.grid.tile('Business week')).toContainText('$45.00');
  // The second round adds the bundle again, so the total doubles.
  for (const total of ['$45.00', '$90.00']) {
    await till.cart.search('Business');
    await page.getByRole('option', { name: 'Business week' }).click();
    await expect(till.cart.total).toHaveText(total);
  }
});

test('a price book hides what it does not price, and prices confirmed add-ons', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  const { cart, grid } = till;
  const book = await backend.record<{ Items: string }>('PriceBooks', 'Corporate');
  const { ItemId } = await backend.record('Items', 'Same day');
  // The book's items are a JSON string too. The new price is appended to the existing ones, since
  // the patch replaces the whole list.
  const Items = JSON.stringify([...(JSON.parse(book.Items) as object[]), { ItemId, Price: 3 }]);
  await backend.patch('PriceBooks', 'Corporate', { Items });
  // It has no variants, so there is nothing to add but add-ons.
  await backend.patch('Items', 'Jacket', { AllowAddSubitems: true });
  await signIn();
  await cart.chooseCustomer('Priya Patel');
  // Coat has no price in the book that comes with this customer, so it cannot be picked.
  await expect(grid.tile('Coat')).toBeHidden();

  // One variant is priced, so both levels pass by themselves.
  await grid.tile('Suit').click();
  await expect(cart.line('Suit')).toContainText(/2 piece \/ Dry clean.*22\.00/);
  await grid.pick('Jacket');
  await button(page, 'add to Jacket').click();
  await page.getByRole('group', { name: 'Same day' }).getByRole('button', { name: 'One more' }).click();
  await button(page, 'Confirm add-ons').click();
  // 22 for the suit, 14 for the jacket and 3 for the add-on make 39.
  await expect(cart.total).toHaveText('$39.00');
  // On the device the add-on is a detail of its own, right after the jacket, though the cart shows
  // it within the jacket's line.
  await expect
    .poll(() => localRows(page, backend.storeId, 'Transactions'))
    .toMatchObject([{ TransactionDetails: [{ Price: 22 }, { Price: 14 }, { Price: 3 }] }]);
});

test.describe('the line editor', () => {
  test('discounts, annotates and untaxes a copy of the line @main', async ({ page, backend, signIn, till }) => {
    const { cart, grid } = till;
    // An expiry date in the past makes the label unusable, with the reason given in its
    // description.
    const Rules = JSON.stringify({ Enabled: true, ExpiryDate: '2020-01-31' });
    await backend.patch('SurchargeDiscountLabels', 'Staff 25%', { Rules });
    await signIn();
    await grid.pick('Trousers');

    await button(page, 'Edit Trousers').click();
    await field(page, 'Price').fill('');
    // Typed key by key, so the field goes through 0 and 0. on the way to 0.6, and must not be
    // rewritten meanwhile.
    await field(page, 'Price').pressSequentially('0.6');
    // 0.60 is 5% of 12.00, hence 95% off.
    await expect(field(page, 'Surcharge / Discount(%)')).toHaveValue('-95');
    await button(page, 'Close').click();
    // Closing the editor without Apply drops the change, which shows that it works on a copy.
    await expect(cart.total).toHaveText('$12.00');

    await button(page, 'Edit Trousers').click();
    await expect(button(page, /^Staff 25%/)).toBeDisabled();
    await expect(button(page, /^Staff 25%/)).toHaveAccessibleDescription('Expired on 31/01/2020.');
    await field(page, 'Surcharge / Discount(%)').fill('-10');
    // The two fields follow each other in both directions: 10% off 12.00 is 10.80.
    await expect(field(page, 'Price')).toHaveValue('10.80');
    await button(page, 'Add note').click();
    await page.getByRole('checkbox', { name: 'Light starch' }).check();
    await button(page, 'Done').click();
    await button(page, 'Remove').click();
    await button(page, 'Yes').click();
    // With its tax removed, the line has no taxes left to list.
    await expect(page.getByRole('heading', { name: 'Taxes' })).toBeHidden();
    await button(page, 'Apply').click();

    await expect(cart.line('Trousers')).toContainText('Light starch');
    // The price before the discount stays on the line, struck through.
    await expect(cart.line('Trousers').locator('s')).toHaveText('$12.00');
    await button(page, 'Total').click();
    // Two figures remain where a taxed sale shows three, because there is no tax to name.
    await expect(cart.pane.getByRole('definition')).toHaveText(['$10.80', '$0.00']);
  });

  test('gives a free line a base price, and leaves the catalogue alone', async ({ page, backend, signIn, till }) => {
    await backend.patch('Items', 'Skirt', { RetailPrice: 0 });
    await signIn();
    await till.grid.pick('Skirt');
    await button(page, 'Edit Skirt').click();
    // With a base price of zero the price field is locked until a base price has been entered.
    await expect(field(page, 'Price')).toBeDisabled();
    await button(page, 'Update price').click();
    // The editor is still open below and has a Price field as well, so the dialog must be named
    // here.
    await page.getByRole('dialog', { name: 'Enter new price' }).getByLabel('Price').fill('7.25');
    await button(page, 'OK').click();
    await expect(page.getByRole('dialog', { name: /^Edit/ }).getByLabel('Price', { exact: true })).toBeEnabled();
    await button(page, 'Apply').click();

    await expect(till.cart.lines).toHaveText([/Skirt\s*\$7\.25/]);
    // The new price belongs to the line alone; the tile still shows what the catalogue says.
    await expect(till.grid.tile('Skirt')).toContainText('$0.00');
  });

  test('copies a label only to the lines that its rules allow', async ({ page, backend, signIn, till }) => {
    const { CategoryId } = await backend.record('Categories', 'Dry cleaning');
    // Limits the label to dry cleaning. The garment bag is picked as the item it must pass over.
    const Rules = JSON.stringify({ Enabled: true, CategoryIds: [CategoryId] });
    await backend.patch('SurchargeDiscountLabels', 'Seniors 10%', { Rules });
    // A tenth less is $0.50 in cents, which by itself looks like 9.09% off.
    await backend.patch('Items', 'Trousers', { RetailPrice: 0.55 });
    await signIn();
    await till.grid.pick('Trousers');
    await till.grid.pick('Jumper');
    await till.grid.showLayout('Shop');
    await till.grid.pick('Garment bag');

    await button(page, 'Edit Trousers').click();
    await button(page, /^Seniors 10%/).click();
    await button(page, 'Apply / Remove').click();
    await page.getByRole('menuitem', { name: 'Apply to all items & sub-items' }).click();
    await button(page, 'Close').click();
    // The jumper goes from 13.00 to 11.70, the bag stays at 9.00, and the trousers round to 0.50.
    await expect(till.cart.lines).toHaveText([/0\.50/, /11\.70/, /Garment bag\s*\$9\.00/]);
  });

  test('locks the price and the discount for a role without those rights', async ({ page, backend, signIn, till }) => {
    await backend.setPermissions('Cashier', { 303: false, 304: false });
    await signIn({ as: 'cashier' });
    await till.grid.pick('Shirt');
    await button(page, 'Edit Shirt').click();
    // An enabled quantity shows that the editor is ready and that the locks below are not just a
    // form still loading.
    await expect(field(page, 'Quantity')).toBeEnabled();
    await expect(field(page, 'Price')).toBeDisabled();
    await expect(button(page, 'Update price')).toBeDisabled();
    await expect(field(page, 'Surcharge / Discount(%)')).toBeDisabled();
  });
});

test.describe('with a large catalogue', () => {
  test.use({ company: { extraItems: 20_000 } });

  test('draws only the tiles in view', async ({ signIn, till }) => {
    const { grid } = till;
    await signIn();
    await grid.showLayout('Warehouse');
    // Counting does not wait, so the first tile has to be there before the tiles are counted.
    await expect(grid.tile('Range 1')).toBeVisible();
    expect(await grid.tiles.count()).toBeLessThan(100);

    // The wheel acts on whatever is under the mouse, which must therefore be over the grid.
    await grid.tile('Range 1').hover();
    await grid.pane.page().mouse.wheel(0, 10_000);
    // Tiles far down must be drawn after scrolling and still be usable.
    await grid.pick('Range 200', 'Article 20000');
    await expect(till.cart.lines).toHaveText([/Article 20000/]);
  });
});
