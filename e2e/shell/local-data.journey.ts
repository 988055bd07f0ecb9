/*
 * Looks at what the application keeps on the device and whether it can start from it. The tests
 * read the local rows directly and wait for them before they cut the connection, since a start
 * without the back-end can show only what was already stored. One test counts the customer loads,
 * one restarts in a chosen store, and one follows the item pictures.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures';
import { localRows, putLocalRow } from '../local-rows';
import { waitUntilApplicationIsKept } from '../service-worker';
import { localDataStart } from '../session';

test.describe('a company with many customers', () => {
  // The customers the company has anyway. With 1195 extra ones the total is 1200, the number
  // expected in the local rows.
  const REGULARS = 5;
  test.use({ company: { extraCustomers: 1200 - REGULARS } });

  test('loads them once, and again only after a cutover of its ledgers', async ({ page, backend, signIn }) => {
    // The groups alone are asked for apart, while all customers are still on their way.
    const loads = async () =>
      (await backend.calls('Contacts/GetAll')).flatMap(({ query }) => query.match(/^revision=[^&]*/)?.[0] ?? []);
    // The wait for the local data is set up together with the reload, so that its beginning cannot
    // be missed.
    const restart = () => Promise.all([localDataStart(page), page.reload()]);

    await signIn({ at: 'pin' });
    const cached = await localRows(page, backend.companyId, 'Contacts');
    expect(cached).toHaveLength(1200);
    // The highest revision among the stored customers, which is where the next load should go on
    // from.
    const latest = `revision=${Math.max(...cached.map((contact) => Number(contact['Revision'])))}`;

    await restart();
    await backend.patch('Companies', backend.companyId, { LedgerCutoverAt: '2026-01-01T00:00:00Z' });
    await restart();
    await restart();
    // One sign-in and three restarts give four loads. The first starts at -1 and takes everything,
    // the second asks from the latest revision, the cutover forces -1 once more, and the last asks
    // from the latest again.
    expect(await loads()).toEqual(['revision=-1', latest, 'revision=-1', latest]);
  });
});

test.describe('a start without the back-end', () => {
  test.use({ company: { stores: 2 }, serviceWorkers: 'allow' });

  async function waitUntilKept(page: Page, backend: TestCompany, stores: number): Promise<void> {
    await expect.poll(() => localRows(page, backend.companyId, 'Stores')).toHaveLength(stores);
  }

  test('opens the store of the session, on a device that knows two', async ({
    page,
    context,
    backend,
    signIn,
    pinPad,
    shell,
  }) => {
    // Triples the timeout of this test.
    test.slow(true, 'It copies the whole application and starts it three times.');
    const [first, second] = await backend.records<{ StoreId: string; Name: string }>('Stores');
    // On this host the service worker serves nothing until it has copied the whole application.
    await signIn({ at: 'pin' });
    await waitUntilApplicationIsKept(page);
    await pinPad.enter(backend.users.owner.pin);
    await shell.waitUntilOpen();
    // One store is kept before the switch and two after it. Both counts are awaited, so the device
    // really has a choice between two when it starts offline.
    await waitUntilKept(page, backend, 1);
    await Promise.all([localDataStart(page), shell.choose('Switch store', second.Name)]);
    await waitUntilKept(page, backend, 2);
    // This row is filed under the store's own id, not the company's, and shows that the data of
    // the second store has arrived.
    await expect.poll(() => localRows(page, second.StoreId, 'Revisions')).toHaveLength(1);

    const expectOfflineCounter = async () => {
      await page.reload();
      await expect(pinPad.root).toContainText(second.Name, { timeout: 30_000 });
      // Checked after the second name has appeared, as an empty pad would pass this line too.
      await expect(pinPad.root).not.toContainText(first.Name);
      await expect(shell.offlineBanner).toBeVisible();
      await pinPad.enter(backend.users.owner.pin);
      await expect(page).toHaveURL(/\/app\/transact/);
      await expect(page.getByRole('button', { name: /^Shirt .*6\.50/ })).toBeVisible();
    };

    await backend.goDown();
    await expectOfflineCounter();
    await backend.comeBack();
    await expect(shell.offlineBanner).toBeHidden();

    // Before, only the back-end was down. Now the browser has no network at all, so the page and
    // its scripts must come from the service worker.
    await context.setOffline(true);
    await expectOfflineCounter();
  });
});

test.describe("the items' pictures", () => {
  test.use({ company: { pictures: true } });

  test('show after a start without the back-end, and missing ones come with the connection', async ({
    page,
    backend,
    signIn,
    pinPad,
    shell,
    till,
  }) => {
    const picture = till.grid.tile('Shirt').locator('img');
    // Waits for the banner and the tile before it returns. Otherwise a check that the picture is
    // hidden would pass on a page that has not drawn its items yet.
    const restartOffline = async () => {
      await backend.goDown();
      await page.reload();
      await pinPad.enter(backend.users.owner.pin);
      await expect(shell.offlineBanner).toBeVisible();
      await expect(till.grid.tile('Shirt')).toBeVisible();
    };
    await signIn();
    await expect.poll(() => localRows(page, backend.companyId, 'Stores')).toHaveLength(1);

    await restartOffline();
    await expect(picture).toBeVisible();

    const [copy] = await localRows(page, backend.companyId, 'Stores');
    // Empties the pictures in the stored copy and leaves the rest of the row as it was, so the
    // item still shows but its picture is missing.
    await putLocalRow(page, backend.companyId, 'Stores', { ...copy, Images: [] });
    await restartOffline();
    await expect(picture).toBeHidden();
    await backend.comeBack();
    // No reload in between: the picture has to come by itself once the connection is back.
    await expect(picture).toBeVisible();
  });
});
