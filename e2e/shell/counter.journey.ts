/*
 * Plays a counter that several people share: PINs and roles, clocking in, the lock when idle,
 * switches of register and store, and log-outs with unsent sales. A test mostly shapes the
 * back-end's records before it signs in, so that the application starts with them. It then acts
 * through the PIN pad, the shell and the till, and compares the screen with the back-end or with
 * the session values kept in the browser. Two groups ask for a different company, one with a
 * single user and one with two stores. The last loop measures the way in and the frame at three
 * widths.
 */
import { LocalKey } from '@core/databases/local-key';
import { expect, test } from '../fixtures';
import { expectAccessible } from '../screen-checks';
import { changeStoreUser, sessionValue } from '../session';

const ACCESS_DENIED = 'You do not have permission';
const [LINT_ROLLER, GARMENT_BAG] = ['9300000000019', '9300000000026'];
const WARNING = 'You are about to time out';

test('staff take turns, and each gets the pages of their role @main', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
}) => {
  await backend.setPermissions('Cashier', { 40: false });
  await signIn({ at: 'tools' });
  await expect(shell.menuEntry('Settings')).toBeVisible();
  await expect(shell.menuEntry('Tools')).toBeVisible();

  await shell.switchUser();
  await pinPad.enter('9999');
  await expect(shell.toast('Incorrect PIN')).toBeVisible();
  // Splits the PIN so that its first digit can be sent in another script and the rest typed as
  // usual.
  const [first, ...others] = String(backend.users.cashier.pin);
  // The Persian digits follow one another from U+06F0, so a first digit of 4 becomes U+06F4.
  const persian = String.fromCodePoint(0x06f0 + Number(first));
  // Playwright's keyboard has no such key, so the event is sent by hand.
  await page.dispatchEvent('body', 'keydown', { key: persian });
  // Enter must not press the key that has the focus.
  await page.keyboard.type(`${others.join('')}7`);
  // Removes the surplus 7. With a PIN of 1234, the pad has received 1, 2, 3, 4 and 7, and is back
  // at 1234 before Enter.
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Enter');

  await expect(shell.toolbar).toContainText(backend.users.cashier.displayName);
  await expect(page).toHaveURL(/\/app\/transact/);
  await expect(shell.menuEntry('Settings')).toBeHidden();
  await expect(shell.menuEntry('Reports')).toBeHidden();
  await expect(shell.menuEntry('Tools')).toBeHidden();
  for (const route of ['reports', 'settings', 'tools/menu?from=link']) {
    // The toast of the round before must be gone first, or it would pass for the answer to this
    // route.
    await expect(shell.toast(ACCESS_DENIED)).toBeHidden();
    await shell.goTo(route);
    await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
    await expect(page).toHaveURL(/\/app\/transact/);
  }
});

test('the pad refuses inactive users and foreign addresses', async ({ backend, signIn, pinPad, shell }) => {
  await changeStoreUser(backend, 'cashier', { IsActive: false });
  await changeStoreUser(backend, 'manager', { LimitAccessFromIPs: '10.0.0.1' });
  await changeStoreUser(backend, 'owner', { LimitAccessFromIPs: '^127\\.|::1' });
  await signIn({ at: 'pin' });
  for (const { pin } of [backend.users.cashier, backend.users.manager]) {
    // Both refusals show the same text, so each has to start without a toast.
    await expect(shell.toast(ACCESS_DENIED)).toBeHidden();
    await pinPad.enter(pin);
    await expect(shell.toast(ACCESS_DENIED)).toBeVisible();
  }
  // The owner has a limit too, but one that fits. Getting in also shows that two refusals do not
  // block the pad.
  await pinPad.enter(backend.users.owner.pin);
  await shell.waitUntilOpen();
});

test('a register that enforces clocking in lets nobody past without', async ({
  page,
  backend,
  signIn,
  pinPad,
  shell,
}) => {
  const { userId, pin } = backend.users.cashier;
  await backend.patch('Registers', 'Front counter', { EnforceClockIn: true });
  // Makes a log with LogType false the cashier's latest. Clocking in below adds one with true.
  await backend.call('POST', 'TimeLogs', { UserId: userId, LogType: false });
  await signIn({ as: 'cashier', at: 'tools' });
  // Declining leads back to the pad, not on to the tools page that was asked for.
  await shell.answer('Cancel');
  await expect(page).toHaveURL('/app/pin');

  await pinPad.enter(pin);
  await shell.answer('Yes, clock-in now');
  await expect(shell.toast('Successfully clocked-in')).toBeVisible();
  // The arrays must have the same length, so this also shows that the cancelled attempt left no
  // log.
  expect(await backend.records('TimeLogs')).toMatchObject([{ LogType: false }, { UserId: userId, LogType: true }]);
});

