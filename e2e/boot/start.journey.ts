/*
 * Covers how the application starts when something is wrong: an unknown address, code or texts
 * that do not arrive, and a store that cannot be opened. Most faults are set up as routes or
 * back-end failures before the page is opened, and then the message and the way out are checked.
 * One case also follows the page that bills subscriptions.
 */
import { expect, test } from '../fixtures';

test('an unknown address says so, and nothing is fetched from outside', async ({ page, baseURL }) => {
  const origins = new Set<string>();
  page.on('request', (request) => origins.add(new URL(request.url()).origin));

  await page.goto('/no/such/page');

  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  expect([...origins]).toEqual([baseURL]);
});

test('a first page whose code does not arrive says so, and is opened by another try', async ({ browser, baseURL }) => {
  // A window of its own, in which the error is expected.
  const page = await browser.newPage({ baseURL });
  // Only the first request for the main file is aborted, so the next visit gets it and can fail at
  // a later stage.
  await page.route(/\/main-[^/]+\.js$/, (route) => route.abort(), { times: 1 });
  await page.goto('/no/such/page');
  await expect(page.getByText('Please check your connection, then open this page again.')).toBeVisible({
    timeout: 15_000,
  });

  // Now the main file arrives and the chunks loaded after it do not, so the application itself can
  // show the error and offer another try.
  const code = /\/chunk-[^/]+\.js$/;
  await page.route(code, (route) => route.abort());
  await page.goto('/no/such/page');
  await expect(page.getByText('This page could not be loaded. Please check your connection.')).toBeVisible();

  // The route has to go before the button is pressed, or the second try would fail like the first.
  await page.unroute(code);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  await page.close();
});

test('texts that the network has lost are asked for again', async ({ page, signIn }) => {
  // The first reader of the file is the menus'.
  let asked = 0;
  // The first request passes, the second is aborted and the third passes again. The PIN text can
  // thus appear only if the file is asked for once more.
  await page.route('**/i18n/en.json', (route) => (++asked === 2 ? route.abort() : route.continue()));
  await signIn({ at: 'pin' });
  await expect(page.getByText('Enter your PIN')).toBeVisible();
});

test('the trigger page has a due subscription billed, once', async ({ page, backend }) => {
  const template = await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
  const { SubscriberId } = await backend.add('Subscribers', {
    Name: 'Weekly shirt',
    IsActive: true,
    Days: 7,
    NextDueDateTime: new Date().toISOString(),
    ContactId: template['CustomerId'],
    TransactionCopy: JSON.stringify(template),
  });

  for (const visits of [1, 2]) {
    await page.goto('/api/recurring');
    // The expected list grows with the visits: one call after the first, two after the second.
    // Each must succeed, so the single sale below is not owed to a failed second call.
    await expect.poll(() => backend.calls('Recurrings')).toMatchObject(Array(visits).fill({ outcome: 200 }));
  }

  expect((await backend.sales()).filter((sale) => sale['SubscriberId'] === SubscriberId)).toHaveLength(1);
});

test('a store that cannot be opened leads back to the log-in, with the reason', async ({
  page,
  backend,
  startPage,
}) => {
  // The first fault that fits is the one that counts.
  await backend.fail({ path: 'Stores/GetStoresList' });
  await backend.fail({ path: 'Stores', status: 200, body: null });
  await page.goto('/');

  await startPage.logIn(backend);

  await expect(page.getByText('Your store could not be opened.')).toBeVisible();
  await expect(page).toHaveURL(/\/app\/start/);
  // The reason alone is not enough: the button must be usable again for another attempt.
  await expect(page.getByRole('button', { name: /Continue|Login/ })).toBeEnabled();
});
