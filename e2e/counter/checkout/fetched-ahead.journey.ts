/*
 * Blocks the script files while a sale is begun, lets them through until no new requests appear,
 * then blocks them again and takes the backend down. The credit dialog and the pay page must then
 * work with what was fetched in between.
 */
import { expect, test } from '../../fixtures';

test('a sale begun while the line fails can be paid offline, and its customer given credit, once the pay page has been fetched', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
  till,
}) => {
  const scripts = '**/*.js';
  await signIn({ at: 'pin' });
  await page.waitForLoadState('networkidle');

  // Set up before the block, so that the first failure cannot slip by.
  const failed = page.waitForEvent('requestfailed', (request) => request.url().endsWith('.js'));
  await page.route(scripts, (route) => route.abort());
  await pinPad.enter(backend.users.owner.pin);
  await till.grid.pick('Shirt');
  await failed;

  const underWay = new Set<string>();
  page.on('request', (request) => underWay.add(request.url()));
  const fetched = page.waitForEvent('requestfinished', (request) => request.url().endsWith('.js'));
  await page.unroute(scripts);
  await fetched;
  let known = 0;
  // Compares the count with that of two seconds ago: the old value is read before the new one is
  // stored. With 12 addresses twice running, the fetching has settled.
  await expect.poll(() => known === (known = underWay.size), { intervals: [2000] }).toBe(true);
  await page.route(scripts, (route) => route.abort());
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();

  await till.cart.chooseCustomer('Alice Morgan');
  await till.cart.customerMenu('In-store credit');
  await expect(page.getByLabel('Credit amount')).toBeVisible();
  await shell.answer('Cancel');

  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await expect(till.cart.lines).toHaveCount(0);
});
