/*
 * Checks that a kiosk stays open through a long day and closes when its log-in ends. The serveNext
 * fixture checks in one customer and serves as the proof of life after each disturbance: idle
 * hours, a lost line, a new release, a reload. Further tests try ways round the exit gesture, such
 * as the Back button or a second window, in a kiosk without a PIN. The last ones end the log-in
 * and expect a notice that outlives reloads, and from which the gesture leads to the log-in page.
 */
import type { Page } from '@playwright/test';
import { waitUntilApplicationIsKept } from '../../service-worker';
import { changeStoreUser } from '../../session';
import { ALICE_PHONE, changeSettings, expect, test as kioskTest } from './fixtures';

// While customers have the device, only the exit gesture and its PIN lead back to the till.

const test = kioskTest.extend<{ serveNext: () => Promise<void> }>({
  // The count lasts for the whole test, so the queue must grow by exactly one with each call: 1
  // after the first, 2 after the second. A check-in that was lost or sent twice fails at once.
  serveNext: async ({ page, backend, kiosk }, use) => {
    let served = 0;
    await use(async () => {
      // In steps: to a page whose clock runs ahead, a slow answer is none.
      await expect(async () => {
        await page.clock.runFor(5000);
        await expect(kiosk.menu).toBeVisible({ timeout: 1000 });
      }).toPass();
      await kiosk.findCustomer(ALICE_PHONE);
      await kiosk.acceptAndCheckIn();
      await expect(kiosk.heading('Thank you')).toBeVisible();
      expect(await backend.records('QueuedServiceRequests')).toHaveLength(++served);
      await kiosk.goHome();
    });
  },
});

/**
 * Makes the service worker believe in a new release. Angular's worker tells versions apart by a
 * hash of the manifest, so another timestamp is enough although no file differs. The application
 * must be kept first, or there would be no older version to update from. The notification shows
 * that the worker has found the new one.
 */
async function release(page: Page): Promise<void> {
  await waitUntilApplicationIsKept(page);
  const manifest = (await (await page.request.get('/ngsw.json')).json()) as object;
  await page.context().route(/\/ngsw\.json\?/, (route) => route.fulfill({ json: { ...manifest, timestamp: 0 } }));
  await page.evaluate(() => navigator.serviceWorker.controller?.postMessage({ action: 'CHECK_FOR_UPDATES', nonce: 1 }));
  await expect(page.getByRole('button', { name: 'Notifications: 1', includeHidden: true })).toBeAttached();
}

for (const isAlone of [false, true]) {
  test.describe(() => {
    // Spreading false adds nothing, so the team keeps the default staff.
    test.use({ company: { kiosk: true, ...(isAlone && { staff: ['owner'] }) }, serviceWorkers: 'allow' });

    test(`a kiosk serves customers all day in the shop of ${isAlone ? 'an owner without a PIN' : 'a team'}`, async ({
      page,
      backend,
      kiosk,
      shell,
      signIn,
      serveNext,
    }) => {
      test.setTimeout(300_000);
      if (isAlone) await changeStoreUser(backend, 'owner', { Pin: '' });
      // Installed before the sign-in, so that the timers of the page are under the test's control
      // from the start.
      await page.clock.install();
      await signIn({ at: 'tools/kiosk' });
      await kiosk.start();
      await serveNext();

      await test.step('nobody touches it for longer than its user may stay', async () => {
        await page.clock.runFor(120_000);
        await serveNext();
      });

      // One short break and one of twenty minutes. Check-In is pressed first, so the line fails in
      // the middle of a visit.
      for (const seconds of [8, 1200]) {
        await test.step(`the line is gone for ${seconds} seconds`, async () => {
          await kiosk.press('Check-In');
          await backend.goDown();
          // runFor lets a repeating timer fire as often as it falls due, where fastForward would
          // fire it once at most. Repeated attempts to reconnect therefore take place.
          await page.clock.runFor(1000 * seconds);
          await expect(page.getByRole('alert')).toContainText('we have no connection');
          // The customer gets the kiosk's own message, not the till's banner.
          await expect(shell.offlineBanner).toBeHidden();
          await backend.comeBack();
          await serveNext();
        });
      }

      await test.step('a new release arrives, and the page is loaded anew', async () => {
        await release(page);
        await serveNext();
        await page.reload();
        await serveNext();
        expect(await page.getByRole('dialog').count()).toBe(0);
      });

      await kiosk.leave();
      await expect(page).toHaveURL('/app/tools/kiosk');
      await expect(shell.menu).toBeVisible();
    });
  });
}

