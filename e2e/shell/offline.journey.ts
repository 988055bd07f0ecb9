/*
 * Cuts and restores the back-end's line under a running till, and checks what waits in the
 * browser's local tables against what finally reaches the back-end. Sales and edits made offline
 * are counted as queued rows, which must drain once the line is back, in a fixed order and without
 * duplicates. Other tests cover prices that change during a cut, a push whose reply is held back,
 * and a role that may not open the sale page.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { SyncStatus } from '@core/storage/sync-status';
import type { Page } from '@playwright/test';
import { liftFinger } from '../deliberate-presses';
import { expect, test } from '../fixtures';
import { localRows } from '../local-rows';
import type { Till } from '../pages/till';
import { LISTED_PAGES } from '../staff-routes';

/**
 * The order matters: the filtered calls are compared with this list as a whole, so a call that is
 * repeated, missing or out of turn fails the test.
 */
const SYNC_CALLS = ['Contacts/GetAll', 'Contacts/UpdateMulti', 'Transactions/UpdateMulti', 'InStoreCredits'];

/**
 * Needs an empty cart and the shirt at 6.50, and leaves the cart empty again, so it can be called
 * several times in a row.
 */
async function sellShirt(page: Page, till: Till): Promise<void> {
  await page.getByRole('button', { name: /^Shirt .*6\.50/ }).click();
  await expect(till.cart.lines).toHaveCount(1);
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await expect(till.cart.lines).toHaveCount(0);
}

/** The table of each row that waits to be sent. */
async function queued(page: Page, { companyId, storeId }: TestCompany): Promise<string[]> {
  // Contacts lie in the company's local database, the other two tables in the store's.
  const tables = { Contacts: companyId, Transactions: storeId, InStoreCredits: storeId };
  const waiting = Object.entries(tables).map(async ([table, database]) =>
    (await localRows(page, database, table)).filter((row) => row['SyncStatus'] === SyncStatus.Sync).map(() => table),
  );
  // Promise.all keeps the order of the tables whichever read ends first, so the result is grouped
  // as Contacts, Transactions, InStoreCredits, with a name repeated for each waiting row.
  return (await Promise.all(waiting)).flat();
}

for (const isRestarted of [false, true]) {
  test(`what is done offline arrives once ${isRestarted ? 'at the next start' : 'when the connection returns'} @main`, async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    await signIn({ at: 'tools/menu' });
    // The line may be cut only after the store's row has reached the local database, because the
    // till works from local data from then on.
    await expect.poll(() => localRows(page, backend.companyId, 'Stores')).toHaveLength(1);
    await backend.goDown();
    await expect(shell.offlineBanner).toBeVisible();
    // The till was on the tools menu, so losing the line has moved it to the cart by itself.
    await expect(page).toHaveURL('/app/transact/cart');
    await expect(shell.menuEntry('Tools')).toHaveAttribute('inert');
    await expect(shell.menuEntry('Settings')).toHaveAttribute('inert');
    // The cart has come by itself.
    await liftFinger(page);

    await till.cart.chooseCustomer('Alice Morgan');
    await till.cart.customerMenu('Edit Alice Morgan');
    await page.getByRole('textbox', { name: 'Email' }).fill('alice@elsewhere.example');
    await shell.answer('Save contact');
    await sellShirt(page, till);

    // A customer who is added offline travels on the sale, so their credit must go after it.
    await till.cart.search('Nina Novak');
    await page.getByRole('option', { name: 'Add new contact' }).click();
    await shell.answer('Save contact');
    await expect(till.cart.customer).toContainText('Nina');
    await till.cart.customerMenu('In-store credit');
    await page.getByLabel('Credit amount').fill('10');
    await page.getByRole('combobox', { name: 'Reason' }).click();
    await page.getByRole('option').first().click();
    await shell.answer('Apply credit');
    await sellShirt(page, till);
    // One edited contact, two sales and one credit. Nina has no Contacts row of her own here, as
    // she travels on her sale.
    await expect
      .poll(() => queued(page, backend))
      .toEqual(['Contacts', 'Transactions', 'Transactions', 'InStoreCredits']);

    // Leaves the application before the line returns, so that no open page can send the rows and
    // only the next start can.
    if (isRestarted) await page.goto('about:blank');
    // Taken while the back-end is still down, so that the slice below holds just the calls made
    // after its return.
    const callsBefore = (await backend.calls()).length;
    await backend.comeBack();
    if (isRestarted) await page.goto('/app/pin');

    await expect.poll(() => queued(page, backend)).toEqual([]);
    await expect(shell.offlineBanner).toBeHidden();
    const calls = (await backend.calls()).slice(callsBefore).map(({ path }) => path);
    expect(calls.filter((path) => SYNC_CALLS.includes(path))).toEqual(SYNC_CALLS);
    const ninas = (await backend.records('Contacts')).filter((contact) => contact['DisplayName'] === 'Nina Novak');
    // An array must match in length too, so a Nina created once by the sale and again by the
    // credit would fail here.
    expect(ninas).toMatchObject([{ InStoreCredits: 10 }]);
    const alice = await backend.record('Contacts', 'Alice Morgan');
    expect(alice).toMatchObject({ Email: 'alice@elsewhere.example' });
    const customers = (await backend.sales()).map((sale) => sale['CustomerId']);
    // Both sides are sorted, since it matters which customers the sales belong to and not which
    // sale arrived first.
    expect(customers.sort()).toEqual([alice['ContactId'], ninas[0]['ContactId']].sort());
  });
}

