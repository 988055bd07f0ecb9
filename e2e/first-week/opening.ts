/*
 * Drives the owner's side of the journey through the interface: signing up, setting up the store,
 * importing, adding staff and a second store, and opening online payments, kiosk and bookings. The
 * functions share no variables, only the page and what the shop has stored, so later ones lean on
 * earlier ones: the roster and the booking staff need the cashier to exist. Most settings are
 * reached through openSetting, which starts from the shell's menu and so does not depend on where
 * the last step ended.
 */
import { expect, type Page } from '@playwright/test';
import { buttonIn, nextStep } from '../office/imports/fixtures';
import { AccountPages } from '../pages/account';
import { ImportWizard } from '../pages/import-wizard';
import { SettingsList } from '../pages/settings-list';
import { Shell } from '../pages/shell';
import { SignUpPages } from '../pages/sign-up';
import { Roster } from '../pages/staff';
import { CUSTOMERS_FILE, ITEMS_FILE, KIOSK_PIN, OWNER, SAM, SECOND_STORE } from './facts';

/** What the owner does before the doors open. */

export async function signUp(page: Page, activationCode: () => Promise<string>): Promise<void> {
  const pages = new SignUpPages(page);
  await page.goto('/signup');
  await pages.register(OWNER.email);
  // The callback runs only now, after registering, and waits until a mail with the code has been
  // printed.
  await pages.activate(await activationCode());
  await pages.fillInCompany();
  await page.getByRole('checkbox').check();
  await pages.button('Get Started!').click();
  await new Shell(page).answer('Yes');
  await new Shell(page).answer('OK');
  // Until it is gone it lies over the wizard's fields.
  await expect(page.getByRole('dialog')).toHaveCount(0);
}

export async function setUpStore(page: Page): Promise<void> {
  await page.getByLabel('Address line 1').fill('1 High Street');
  await nextStep(page);
  // The journey later sells items such as Hem dress that are in neither import file and that no
  // later step creates, so the shop must have them from its setup.
  await buttonIn(page.getByRole('group', { name: 'Tailor' }), 'Select').click();
  // The expected figures are plain sums of prices. With the 10% added on top, a hem of $22 would
  // come to $24.20 and no total would agree.
  await buttonIn(page, 'Tax included in my prices').click();
  await page.getByLabel('Tax rate (%)').fill('10');
  await nextStep(page);
  await buttonIn(page, 'Finalize Store Setup').click();
  await expect(page).toHaveURL('/app/transact/cart');
}

async function openSetting(page: Page, name: string): Promise<void> {
  await new Shell(page).open('Settings');
  // Only the start of the link's name is matched, so more text may follow it. The name goes into
  // the expression unescaped and must be free of special characters.
  await page.getByRole('link', { name: new RegExp(`^${name}`) }).click();
}

export async function importFiles(page: Page): Promise<void> {
  const wizard = new ImportWizard(page);
  // Both files hold two records below their heading line, hence the 2 in the button and in the
  // message. The kind serves as file name and as the word in the message, so it has to stay in the
  // plural.
  for (const [kind, entry, file] of [
    ['items', 'Import products and services', ITEMS_FILE],
    ['customers', 'Import customers', CUSTOMERS_FILE],
  ]) {
    await openSetting(page, entry);
    await wizard.upload(`${kind}.csv`, file);
    await wizard.button('Continue').click();
    await wizard.button('Import 2').click();
    await expect(new Shell(page).toast(`2 ${kind} imported`)).toBeVisible();
  }
}

export async function addCashier(page: Page): Promise<void> {
  const [account, shell] = [new AccountPages(page), new Shell(page)];
  await openSetting(page, 'Users');
  await account.addNew();
  await account.fill({ 'User name': SAM.email, Password: 'needle-and-42' }, account.dialog);
  await shell.answer('Done');
  // The user is made in one dialog and described in another, so the fields are looked up inside
  // the second one by its name. Spreading SAM.pay fills the three rates by their labels.
  const details = page.getByRole('dialog', { name: 'New user details' });
  await account.fill({ 'Display name': SAM.name, Email: SAM.email, ...SAM.pay }, details);
  await account.button('Save', details).click();
  await account.choose('Role', 'Cashier');
  await account.button('Create PIN').click();
  await account.enterTwice('PIN', SAM.pin);
  // The counter stands idle while customers act in other browsers, and a time-out could lock it in
  // the middle of the journey.
  await page.getByRole('checkbox', { name: /^Time out/ }).uncheck();
  await account.confirmStoreUser('Add user');

  // With somebody else at the counter, the owner needs a PIN too.
  await expect(page.getByRole('dialog', { name: `Edit ${OWNER.name}` })).toBeVisible();
  // This PIN is what switchTo and standKiosk enter later to act as the owner.
  await account.button('Create PIN').click();
  await account.enterTwice('PIN', OWNER.pin);
  await account.confirmStoreUser('Save');
}