test('a counter left alone locks, and stays locked', async ({ page, backend, signIn, pinPad, till }) => {
  await changeStoreUser(backend, 'cashier', { TimeOutSecs: 5 });
  // Installed before the application loads, so that its timers run on the clock that the test
  // moves forward.
  await page.clock.install();
  await signIn({ as: 'cashier' });
  await till.cart.scan(LINT_ROLLER);
  await till.cart.scan(GARMENT_BAG);
  await expect(till.cart.lines).toHaveCount(2);

  // Passes the limit of 5 seconds and brings up the warning. The next 10 seconds go unanswered and
  // lock the counter.
  await page.clock.runFor(6500);
  await expect(page.getByText(WARNING)).toBeVisible();
  await page.clock.runFor(10_000);
  await expect(pinPad.root).toBeVisible();
  // Half a minute more on the locked pad must neither open it nor start another warning.
  await page.clock.runFor(30_000);
  await expect(pinPad.root).toBeVisible();
  await expect(page.getByText(WARNING)).toBeHidden();

  // Someone other than the cashier unlocks the counter, and the two scanned lines are still in the
  // cart.
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.cart.lines).toHaveCount(2);
});

// Starts on the tools page, so that the cart's URL at the end can only come from the choice in the
// menu.
test('the menu starts another kind of sale from any page', async ({ page, signIn, shell }) => {
  await signIn({ at: 'tools' });
  await shell.menu.getByRole('button', { name: 'New ...' }).click();
  await page.getByRole('menuitemradio', { name: 'New quote' }).click();
  await expect(shell.toast('Creating new Quote. Add items to continue.')).toBeVisible();
  await expect(page).toHaveURL('/app/transact/cart');
  await expect(shell.menu).toContainText('quote');
});

test('unseen replies wait behind the bell, each once', async ({ page, backend, signIn, pinPad, shell }) => {
  await backend.add('QueuedTextMessages', { Direction: 1, Sender: 'Alice', Copy: 'On my way' });
  await signIn({ at: 'tools' });
  await shell.switchUser();
  await pinPad.enter(backend.users.manager.pin);
  // Each of the two users has asked for the replies once. Waiting for both answers matters,
  // because a reply counted twice would show only after the second.
  await expect.poll(() => backend.calls('TextReplies/unseen')).toMatchObject([{ outcome: 200 }, { outcome: 200 }]);
  await page.getByRole('button', { name: 'Notifications: 1' }).click();
  await page.getByRole('menuitem', { name: 'Text message replies' }).click();
  await expect(page.getByRole('dialog')).toContainText('Alice');
});

test.describe('a store with one user', () => {
  test.use({ company: { staff: ['owner'] } });

  test('needs no pad when that user has no PIN', async ({ page, backend, signIn, shell }) => {
    // The session names no wanted page when it starts at the pad, so the page reached below comes
    // from DefaultPage.
    await changeStoreUser(backend, 'owner', { Pin: '', DefaultPage: 'tools' });
    await signIn({ at: 'pin' });
    await expect(page).toHaveURL('/app/tools/menu');
    await expect(shell.toolbar.getByRole('button', { name: 'Switch user' })).toBeHidden();
  });
});