test('prices that changed while the line was cut, if only for a moment, are caught up', async ({
  backend,
  signIn,
  shell,
  till,
}) => {
  const change = async (prices: Record<string, number>) => {
    for (const [name, RetailPrice] of Object.entries(prices))
      await backend.patch('Items', name, { RetailPrice }, backend.storeId);
  };
  const expectPrices = async (...prices: string[]) => {
    // Prices are given in the order of these names: '7.00', '13.00' means the shirt at 7.00 and
    // the trousers at 13.00.
    for (const [index, name] of ['Shirt', 'Trousers'].entries())
      await expect(till.grid.tile(name)).toContainText(prices[index], { timeout: 45_000 });
  };
  await signIn();
  await expectPrices('6.50', '12.00');

  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await change({ Shirt: 7, Trousers: 13 });
  await backend.comeBack();
  await expectPrices('7.00', '13.00');
  await expect(shell.offlineBanner).toBeHidden();

  // Too short to be told as a loss.
  await backend.goDown();
  // Goes on without waiting for the offline banner, unlike the first round, to keep the cut short.
  await change({ Shirt: 8, Trousers: 14 });
  await backend.comeBack();
  await expectPrices('8.00', '14.00');
});

test('a push that the line cuts off loses nothing, and holds up no sale', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await sellShirt(page, till);

  // The reply is held in the browser, where it outlives the back-end's second failure.
  const release = Promise.withResolvers<void>();
  await page.route('**/proxy/route', async (route) => {
    // Holds up just the push of sales; other calls through the same proxy address go on as usual.
    if (!route.request().postData()?.includes('Transactions/UpdateMulti')) return route.fallback();
    // The request does reach the back-end, which stores the sale, while the page is left without
    // an answer.
    const response = await route.fetch();
    await release.promise;
    await route.fulfill({ response });
  });
  await backend.comeBack();
  await expect.poll(() => backend.sales()).toHaveLength(1);
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await sellShirt(page, till);
  // The first sale still counts as waiting although the back-end has it, because its reply has not
  // come; the second was made offline.
  await expect.poll(() => queued(page, backend)).toHaveLength(2);

  release.resolve();
  await backend.comeBack();
  await expect.poll(() => queued(page, backend)).toEqual([]);
  // Two and not three: the sale whose reply was late must not be stored a second time.
  expect(await backend.sales()).toHaveLength(2);
});

test('a role without the sale page has a page without a line, too, and goes on from there when it is back', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
  history,
}) => {
  // The page's key doubles as the permission's key, so switching it off takes the sale page from
  // the role.
  const [sale] = LISTED_PAGES.filter(({ route }) => route === 'transact');
  await backend.setPermissions('Cashier', { [sale.key]: false });
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
  await signIn({ at: 'pin' });
  // Cut before the PIN is entered, so the landing page has to be chosen without a line.
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await pinPad.enter(backend.users.cashier.pin);
  await expect(page).toHaveURL('/app/contact');
  await expect(page.getByRole('heading', { name: 'Find a customer' })).toBeVisible();

  await backend.comeBack();
  await expect(shell.offlineBanner).toBeHidden();
  await history.open();
  await expect(history.list.row('1')).toBeVisible();
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  // The row was loaded while the line was up and must stay visible after the second loss.
  await expect(history.list.row('1')).toBeVisible();
});
