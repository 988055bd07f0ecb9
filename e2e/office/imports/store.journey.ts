/*
 * Copies a whole catalogue into a store, either from a demo business or from a sister store, and
 * checks the result at the till or in the backend. Both tests pick a source card and walk through
 * the steps with tick(), which leaves them at the final Import button. The first puts failures and
 * a held request in the way of an empty store's import; the second begins with a store whose items
 * must be deleted before anything can be copied.
 */
import type { Page } from '@playwright/test';
import { expect } from '../../fixtures';
import { expectPresentable } from '../../screen-checks';
import { buttonIn, choose, nextStep, test } from './fixtures';

const PAGE = 'settings/imports/store';
const CATALOGUE = 'Items, attributes, categories and layouts';

const card = (page: Page, name: string) => page.getByRole('group', { name });

/** From the first step to the last. */
async function tick(page: Page, options: string[]): Promise<void> {
  await nextStep(page);
  await expect(page.getByRole('listbox', { name: 'What gets imported' })).toBeVisible();
  // A click toggles an option, so the names passed in must be ones that are not selected yet.
  for (const name of options) await page.getByRole('option', { name }).click();
  // The reply address is filled in only when email templates are among the options.
  if (options.includes('Email templates'))
    await page.getByLabel('Email address for customer replies').fill('me@shop.example');
  await nextStep(page);
  // Checks the default, a new register, without choosing it.
  await expect(page.getByRole('radio', { name: /into a new register/ })).toBeChecked();
  await nextStep(page);
  await expect(page.getByText('Click import to finalize.')).toBeVisible();
}

test.describe('into an empty store', () => {
  test.use({ company: { emptyStore: true } });

  test('a business is previewed and copied, and its tiles sell with the new tax', async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    test.slow();
    // The list of businesses fails once, so "Try again" is needed before the cards appear.
    await backend.fail({ path: 'ResellerDemoBusinesses', status: 200, body: { Error: 'No' }, times: 1 });
    await signIn({ at: 'settings/imports/fromstore' });
    // The address used at sign-in is an older or alternative route that must lead to the store
    // import page.
    await expect(page).toHaveURL(`/app/${PAGE}`);
    await buttonIn(page, 'Try again').click();
    await buttonIn(card(page, 'Tailor'), 'Preview').click();
    await expect(page.getByRole('dialog', { name: 'Tailor' }).locator('img')).toBeVisible();
    await page.keyboard.press('Escape');
    await buttonIn(card(page, 'Tailor'), 'Import').click();

    // One failure for two attempts: the tax "Lost" is refused and "VAT" is created, so a single
    // chip, VAT at 20%, may remain.
    await backend.fail({ path: 'Taxes', status: 200, body: { Error: 'Not now' }, times: 1 });
    for (const name of ['Lost', 'VAT']) {
      await buttonIn(page, 'click here.').click();
      await page.getByRole('menuitem', { name: 'Create a new tax' }).click();
      await page.getByLabel('Tax name').fill(name);
      await page.getByLabel('Tax rate').fill('20');
      await shell.answer('Done');
      await expect(page.getByRole('dialog')).toHaveCount(0);
    }
    await expect(page.locator('mat-chip')).toHaveText([/VAT - 20%/]);
    await expectPresentable(page, 'the store import');
    await tick(page, [
      CATALOGUE,
      'Predefined notes',
      ...['Print', 'Page', 'Text message', 'Email'].map((kind) => `${kind} templates`),
    ]);

    // The first import breaks off without a clear outcome, and the message has to say that it may
    // have run.
    await backend.cut({ path: 'StoreImport', times: 1 });
    await buttonIn(page, 'Import').click();
    await expect(shell.toast('the import may have run')).toBeVisible();
    // The next import is held on the backend. Going back and walking through the steps again must
    // not allow a second one, so the button stays disabled until the release.
    await backend.hold({ path: 'StoreImport', times: 1 });
    await buttonIn(page, 'Import').click();
    await buttonIn(page, 'Back').click();
    await buttonIn(card(page, 'Tailor'), 'Import').click();
    await tick(page, []);
    await expect(buttonIn(page, 'Import')).toBeDisabled();
    await backend.release();
    await expect(shell.toast('Data imported successfully')).toBeVisible();
    await expect(page).toHaveURL('/app/transact/cart');
    await expect(till.grid.tile('Hem trousers').locator('img')).toBeVisible();
    await till.grid.pick('Hem trousers');
    await expect(till.cart.total).toContainText('26.40');
    await expect(shell.menuEntry('Setup Wizard')).toHaveCount(0);
  });
});

test.describe('into a store that has items', () => {
  // The 251 extra items bring the store to 301, which makes reading and deleting them a test of
  // long lists.
  test.use({ company: { stores: 2, extraItems: 251 } });

  test("the question comes first, and a sister store's items are shared", async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    const idsIn = async (storeId: string) => (await backend.records('Items', storeId)).map(({ ItemId }) => ItemId);
    const [own, sister] = backend.storeIds;
    expect(await idsIn(own)).toHaveLength(301);
    await signIn();
    // Waits for the till to show its items before leaving it, so the import page opens in a store
    // that has loaded.
    await till.grid.tile('Shirt').waitFor();
    await shell.goTo(PAGE);
    await choose(page, 'Select store', 'Northside');
    await buttonIn(card(page, 'Import from your other stores'), 'Import').click();
    await expect(page.getByRole('heading', { name: 'Importing Northside' })).toBeVisible();
    // Walks to the end with nothing chosen, to see the import refused there.
    await tick(page, []);
    await buttonIn(page, 'Import').click();
    await expect(shell.toast('Choose what gets imported in step 2 first.')).toBeVisible();
    // tick() has to start from the first step, so that step is opened again before the second
    // walk.
    await page.getByText('Step 1: Choose tax').click();
    await tick(page, [CATALOGUE]);

    await buttonIn(page, 'Import').click();
    await expect(page.getByRole('dialog', { name: 'Cannot import items' })).toBeVisible();
    await shell.answer('Yes, delete all items');
    await expect(shell.toast('All items deleted successfully.')).toBeVisible();
    // Deleting does not start the import by itself: the items are gone and no StoreImport call has
    // been made until Import is pressed again.
    expect([await idsIn(own), await backend.calls('StoreImport')]).toEqual([[], []]);

    await buttonIn(page, 'Import').click();
    await expect(page).toHaveURL('/app/transact/cart');
    // Equal ids in equal order mean that the items are shared with the sister store, not copied
    // under new ids.
    expect(await idsIn(own)).toEqual(await idsIn(sister));
  });
});