/**
 * Each way returns the window to be checked, which is a new one in a single case.
 */
const WAYS: Record<string, (page: Page) => Promise<Page>> = {
  Back: async (page) => {
    await page.goBack();
    // The second step back may find nothing to go to, or not finish in two seconds. Neither is a
    // failure, since the checks look at where the page ends up.
    await page.goBack({ timeout: 2000 }).catch(() => null);
    return page;
  },
  'a typed address': async (page) => {
    await page.goto('/app/transact/cart');
    return page;
  },
  // Both would have ended the device's log-in.
  'the address of a portal': async (page) => {
    for (const portal of ['customerapp', 'resellerapp']) await page.goto(`/${portal}`);
    return page;
  },
  'a window of its own': async (page) => {
    // A page of the same context shares its cookies and local storage, so the new window belongs
    // to the same logged-in device.
    const window = await page.context().newPage();
    await window.goto('/app');
    return window;
  },
  'the end of full screen': async (page) => {
    await page.evaluate(() => document.exitFullscreen());
    return page;
  },
};

for (const [way, go] of Object.entries(WAYS)) {
  test(`${way} does not lead out of a kiosk, even if it has no PIN`, async ({
    page,
    backend,
    kiosk,
    shell,
    signIn,
  }) => {
    await changeSettings(backend, { exitPin: '' });
    // Starting at another page of the till leaves an entry in the history for Back to return to.
    await signIn({ at: 'tools/menu' });
    await shell.visit('tools/kiosk');
    await kiosk.start();
    await kiosk.press('Check-In');
    const window = await go(page);
    await expect(window.locator('kiosk footer')).toBeVisible();
    await expect(window).toHaveURL(/tools\/kiosk\/(menu|customersearch)$/);
    await expect(window.locator('shell-toolbar').filter({ visible: true })).toHaveCount(0);
  });
}

for (const end of ['from another device', 'by itself'] as const) {
  test(`a log-in that is ended ${end} closes the kiosk, and nobody needs its PIN to log in again`, async ({
    page,
    backend,
    kiosk,
    startPage,
    startKiosk,
  }) => {
    await startKiosk();
    // Removing the device and expiring its tokens tells the kiosk nothing by itself. It finds out
    // at its next call, which findOrder brings about; the other case is announced by a published
    // event.
    if (end === 'by itself') {
      const [{ RefreshTokenId }] = await backend.records('RefreshTokens');
      await backend.call('GET', `Companies/RemoveTrustedDevice?refreshTokenId=${String(RefreshTokenId)}`);
      await backend.expireTokens();
      await kiosk.findOrder('1', ALICE_PHONE);
    } else await backend.publish('logout');
    const notice = page.getByRole('alert').filter({ hasText: 'this kiosk is closed' });
    await expect(notice).toBeVisible();
    await page.reload();
    await expect(notice).toBeVisible();
    for (const address of ['login', 'start/storeowner']) {
      await page.goto(`/app/${address}`);
      await expect(notice).toBeVisible();
    }

    // The same ten taps as for the exit pad, but no PIN is typed: the name field of the log-in
    // follows directly.
    await kiosk.tapBlank(10);
    await expect(startPage.nameField).toBeVisible();
  });
}