test.describe('a company with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('switches register and store', async ({ page, backend, signIn, pinPad, shell, till }) => {
    // Skips the first register, which is the one in use after signing in.
    const [, register] = await backend.records<{ RegisterId: string; Name: string }>('Registers');
    const [, store] = await backend.records<{ StoreId: string; Name: string }>('Stores');
    const { ContactId } = await backend.record('Contacts', 'Ben Carter');
    // The default customer makes the switch visible in the cart: Ben Carter appears with this
    // register and must be gone in the other store.
    await backend.patch('Registers', register.Name, { DefaultCustomerId: ContactId });
    await signIn();
    await till.cart.scan(LINT_ROLLER);
    await expect(till.cart.lines).toHaveCount(1);

    await shell.choose('Switch register', register.Name);
    await expect(shell.toast(`Register "${register.Name}" has been activated`)).toBeVisible();
    // The value is polled because it may be written after the toast has come up.
    await expect.poll(() => sessionValue(page, LocalKey.CurrentRegisterId)).toBe(register.RegisterId);
    await expect(till.cart.customer).toContainText('Ben Carter');

    await shell.choose('Switch store', store.Name);
    await expect(pinPad.root).toContainText(store.Name);
    // By the time the pad names the new store, its id must already be in the session.
    expect(await sessionValue(page, LocalKey.StoreId)).toBe(store.StoreId);
    await pinPad.enter(backend.users.cashier.pin);
    await expect(shell.toolbar).toContainText(store.Name);
    // Waits for the new store's items, since an earlier scan might not find its own.
    await expect(till.grid.tiles).not.toHaveCount(0);
    await till.cart.scan(GARMENT_BAG);
    // A list with one pattern allows exactly one line, so the lint roller from the first store has
    // not come along.
    await expect(till.cart.lines).toHaveText([/Garment bag/]);
    await expect(till.cart.pane).not.toContainText('Ben Carter');

    // As another window does, or the next morning.
    await page.reload();
    await pinPad.enter(backend.users.cashier.pin);
    await expect(shell.toolbar).toContainText(store.Name);
    const [{ Name: ownStore }] = await backend.records<{ Name: string }>('Stores');
    await shell.choose('Switch store', ownStore);
    await expect(pinPad.root).toContainText(ownStore);
    await pinPad.enter(backend.users.cashier.pin);
    // Back in the first store, the register chosen earlier is active again, not the store's first
    // one.
    await expect(shell.toolbar, 'the register of this device').toContainText(register.Name);
  });

  test('whoever leaves a store with unsent sales hears of them', async ({
    page,
    backend,
    signIn,
    pinPad,
    shell,
    till,
  }) => {
    const [, store] = await backend.records<{ StoreId: string; Name: string }>('Stores');
    await signIn();
    // Goes down before the sale, so that the sale has to wait on the device.
    await backend.goDown();
    await expect(shell.offlineBanner).toBeVisible();
    await till.cart.scan(LINT_ROLLER);
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.finish();
    await shell.choose('Log out');
    await expect(page.getByRole('dialog')).toContainText('nobody can log in');
    await shell.answer('Yes, log out');
    // A second dialog follows the first answer, and the last one in the page is the newest.
    await expect(page.getByRole('dialog').last()).toContainText('1 unsent sale(s)');
    await shell.answer('Stay');

    // Refuses only the requests that send sales and passes on all others. The back-end counts as
    // reachable again while the sale stays unsent, which is what the question below depends on.
    await page.route('**/proxy/route', (route) =>
      route.request().postData()?.includes('Transactions/UpdateMulti')
        ? route.fulfill({ status: 503 })
        : route.fallback(),
    );
    await backend.comeBack();
    // The application has to notice by itself that the back-end answers again, hence the longer
    // wait.
    await expect(shell.offlineBanner).toBeHidden({ timeout: 30_000 });
    await shell.choose('Switch store', store.Name);
    await shell.answer('Stay');
    // Staying must end the matter on the device, before a switch has been asked of the back-end.
    expect(await backend.calls('jwt/SwitchStore')).toEqual([]);
    await shell.choose('Switch store', store.Name);
    await shell.answer('Leave anyway');
    await expect(pinPad.root).toContainText(store.Name);
  });

  test("a log-in to the other store after an outage does not find the first store's sale", async ({
    backend,
    signIn,
    startPage,
    pinPad,
    shell,
    till,
  }) => {
    const [, store] = await backend.records<{ Name: string }>('Stores');
    await signIn();
    await till.cart.scan(LINT_ROLLER);
    await expect(till.cart.lines).toHaveCount(1);
    // The network stays, so that no event tells the log-in page when the back-end is there again.
    await backend.goDown();
    await expect(shell.offlineBanner).toBeVisible();
    await shell.choose('Log out');
    await shell.answer('Yes, log out');
    // The log-out has to be complete while the back-end is still down, so its return comes only
    // after the log-in page is shown.
    await expect(startPage.nameField).toBeVisible();
    await backend.comeBack();
    await startPage.logIn(backend);
    await startPage.selectStore(store.Name);
    await pinPad.enter(backend.users.owner.pin);
    await expect(till.grid.tiles).not.toHaveCount(0);
    await till.cart.scan(GARMENT_BAG);
    // Exactly one line, so the lint roller scanned before the outage is not in this store's cart.
    await expect(till.cart.lines).toHaveText([/Garment bag/]);
  });
});

// The width is part of the title because Playwright wants each title in a file to be unique.
for (const width of [375, 768, 1280]) {
  test(`the way in and the frame fit ${width} px and are accessible`, async ({
    page,
    backend,
    signIn,
    startPage,
    pinPad,
    shell,
  }) => {
    // The accessibility check goes first, as it waits until the page is drawn. After that the root
    // may be no wider than the window: content of 390 px would fail at 375.
    const check = async () => {
      await expectAccessible(page);
      expect(await page.locator('#appcontainer').evaluate((root) => root.scrollWidth)).toBe(width);
    };
    // Set before the first page loads, so that it is laid out for this width from the start.
    await page.setViewportSize({ width, height: 800 });
    await page.goto('/app/start');
    await expect(startPage.nameField).toBeFocused();
    await check();
    await signIn({ at: 'pin' });
    await expect(pinPad.root).toBeVisible();
    await check();
    await pinPad.enter(backend.users.owner.pin);
    await shell.waitUntilOpen();
    await shell.open('Tools');
    await expect(page.getByRole('heading', { name: 'Tools', exact: true })).toBeVisible();
    // Only the widest window shows the menu all the time. At 375 and 768 px the same line demands
    // that it is hidden.
    await expect(shell.menu).toBeVisible({ visible: width === 1280 });
    await check();
  });
}
