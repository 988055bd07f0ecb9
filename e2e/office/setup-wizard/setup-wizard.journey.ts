/*
 * Takes a company with an empty store through the setup wizard, by hand, or by a later import, and
 * checks that the outcome can sell. The tests fill in the steps, finalize, and go on to the cart,
 * where a missing register, layout or payment method would stop them. Replies of the StoreImport
 * call are dropped or refused to see that the setup is neither doubled nor left stuck. The helpers
 * for choosing a business and finalizing are shared by the tests that use the wizard.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { ItemSettings } from '../../pages/item-settings';
import { LayoutEditor } from '../../pages/layout-editor';
import { SettingsList } from '../../pages/settings-list';
import { expectPresentable } from '../../screen-checks';
import { buttonIn, nextStep } from '../imports/fixtures';

test.use({ company: { emptyStore: true } });

/**
 * Businesses have identical Select buttons, so the button is sought within the group that carries
 * the name.
 */
const select = (page: Page, business: string) =>
  buttonIn(page.getByRole('group', { name: business }), 'Select').click();
const finalize = (page: Page) => buttonIn(page, 'Finalize Store Setup').click();

test('a new store is set up from a business, and its first receipt has its name and tax @main', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  test.slow();
  // The customer must have an address before the sale, since the receipt is mailed to it at the
  // end.
  await backend.add('Contacts', { DisplayName: 'Ann Lee', FirstName: 'Ann', Email: 'ann@mail.example' });
  await signIn({ at: 'pin' });
  await pinPad.enter(backend.users.owner.pin);
  await expect(page).toHaveURL('/app/wizard');
  await expect(shell.menuEntry('Setup Wizard')).toBeVisible();
  await expect(page.getByLabel('Address line 1')).toHaveValue('18 Quay Street, Sydney');

  await page.getByLabel('Store name').fill('');
  await nextStep(page);
  await expect(page.getByText('Store name is required')).toBeVisible();
  await page.getByLabel('Store name').fill('Pins');
  const picker = page.locator('store-details-step input[type=file]');
  // A text file is turned down with a message; the picture that follows shows that the same picker
  // still works after that.
  await picker.setInputFiles({ name: 'logo.txt', mimeType: 'text/plain', buffer: Buffer.from('no picture') });
  await expect(shell.toast('The logo could not be uploaded.')).toBeVisible();
  await picker.setInputFiles('backend/demo/pictures/tie.png');
  await expect(page.getByLabel('Logo url')).toHaveValue(/api\/images\//);
  await nextStep(page);
  await select(page, 'Tailor');
  await buttonIn(page, 'Tax added to my prices').click();
  // A negative rate counts as not given and keeps the wizard on this step. The three decimals of
  // 9.975 are accepted.
  await page.getByLabel('Tax rate (%)').fill('-7.5');
  await nextStep(page);
  await expect(page.getByText('Tax rate is required')).toBeVisible();
  await page.getByLabel('Tax rate (%)').fill('9.975');
  await nextStep(page);
  await expect(page.getByText('• TAX 9.975% Added to the prices')).toBeVisible();
  await expectPresentable(page, 'the review');

  await buttonIn(page.getByRole('region', { name: 'Store details', exact: true }), 'edit').click();
  await page.getByLabel('Store name').fill('Pins & Needles');
  // The step header jumps straight to the review, so the steps in between need not be walked again
  // after the edit.
  await page.locator('mat-step-header').filter({ hasText: 'Review and finalize' }).click();
  // The reply to the import is lost once. Finalizing must still reach the cart, and the single
  // register counted below shows that nothing was imported twice.
  await backend.dropReply({ path: 'StoreImport', times: 1 });
  await finalize(page);
  await expect(page).toHaveURL('/app/transact/cart');
  await till.cart.chooseCustomer('Ann Lee');
  await till.grid.pick('Hem trousers');
  await expect(shell.menuEntry('Setup Wizard')).toHaveCount(0);
  expect(await backend.records('Registers')).toHaveLength(1);

  await till.cart.pay();
  await till.pay.cash();
  await till.summary.action('Email receipt').check();
  await till.summary.finish();
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
  const [{ Copy }] = (await backend.outbox()).emails;
  // The tax is added to a price of 22.00: 9.975% of it is 2.1945, rounded to 2.19, which makes
  // 24.19. The name appears with &amp; because the mail is HTML, and the s flag lets the pattern
  // run across lines.
  expect(Copy).toMatch(/<img src="[^"]+api\/images\/.*Pins &amp; Needles.*Total \$24.19.*Includes tax \$2.19/s);
});

