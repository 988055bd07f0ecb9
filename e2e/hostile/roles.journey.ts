/*
 * Checks what a role's permissions close: pages reached by address or by menu, the page on which a
 * role begins, and single features within a page. Permissions are maps from a numeric key to a
 * boolean, made by `refusing` and overlaid by spreading, where the later entry wins. Where a test
 * changes them, it does so in the back-end before the cashier signs in or enters the PIN. The last
 * test takes the owner through the same steps first, which shows that the controls are there to be
 * withheld.
 */
import type { Locator } from '@playwright/test';
import english from '@www/assets/i18n/en.json' with { type: 'json' };
import { expect, test } from '../counter/saved-transaction/fixtures';
import { ContactPage } from '../pages/contact-page';
import { INNER_ROUTES, LISTED_PAGES } from '../staff-routes';

const ACCESS_DENIED = english.GENERAL.ACCESSDENIED;
/**
 * The keys 300 to 399: index 0 gives 300 and index 99 gives 399.
 */
const FEATURES = Array.from({ length: 100 }, (_, index) => 300 + index);
/**
 * `refusing([300, 301])` gives `{ 300: false, 301: false }`, an explicit no for each key.
 */
const refusing = (keys: number[]) => Object.fromEntries(keys.map((key) => [key, false]));

/** Other ways to spell an address, all of which the router reads as the page itself. */
const DISGUISES = [
  'settings/registers/',
  'settings/registers?from=/app/transact',
  'settings/registers#/app/transact',
  'settings/registers;page=transact',
  'settings;a=1/%72egisters',
  'settings/(registers)',
  '(settings/registers)',
];

test('every page that a role lacks is refused, however its address is typed', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  test.slow();
  // The sale screen stays open, as the place where each refused address below has to end.
  const closed = LISTED_PAGES.filter(({ route }) => route !== 'transact');
  await backend.setPermissions('Cashier', refusing(closed.map(({ key }) => key)));
  await signIn({ as: 'cashier' });
  // Given a list, `toHaveText` also demands its length, so Transact must be the only link.
  await expect(shell.menu.getByRole('link')).toHaveText([/Transact/]);

  // The soft check carries the address as its message, so one failure names the spelling that got
  // through and the loop goes on.
  for (const route of [...closed.map(({ route }) => route), ...INNER_ROUTES, ...DISGUISES]) {
    await shell.visit(route);
    await expect.soft(page, route).toHaveURL('/app/transact/cart');
    await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  }

  // The contact page is also reached from the customer's menu, without an address being typed, and
  // has to be refused there too.
  await till.cart.search('Ben Carter');
  await page.getByRole('option', { name: /Ben Carter/ }).click();
  await till.cart.customer.click();
  await page.getByRole('menuitem', { name: 'View details' }).click();
  await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  await expect(page.locator('contact')).toHaveCount(0);
});

test('an address that is loaded anew opens nothing before the PIN, nor after it', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
}) => {
  await signIn({ as: 'cashier' });
  await page.goto('/app/settings/registers');
  await expect(page).toHaveURL('/app/pin');
  await shell.visit('settings/registers');
  await expect(page).toHaveURL('/app/pin');
  await pinPad.enter(backend.users.cashier.pin);
  // The address asked for before the PIN is not taken up again afterwards; the cashier lands in
  // the cart.
  await expect(page).toHaveURL('/app/transact/cart');
});

test('a role begins on the one page that it has, and without any leaves the till to the next', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
}) => {
  const keyOf = (wanted: string) => LISTED_PAGES.find(({ route }) => route === wanted)?.key ?? 0;
  const none = refusing(LISTED_PAGES.map(({ key }) => key));
  await signIn({ at: 'pin' });
  for (const [route, text] of [
    ['servicequeue', 'Nobody is waiting'],
    ['transactionhistory', 'Find a transaction'],
    ['transactionhistory/byduedate', 'No transactions'],
    ['tools/closeregister', 'Closing totals'],
  ]) {
    // The computed key follows the spread, so its `true` replaces one `false` of `none` and the
    // role has exactly this page. It must be set before the PIN is entered, as that is when the
    // first page is chosen.
    await backend.setPermissions('Cashier', { ...none, [keyOf(route)]: true });
    await pinPad.enter(backend.users.cashier.pin);
    await expect(page).toHaveURL(`/app/${route}`);
    await expect(page.getByRole('main')).toContainText(text);
    // Brings back the PIN pad, on which the next round and the steps after the loop depend.
    await shell.switchUser();
  }
  await backend.setPermissions('Cashier', none);
  await pinPad.enter(backend.users.cashier.pin);
  await expect(shell.toast('Your role has no page to open.')).toBeVisible();
  // Entered with no step in between: the refused cashier must have left the PIN pad ready for the
  // next user.
  await pinPad.enter(backend.users.owner.pin);
  await expect(page).toHaveURL('/app/transact/cart');
});

