/*
 * Ends sessions in three ways and checks where the user lands and what becomes of the work in
 * hand. Tokens expire under a filled cart, a day passes offline while a sale is paid, and three
 * windows of one browser context renew their log-in at once. Expiry is set on the back-end, so a
 * page learns of it from a later request.
 */
import { expect, test } from '../fixtures';
import { PinPad } from '../pages/pin-pad';
import { Shell } from '../pages/shell';
import { changeStoreUser } from '../session';

for (const trusted of [true, false]) {
  test(`a session that ends at the counter of a ${trusted ? 'formerly trusted' : 'foreign'} device leads to the log-in`, async ({
    backend,
    page,
    signIn,
    shell,
    startPage,
    till,
  }) => {
    await signIn({ trusted });
    if (trusted) {
      // Waits for the stored token, since taking the first record apart would throw on an empty
      // list.
      await expect.poll(() => backend.records('RefreshTokens')).toHaveLength(1);
      const [{ RefreshTokenId }] = await backend.records('RefreshTokens');
      await backend.call('GET', `Companies/RemoveTrustedDevice?refreshTokenId=${String(RefreshTokenId)}`);
    } else await shell.answer('No');
    await till.cart.scan('9300000000019');
    await backend.expireTokens();
    await shell.open('Transaction History');
    await expect(page).toHaveURL(/app\/start/);
    await expect(startPage.nameField).toBeVisible();
  });
}

test('a session that runs out while the line is cut goes on until it is back', async ({
  backend,
  page,
  pinPad,
  signIn,
  shell,
  startPage,
  till,
}) => {
  // The day that passes here would lock the till.
  await changeStoreUser(backend, 'owner', { TimeOutSecs: 0 });
  // Installed before the sign-in, so that the timers the page starts run on the clock that is
  // moved by hand below.
  await page.clock.install();
  await signIn({ trusted: false });
  await shell.answer('No');
  await backend.goDown();
  await page.clock.fastForward(10_000);
  await expect(shell.offlineBanner).toBeVisible();
  await page.clock.fastForward(24 * 3_600_000);

  await till.cart.scan('9300000000019');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await backend.comeBack();
  await page.clock.fastForward(60_000);
  await startPage.logIn(backend);
  await shell.answer('No');
  await pinPad.enter(backend.users.owner.pin);
  // The array must match in length too: exactly one sale, with nothing due, has reached the
  // back-end.
  await expect.poll(() => backend.sales()).toMatchObject([{ Calc_TotalDue: 0 }]);
});

test('three windows of a trusted device renew their log-in together', async ({ backend, context, page, signIn }) => {
  await signIn();
  const windows = [page, await context.newPage(), await context.newPage()];
  for (const round of ['at the start', 'at work']) {
    await backend.expireTokens();
    if (round === 'at the start') {
      // Loaded side by side rather than in turn, so that all three windows meet the expired token
      // at the same time.
      await Promise.all(windows.map((window) => window.goto('/app/pin')));
      for (const window of windows) await new PinPad(window).enter(backend.users.owner.pin);
    }
    for (const window of windows) {
      // The second round opens another page than the first, so its URL check cannot pass on the
      // page where the window already stands.
      await new Shell(window).open(round === 'at work' ? 'Reports' : 'Transaction History');
      await expect(window).toHaveURL(round === 'at work' ? /reports/ : /transactionhistory/);
    }
  }
});