test('the cart leads to the wizard; a refusal shows the error card, and an empty store works', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await signIn();
  // Starts from the cart's own button, so it can be run a second time once the user is back at the
  // cart.
  const setUpEmptyStore = async () => {
    await buttonIn(page, 'Setup wizard').click();
    await nextStep(page);
    await select(page, 'Create an empty store');
    await expect(page.getByText('No sample products/services will be added.')).toBeVisible();
    await finalize(page);
  };
  // The refusal has status 200 and an Error in its body, and applies once; the second run
  // succeeds.
  await backend.fail({ path: 'StoreImport', status: 200, body: { Error: 'No' }, times: 1 });
  await setUpEmptyStore();
  await expect(page.getByRole('heading', { name: 'Error setting up your store' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'create a support ticket here.' })).toBeVisible();

  await shell.goTo('transact/cart');
  await setUpEmptyStore();
  await expect(page).toHaveURL('/app/transact/cart');
  // Going back in the history must not reopen the wizard for a store that is already set up.
  await page.goBack();
  await expect(page).toHaveURL('/app/transact/cart');
  await expect(buttonIn(page, 'Setup wizard')).toHaveCount(0);
  await expect(shell.menuEntry('Setup Wizard')).toHaveCount(0);
  // An empty store still gets Cash, and no other payment method.
  expect(await backend.records('PaymentMethods')).toMatchObject([{ Name: 'Cash' }]);

  // The owner still counts as one of the reloaded store's staff.
  await shell.visit('account/roles');
  await new SettingsList(page).addNamed('Presser');
  await expect(page).toHaveURL('/app/account/roles');
});

// Makes one test for each width; the width in the title keeps the two titles distinct.
for (const viewport of [
  { width: 375, height: 740 },
  { width: 1280, height: 800 },
])
  test(`a shop that is set up by hand sells at ${viewport.width} px, all that is added being offered to its register`, async ({
    page,
    signIn,
    shell,
    till,
  }) => {
    test.slow();
    const [settings, items, layout] = [new SettingsList(page), new ItemSettings(page), new LayoutEditor(page)];
    const isPhone = viewport.width < 600;
    // The cart links to the next thing that is lacking, so finding the link also proves that the
    // previous step was recognised.
    const follow = async (name: string) => {
      await shell.visit('transact/cart');
      await page.getByRole('link', { name }).click();
    };
    await page.setViewportSize(viewport);
    await signIn({ at: 'settings/registers' });
    await settings.addNew();
    await settings.dialog.getByRole('textbox').fill('Front');
    await shell.answer('Add');
    await expect(shell.toast('Register "Front" has been activated')).toBeVisible();

    await follow('Create your products and services');
    await items.addItem('Hem');
    await expect(items.editor.getByLabel('Retail price', { exact: true })).toBeVisible();
    await items.editor.getByLabel('Retail price', { exact: true }).fill('20');
    await items.save();
    await follow('Navigate to "Settings -> Items -> Layouts"');
    await items.press('Add new layout');
    await items.enter('Layout name', 'Alterations', 'Add');
    // The layout has to be added to the register, as must the payment method further on, before
    // the register offers it in the sale.
    await settings.addToRegister();
    await follow('Add items to the layout');
    // On a phone the new layout must be opened from its row before items can be added to it.
    if (isPhone) await items.pressOnRow('Alterations');
    await layout.addItems('Hem');
    await shell.visit('settings/paymentmethods');
    await settings.addNew();
    await settings.dialog.getByRole('textbox').fill('Cash');
    await shell.answer('Add');
    await settings.addToRegister();

    await shell.visit('transact/cart');
    await till.grid.pick('Hem');
    // At 375 px the cart is behind a button, whereas the wide window shows it next to the grid.
    if (isPhone) await page.getByRole('button', { name: 'View cart' }).click();
    await till.cart.pay();
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible();
  });

test('an empty store that imports a business later sells with the register that came with it', async ({
  page,
  signIn,
  shell,
  till,
}) => {
  await signIn({ at: 'wizard' });
  await nextStep(page);
  await select(page, 'Create an empty store');
  await finalize(page);
  // Waits for the cart's notice, which shows that the empty store is stored and still lacks things
  // to sell.
  await expect(page.getByText('Your store is not fully setup')).toBeVisible();

  await shell.visit('settings/imports/store');
  await buttonIn(page.getByRole('group', { name: 'Tailor' }), 'Import').click();
  await nextStep(page);
  await page.getByRole('option', { name: 'Items, attributes, categories and layouts' }).click();
  await nextStep(page);
  // This step is passed as it stands; the import itself starts with the button after it.
  await nextStep(page);
  await buttonIn(page, 'Import').click();
  // No register or layout was set up by hand in between, so finding the item shows that the import
  // reached the existing register.
  await till.grid.pick('Hem trousers');
});
