/*
 * Tests what surrounds the pages: the menu during an edit, the progress bar, full screen and
 * theme, the notification bell, the install prompt, and two windows on one device. The tests are
 * independent of each other. Where one needs special data it changes the back-end before signing
 * in, so that the application finds it at the start.
 */
import { expect, test } from '../fixtures';
import { TransactionDialog } from '../pages/transaction-dialog';
import { expectAccessible } from '../screen-checks';
import { changeStoreUser, seedSession } from '../session';

test('the sale entry names the order that is being edited, and cancels the edit', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice Morgan');
  await dialog.choose('Edit');
  await expect(till.cart.lines).toHaveCount(1);
  // Any digit will do, as the test does not know the number the order was given.
  await expect(shell.menuEntry('Edit')).toContainText(/\d/);
  await expect(shell.menu.getByRole('button', { name: 'New ...' })).toBeHidden();

  await shell.menu.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling also has to empty the cart, or the lines of the order would be left behind as a new
  // sale.
  await expect(till.cart.lines).toHaveCount(0);
  await expect(shell.menuEntry('Edit')).toBeHidden();
});

test('a page that is slow to load shows progress', async ({ page, signIn, shell }) => {
  const progress = page.getByRole('progressbar', { name: 'Opening the page' });
  // Holds back the script chunks until resolve is called; without it the bar could come and go
  // before the test looks. The route is set after sign-in, so the start itself is not held up.
  const release = Promise.withResolvers<void>();
  await signIn({ at: 'tools' });
  await page.route('**/chunk-*.js', (route) => release.promise.then(() => route.fallback()));
  await shell.open('Settings');
  await expect(progress).toBeVisible();
  release.resolve();
  await expect(progress).toBeHidden();
});

test('the toolbar goes to full screen and back, and keeps a theme', async ({ page, signIn, shell }) => {
  // Reduced to a boolean because a DOM element cannot be handed back from the page. It is polled,
  // as the browser changes to full screen with a delay.
  const isFullScreen = () => page.evaluate(() => !!document.fullscreenElement);
  await signIn({ at: 'tools' });
  await shell.choose('Enter full screen');
  await expect.poll(isFullScreen).toBe(true);
  await shell.choose('Exit full screen');
  await expect.poll(isFullScreen).toBe(false);

  await shell.toolbar.getByRole('button', { name: 'Change theme' }).click();
  await page.getByRole('radio', { name: 'Teal' }).click();
  await page.getByLabel('Light or dark').getByRole('radio', { name: 'Dark' }).click();
  await expect(page.locator('.dark-teal').first()).toBeAttached();
  // Signs in a second time without touching the theme again, so the class can only come from what
  // was kept.
  await signIn({ at: 'tools' });
  await expect(page.locator('.dark-teal').first()).toBeAttached();
});

test('a store without items is told how to begin, and where the guide is', async ({
  page,
  backend,
  signIn,
  pinPad,
}) => {
  await backend.call('DELETE', 'Items/DeleteAll');
  // The owner's own start page is set to the dashboard, yet with no items the cart is expected
  // after the PIN.
  await changeStoreUser(backend, 'owner', { DefaultPage: 'dashboard' });
  await signIn({ at: 'pin' });
  await pinPad.enter(backend.users.owner.pin);
  await expect(page).toHaveURL('/app/transact/cart');

  // The bell must show its count before the accessibility check runs, or the check would look at a
  // different state.
  await page.getByRole('button', { name: 'Notifications: 1' }).waitFor();
  await expectAccessible(page, 'notification-bell');
  await page.getByRole('button', { name: 'Notifications: 1' }).click();
  await page.getByRole('menuitem', { name: 'Your setup is incomplete' }).click();
  await expect(page.getByRole('dialog')).toContainText('No products or service added.');
  await expect(page.getByRole('dialog').getByRole('link')).toHaveAttribute('href', /\/help\/settings-items$/);
});

test("the browser's install prompt waits behind a toast", async ({ page, signIn, shell }) => {
  await signIn({ at: 'tools' });
  // Not awaited here: the promise resolves when the application calls prompt, which happens after
  // the click on Install below. Awaiting it at once would hang the test.
  const prompted = page.evaluate(
    () =>
      new Promise((resolve) => {
        // Has to be cancelable, since otherwise preventDefault has no effect and defaultPrevented
        // stays false. A true result thus shows both that the browser's own prompt was held back
        // and that it was asked for later.
        const offer = new Event('beforeinstallprompt', { cancelable: true });
        dispatchEvent(Object.assign(offer, { prompt: () => resolve(offer.defaultPrevented) }));
      }),
  );
  await shell.toast('Would you like to add a shortcut').getByRole('button', { name: 'Install' }).click();
  expect(await prompted).toBe(true);
});

test.describe('a device with two windows', () => {
  test.use({ company: { stores: 2 } });

  test('follows the other window into its store', async ({ page, context, backend, signIn, pinPad }) => {
    const [, store] = await backend.records<{ StoreId: string; Name: string }>('Stores');
    await signIn({ at: 'tools' });
    // A page of the same context shares its storage with the first one, so the session written
    // here is what the first window finds. The focus event is then sent by hand to make that
    // window look.
    await seedSession(await context.newPage(), backend, { at: 'pin', storeId: store.StoreId });
    await page.evaluate(() => dispatchEvent(new Event('focus')));
    await expect(pinPad.root).toContainText(store.Name);
  });
});