test('a role without features gets none of them', async ({ page, backend, signIn, shell, till, dialog }) => {
  test.slow();
  const VIEW_DETAILS = 344;
  // 344 is among the refused keys 300 to 399, so its `true` has to come after the spread.
  await backend.setPermissions('Cashier', { ...refusing(FEATURES), [VIEW_DETAILS]: true });
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }], state: 'paid' });
  await signIn({ as: 'cashier' });
  // With `disabled: false` a control that is shown but disabled is not matched, so a count of 0
  // accepts both hidden and disabled ones.
  const usable = (role: 'button' | 'menuitem' | 'option', name: RegExp) =>
    page.getByRole(role, { name, disabled: false });

  await expect.soft(usable('button', /drawer/i)).toHaveCount(0);
  await till.cart.search('Ben Carter');
  // Waits for the list of options. Before it is drawn, the count of 0 on the next line would hold
  // for any option.
  await expect(usable('option', /Ben Carter/)).toBeVisible();
  await expect.soft(usable('option', /Add new contact/)).toHaveCount(0);
  await usable('option', /Ben Carter/).click();
  await till.cart.customer.click();
  await expect(usable('menuitem', /View details/)).toBeVisible();
  await expect.soft(usable('menuitem', /In-store credit/)).toHaveCount(0);
  // Edit can still be pressed without the permission; the refusal comes as a toast.
  await usable('menuitem', /^Edit/).click();
  await expect(shell.toast('You do not have permission to edit the customer.')).toBeVisible();

  await till.grid.pick('Shirt');
  await page.getByRole('button', { name: 'Surcharge / Discount' }).click();
  await expect.soft(page.getByRole('spinbutton', { name: 'Percentage' })).toBeDisabled();
  await page.keyboard.press('Escape');

  await dialog.open('Alice Morgan');
  await expect.soft(page.locator('transactions-list').getByText('Total price')).toHaveCount(0);
  // Compared as a whole and in order, so one action too many fails as well as one too few.
  expect(await dialog.offered()).toEqual(['Print using...', 'Duplicate']);
  await dialog.process('Shirt');
  await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  // Only the order's own dialog is open: the refused process has not put a second one on top.
  await expect(page.getByRole('dialog')).toHaveCount(1);
});

test('nor the prices, figures and switches that the owner gets', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
  history,
}) => {
  test.slow();
  // Every listed page is allowed, so that what the cashier misses below is missing for want of a
  // feature and not of a page.
  const pages = Object.fromEntries(LISTED_PAGES.map(({ key }) => [key, true]));
  await backend.setPermissions('Cashier', { ...refusing(FEATURES), ...pages });
  await backend.addOrder({ customer: 'Ben Carter', lines: [{ item: 'Shirt' }] });
  const contact = new ContactPage(page);
  await signIn({ at: 'pin' });

  for (const [{ pin }, isAllowed] of [
    [backend.users.owner, true],
    [backend.users.cashier, false],
  ] as const) {
    // `visible: false` turns the expectation round, and is met by a control that is hidden as well
    // as by one that is not in the page.
    const expectOffered = (control: Locator) => expect.soft(control).toBeVisible({ visible: isAllowed });
    await pinPad.enter(pin);
    await till.grid.pick('Shirt');
    await page.getByRole('button', { name: 'Edit Shirt' }).click();
    await expect.soft(page.getByLabel('Price', { exact: true })).toBeEnabled({ enabled: isAllowed });
    await shell.answer('Close');
    await till.cart.pay();
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible();
    await expectOffered(page.locator('transact-review transaction-menu'));
    await till.summary.finish();

    await contact.open('Ben Carter');
    await expectOffered(contact.totals.first());
    await contact.choose();
    await expectOffered(page.getByRole('menuitem', { name: 'Email using...' }));
    await page.keyboard.press('Escape');
    await expectOffered(shell.toolbar.getByRole('button', { name: /theme/i }));
    await shell.toolbar.locator('button.store').click();
    // The menu must be open before its item is judged, or the cashier's "not visible" would pass
    // too early.
    await expect(page.getByRole('menu')).toBeVisible();
    await expectOffered(page.getByRole('menuitem', { name: 'Switch register' }));
    await page.keyboard.press('Escape');
    await history.open();
    await history.list.tick('1');
    for (const action of ['Mark all done!', 'Mark all collected!', 'Mark paid']) {
      await expectOffered(history.list.batchButton(action));
    }
    await shell.goTo('transactionhistory/selectnaction');
    // The other way round from the rest: this heading is for the cashier, and the owner must not
    // see it.
    await expect.soft(page.getByRole('heading', { name: 'No presets' })).toBeVisible({ visible: !isAllowed });
    await shell.goTo('transact/cart');
    await shell.switchUser();
  }
});
