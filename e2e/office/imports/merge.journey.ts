/*
 * Merges records that two stores both have, kind by kind, and checks the result in the merge tool,
 * at the tills and in the backend. The stores are chosen once; then a tab is opened, its repeated
 * records are listed, and the ticked ones are merged one request after another. Both tests hold
 * requests back at chosen moments, because stopping or leaving can only be observed while a run is
 * under way.
 */
import type { Page } from '@playwright/test';
import { expect } from '../../fixtures';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { expectPresentable } from '../../screen-checks';
import { buttonIn, choose, test } from './fixtures';

test.use({ company: { stores: 2, twins: true } });

/**
 * Limited to visible rows, so that hidden ones do not enter into the comparisons.
 */
const rowsOf = (page: Page) => page.getByRole('tabpanel').locator('tbody tr:visible');
const openTab = (page: Page, kind: string) => page.getByRole('tab', { name: `Merge ${kind}` }).click();

async function view(page: Page, kind: string): Promise<void> {
  await openTab(page, kind);
  await buttonIn(page, `View repeated ${kind} in selected stores`).click();
}

async function mergeAll(page: Page, kind: string): Promise<void> {
  await page.getByRole('checkbox', { name: 'Select all' }).check();
  await buttonIn(page, `Merge selected ${kind}`).click();
}

async function chooseStores(page: Page): Promise<void> {
  await choose(page, 'Select store 1:', 'Quay Street');
  await choose(page, 'Select store 2:', 'Northside');
}

test('five kinds are merged, and both stores sell the one item at their own prices', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  test.slow();
  const northside = backend.storeIds[1];
  // The order exists before the merge, so that the end of the test can show an old sale keeping
  // its item, price and tax.
  await backend.addOrder({
    storeId: northside,
    customer: 'Alice Morgan',
    lines: [{ item: 'Leather jacket Suede' }],
    state: 'paid',
  });
  await signIn({ at: 'settings/merge' });
  // Pressed before any store is chosen, to get the refusal; the same call is repeated once they
  // are.
  await view(page, 'attributes');
  await expect(shell.toast('Please select stores to continue.')).toBeVisible();
  await chooseStores(page);
  await view(page, 'attributes');
  await mergeAll(page, 'attributes');
  await expect(shell.toast('Attributes merged successfully')).toBeVisible();

  await view(page, 'categories');
  // Ticks three of the five categories, then goes to another tab and back. The ticks have to
  // outlast that, as the merge below relies on them.
  for (const name of ['Shop', 'Laundry', 'Extras'])
    await page.getByRole('checkbox', { name: `Select ${name}` }).check();
  await openTab(page, 'taxes');
  await openTab(page, 'categories');
  await expectPresentable(page, 'the merge tool');
  const path = 'Categories/MergeSelected';
  const sent = async () => (await backend.calls(path)).length;
  // Holding the first request on the backend gives time to install the browser route before the
  // second one leaves.
  await backend.hold({ path, times: 1 });
  await buttonIn(page, 'Merge selected categories').click();
  await expect.poll(sent).toBe(1);
  // The second request waits in the browser, which leaves time to press "STOP".
  const stopped = Promise.withResolvers<void>();
  // Requests from here on wait for the promise. The first has already passed, so it alone
  // completes when the backend is released.
  await page.route('**/proxy/route', (route) => stopped.promise.then(() => route.continue()));
  await backend.release();
  await buttonIn(shell.toast('Categories merged successfully'), 'STOP').click();
  stopped.resolve();
  // Shop and Laundry were merged before the stop took effect. Extras was ticked but its turn never
  // came, and the other two were not ticked.
  await expect(rowsOf(page)).toHaveText([/Dry cleaning/, /Alterations/, /Extras/]);
  await expect(buttonIn(page, 'View repeated categories in selected stores')).toBeEnabled();
  // Two of three requests went out: the second was already waiting when STOP was pressed, and it
  // is carried through.
  expect(await sent()).toBe(2);

  for (const kind of ['categories', 'taxes', 'images', 'items']) {
    await view(page, kind);
    // One row shows the item of both stores, at 70.00 and 75.00; the tills must still charge these
    // prices after the merge.
    if (kind === 'items')
      await expect(rowsOf(page).last()).toHaveText(
        /Leather jacket - Suede\s*\$70.00\s*Leather jacket - Suede\s*\$75.00/,
      );
    await mergeAll(page, kind);
    await expect(page.getByRole('heading', { name: `No repeated ${kind}` })).toBeVisible();
  }
  // Going back after merges reloads the store's settings and ends at the PIN pad, so the till is
  // checked with fresh data.
  await buttonIn(page, 'Back').click();
  await expect(shell.toast('Merge completed, updating store settings...')).toBeVisible();
  await pinPad.enter(backend.users.owner.pin);
  await till.grid.pick('Leather jacket', 'Suede');
  await expect(till.cart.total).toContainText('70.00');

  await signIn({ storeId: northside });
  await till.grid.pick('Leather jacket', 'Suede');
  await expect(till.cart.total).toContainText('75.00');
  const [first, second] = await Promise.all(
    backend.storeIds.map((id) => backend.record('Items', 'Leather jacket Suede', id)),
  );
  // The two stores keep a record each, now with the same item, tax and image ids.
  expect(second).toMatchObject({ ItemId: first['ItemId'], Taxes: first['Taxes'], ImageId: first['ImageId'] });
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice Morgan');
  await expect(dialog.root).toContainText(/Leather jacket.*Suede/);
  await dialog.totals.getByText('Paid $75.00').click();
  // The tax is contained in the price: 75.00 × 10 / 110 gives 6.82.
  await expect(dialog.totals.getByText('GST: $6.82')).toBeVisible();
});

test('leaving stops the run, waits for its reply, and announces no merge that failed', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
}) => {
  await signIn({ at: 'settings/merge' });
  await chooseStores(page);
  await view(page, 'categories');
  await page.getByRole('checkbox', { name: 'Select all' }).waitFor();
  const left = Promise.withResolvers<void>();
  let requests = 0;
  // Answers the merge requests itself and lets others through. The reply waits until the test has
  // pressed Back, and its false stands for a merge that did not succeed.
  await page.route('**/proxy/route', async (route) => {
    if (!route.request().postData()?.includes('MergeSelected')) return route.continue();
    requests++;
    await left.promise;
    return route.fulfill({ json: false });
  });
  // Counted beforehand, as the page has already loaded the stores; the exact comparison leaves out
  // longer paths that begin the same way.
  const loads = (await backend.calls('Stores')).filter(({ path }) => path === 'Stores').length;
  await mergeAll(page, 'categories');
  await buttonIn(page, 'Back').click();
  // While the reply is outstanding the page must stay where it is.
  await expect(page).toHaveURL('/app/settings/merge');
  left.resolve();
  await expect(shell.toast('Some categories could not be merged.')).toBeVisible();

  await expect(pinPad.root).toBeVisible();
  // All categories were ticked, so a single request shows that leaving ended the run.
  expect(requests).toBe(1);
  // One more load of the stores shows that settings are refreshed even after a failed merge.
  expect((await backend.calls('Stores')).filter(({ path }) => path === 'Stores')).toHaveLength(loads + 1);
  await expect(shell.toast('Merge completed')).toHaveCount(0);
});
