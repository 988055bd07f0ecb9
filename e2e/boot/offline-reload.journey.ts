/*
 * Checks what the service worker gives the application: it opens without a network, survives a
 * broken update and does not hold up a new device. The first two cases wait until the files are
 * kept before they disturb anything; the third acts while that is still going on.
 */
import { expect, test } from '../fixtures';
import { localRows } from '../local-rows';
import { waitUntilApplicationIsKept } from '../service-worker';

// The worker is what these cases are about, so the browser must be allowed to register it.
test.use({ serviceWorkers: 'allow' });

test('the application loads with no network, and a call to the back-end fails as such @main', async ({
  page,
  context,
}) => {
  await page.goto('/no/such/page');
  await expect(page).toHaveTitle(/^Vendaro /);
  await waitUntilApplicationIsKept(page);

  await context.setOffline(true);
  await page.goto('/nor/this/one');

  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  // The worker answers page addresses from its store, but this POST has to fail as a network error
  // instead of receiving a made-up answer.
  await expect(page.evaluate(() => fetch('/proxy/route', { method: 'POST' }))).rejects.toThrow('Failed to fetch');
});

test('a download of a new release that breaks off leaves the one before, also while the service is down, busy or silent', async ({
  page,
  context,
}) => {
  await page.goto('/no/such/page');
  await waitUntilApplicationIsKept(page);
  await context.route(/\/ngsw\.json\?/, async (route) => {
    const response = await route.fetch();
    const manifest = (await response.json()) as { timestamp: number; hashTable: Record<string, string> };
    // The hash does not match the file that the server sends, so the worker rejects the download
    // and the new release is never complete.
    const hashTable = { ...manifest.hashTable, '/index.html': 'that of a file which never came' };
    await route.fulfill({ response, json: { ...manifest, hashTable, timestamp: 0 } });
  });
  // Only a page that the worker knows is told of a release, and this one has not come from it.
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const { serviceWorker } = navigator;
        serviceWorker.addEventListener('message', (event: MessageEvent<{ type: string }>) => {
          if (event.data.type === 'VERSION_DETECTED') resolve();
        });
        serviceWorker.controller?.postMessage({ action: 'CHECK_FOR_UPDATES', nonce: 1 });
      }),
  );
  // The worker announces a version before it has downloaded it. Its state page is therefore polled
  // until the failed download shows there.
  const workerState = () => page.evaluate(async () => (await fetch('/ngsw/state')).text());
  await expect.poll(workerState).toContain('EXISTING_CLIENTS_ONLY');

  const notFound = page.getByRole('heading', { name: 'Page not found' });
  await context.route('**/down', (route) => route.fulfill({ status: 502, body: 'Bad Gateway' }));
  await context.route('**/busy', (route) => route.fulfill({ status: 429, body: 'Too Many Requests' }));
  // The handler neither answers nor aborts, so a request that reached the network would hang. The
  // page can appear only if the kept release serves it.
  await context.route('**/silent', () => undefined);
  for (const address of ['/down', '/busy', '/silent']) {
    await page.goto(address);
    await expect(notFound).toBeVisible();
  }

  await context.setOffline(true);
  await page.goto('/nor/that/one');
  await expect(notFound).toBeVisible();
});

test('a new device is opened again, and sells, while the application is still being kept', async ({
  page,
  context,
  backend,
  startPage,
  shell,
  till,
}) => {
  // The worker keeps one file after the other, and this one never comes.
  const isKeeping = new Promise<void>((resolve) => void context.route('**/teamviewerlogo.svg', () => resolve()));
  await page.goto('/');
  // The reload must come while the worker is still at its files. Once the stalled file has been
  // asked for, that is certain, as it never arrives.
  await isKeeping;
  await page.reload();

  await startPage.logIn(backend);
  await page.locator('pin-pad').waitFor();
  await shell.answer('No');
  // At once, while the question is still closing and the customers are being loaded.
  await page.keyboard.type(backend.users.owner.pin);
  await page.keyboard.press('Enter');
  await till.grid.tile('Shirt').click();

  await expect(till.cart.line('Shirt')).toBeVisible();
  await expect(shell.toolbar.getByRole('img', { name: 'Vendaro' })).toHaveJSProperty('complete', true);
  // The customers still have to reach the local database, although the sale did not wait for them.
  await expect.poll(() => localRows(page, backend.companyId, 'Contacts')).not.toEqual([]);
});