/** With a second store there is something to compare. */
export async function addStore(page: Page): Promise<void> {
  const [account, shell] = [new AccountPages(page), new Shell(page)];
  await openSetting(page, 'Stores');
  await account.addNew();
  await account.dialog.getByRole('textbox').fill(SECOND_STORE);
  await shell.answer('Create store');
  await account.showTab('Store users / Employees');
  // The owner is added to the new store as a user of its own, with a PIN set there again. The same
  // PIN is used, so one value serves in both stores.
  await account.pick('Add user to store', OWNER.name);
  await shell.answer('Create PIN');
  await account.enterTwice('PIN', OWNER.pin);
  await account.confirmStoreUser('Add user');
  await expect(account.card(OWNER.name)).toContainText(`${OWNER.name} | Owner`);
}

export async function planRoster(page: Page): Promise<void> {
  const roster = new Roster(page);
  await new Shell(page).open('Tools');
  await page.getByRole('link', { name: 'Weekly roster' }).click();
  // The shift is planned for next week, the week in which doTheWork later looks for the booking.
  await roster.moveWeeks(1);
  await buttonIn(roster.row(SAM.name), 'Add shifts on Thursday').click();
  await roster.save();
  await expect(roster.row(SAM.name)).toContainText('09:00 AM - 05:00 PM');
}

export async function takeOnlinePayments(page: Page): Promise<void> {
  const [settings, shell] = [new SettingsList(page), new Shell(page)];
  await openSetting(page, 'Payment methods');
  await settings.addNamed('Pay online');
  await settings.addToRegister();
  await settings.openTab('Online / Terminal payments');
  // Waiting starts before the click and is deliberately not awaited here: begun afterwards, it
  // could miss a page that opens at once.
  const stripe = page.context().waitForEvent('page');
  await page.getByRole('region', { name: 'Stripe' }).getByRole('button', { name: 'Connect' }).click();
  // Awaiting the same promise twice is fine, as it gives the same page each time. That page is
  // closed only after it has reported the connection.
  await (await stripe).getByText('account is connected').waitFor();
  await (await stripe).close();
  await page.getByRole('switch', { name: 'Use Pay online for Ecommerce and Online payments' }).click();
  await shell.answer('Yes, set payment method for Ecommerce & Online');
  await expect(shell.toast('successfully setup for Ecommerce')).toBeVisible();
}

/** Gives the address of the booking page, as the owner would put it on the shop's website. */
export async function openBookings(page: Page): Promise<string> {
  // These two helpers cover the pattern of this form: open a step by its heading, then add an
  // entry from a menu. They act on whichever step is open, so openStep has to come before add.
  const openStep = (name: string) => page.locator('mat-step-header', { hasText: name }).click();
  const add = async (kind: string, name: string) => {
    await buttonIn(page, `Add ${kind}`).click();
    await page.getByRole('menuitem', { name }).click();
  };
  await openSetting(page, 'Appointments');
  await page.getByRole('checkbox', { name: 'Show prices' }).check();
  await openStep('Select services');
  await add('Layout', 'Alterations');
  await openStep('Staff selection');
  // The cashier is the one with a rostered shift.
  await add('User', SAM.name);
  await openStep('Automated actions');
  await add('Action', 'Email receipt');
  await buttonIn(page, 'Save').click();
  await page.getByRole('tab', { name: /^Setup on website/ }).click();
  // The address is cut out of the code shown for the website: the match ends at the first
  // character after booking/ that is no letter, digit, underscore or hyphen. Without a match the
  // result is an empty string, not an error.
  return /http\S+booking\/[\w-]+/.exec(await page.locator('code').first().innerText())?.[0] ?? '';
}

export async function openKiosk(page: Page): Promise<void> {
  await openSetting(page, 'Self serve Kiosk');
  await page.locator('mat-step-header', { hasText: 'Exit protection' }).click();
  await page.getByLabel('Protect with pin').check();
  await page.getByLabel('Enter pin number').fill(KIOSK_PIN);
  await page.getByRole('tab', { name: 'Check-in' }).click();
  await page.getByLabel('Enable check-in').check();
  // The page can hold more than one Save button, and the last is the one pressed here.
  await buttonIn(page, 'Save').last().click();
  // Returning while the save is still under way would let the next step navigate away from it.
  await expect(page.getByRole('progressbar', { name: 'Working' })).toBeHidden();
}
