/*
 * Drives the running kiosk through its time-outs, its exit pad, the store's own HTML and its
 * on-screen keyboard. Two journeys run on the merged desktop fixtures, which also let the first
 * one read the commands that the page sends to its desktop window. That first journey moves a fake
 * clock forward instead of waiting. Settings are changed before the kiosk is started, so that it
 * opens with them.
 */
import { mergeTests } from '@playwright/test';
import { test as desktopTest } from '../../desktop/fixtures';
import { expectAccessible } from '../../screen-checks';
import { changeSettings, expect, storedSettings, test } from './fixtures';

const onDesktop = mergeTests(desktopTest, test);

/** The shell opens its page before the journey begins, and a clock set up later could not stop that page's timers. */
const onDesktopWithClock = onDesktop.extend({
  context: async ({ context }, use) => {
    await context.clock.install();
    await use(context);
  },
});

onDesktopWithClock(
  'the kiosk hides the till, times out, and is left only with the gesture and the PIN @main',
  async ({ page, desktop, kiosk, shell, startKiosk }) => {
    // A function, because the list grows: each check below reads the commands sent up to that
    // moment.
    const switches = () => desktop.createdWindows[0].commands.filter((command) => command.startsWith('kiosk'));
    await startKiosk();
    // One narrow and one wide size, so that a change of layout has had its chance to bring back
    // the toolbar or the menu. The command list must still hold a single entry afterwards.
    await page.setViewportSize({ width: 900, height: 800 });
    await page.setViewportSize({ width: 1400, height: 800 });
    await expectAccessible(page);
    await expect(shell.toolbar).toBeHidden();
    await expect(shell.menu).toBeHidden();
    expect(switches()).toEqual(['kiosk true']);

    await kiosk.press('Check-In');
    await kiosk.type('Phone', '04');
    await kiosk.keyboard.getByRole('button', { name: '7' }).dblclick();
    await expect(kiosk.box('Phone'), 'a key repeats').toHaveText('0477');
    // After 40 seconds without a touch the countdown shows, and 10 more end the visit. Check-In
    // can then be pressed again, and the empty box proves that the digits 0477 did not stay for
    // the next customer.
    await page.clock.fastForward(40_000);
    await expect(page.getByRole('timer')).toHaveText(/Timing out in \d+ second/);
    await page.clock.fastForward(10_000);
    await kiosk.press('Check-In');
    await expect(kiosk.box('Phone')).toHaveText('');
    await expect(page.getByRole('timer')).toBeHidden();

    // Ten taps on a blank spot put the exit pad in place of the Phone box. A wrong PIN leads back
    // to that box, with the till still hidden.
    await kiosk.tapBlank(10);
    await expect(kiosk.box('Phone')).toBeHidden();
    await kiosk.type('Pin', '1111');
    await kiosk.press('OK');
    await expect(kiosk.box('Phone')).toBeVisible();
    await expect(shell.toolbar).toBeHidden();

    await kiosk.tapBlank(10);
    await expect(kiosk.exitPad).toBeVisible();
    // A pad that nobody uses goes away by itself within 15 seconds.
    await page.clock.fastForward(15_000);
    await expect(kiosk.exitPad).toBeHidden();

    await kiosk.tapBlank(10);
    await kiosk.type('Pin', '02468');
    await kiosk.press('OK');
    await expect(page).toHaveURL('/app/tools/kiosk');
    await expect(shell.menu).toBeVisible();
    expect(switches()).toEqual(['kiosk true', 'kiosk false']);

    // Entering full screen and then starting the kiosk may add one command between them, not two.
    await shell.choose('Enter full screen');
    await kiosk.start();
    expect(switches(), 'a device in full screen stays so').toEqual(['kiosk true', 'kiosk false', 'kiosk true']);
  },
);

test('the store’s HTML neither runs nor leads away, and a page with nothing in hand leads to the menu', async ({
  page,
  backend,
  kiosk,
  shell,
  startKiosk,
}) => {
  // A link that is followed would leave the kiosk and make the next press fail. The image has no
  // valid source, so its handler would run if the attribute were kept.
  const hostile = (text: string) =>
    `<a href="/help/faq">${text}</a><img src="x" onerror="throw new Error('ran')"><script>throw new Error('ran')</script>`;
  const [{ pageId }] = (await storedSettings(backend)).pages;
  // The first stored page keeps its ID and gets new content. Object.assign is there for the types:
  // StoredSettings knows a page by its pageId alone, and a plain literal with content would be
  // refused as having an excess property.
  await changeSettings(backend, {
    menuPageContent: hostile('Menu'),
    checkinSearchHeader: hostile('Header'),
    terms: hostile('Small print'),
    pages: [Object.assign({ pageId }, { content: hostile('Page') })],
  });
  await startKiosk();
  const tapLink = (name: string) => page.getByRole('link', { name }).click();
  await tapLink('Menu');
  await kiosk.press('Check-In');
  await tapLink('Header');
  await kiosk.type('Phone', '1');
  await kiosk.press('Continue');
  await kiosk.type('Full name', 'Al');
  await kiosk.press('terms and conditions');
  await tapLink('Small print');
  await kiosk.press('Close');
  await kiosk.acceptAndCheckIn();
  await tapLink('Page');
  await expect(page.locator('kiosk script, kiosk [onerror]')).toHaveCount(0);
  await kiosk.goHome();

  // Going home has ended the visit, so these two routes find neither an order nor a customer and
  // must fall back to the menu.
  for (const route of ['transaction', 'customerinfo']) {
    await shell.goTo(`tools/kiosk/${route}`);
    await expect(page).toHaveURL('/app/tools/kiosk/menu');
  }
});

onDesktop(
  'the largest keyboards leave the boxes in view on a tablet, either way up',
  async ({ page, backend, kiosk, startKiosk }) => {
    await changeSettings(backend, { keyboard: 'ABC', alphaNumbericKeyboardZoom: 2, numbericKeyboardZoom: 2 });
    await startKiosk();
    await kiosk.press('Collection');
    // In this layout the letters follow the digits in alphabetical order, which shows that the
    // setting was taken up before anything is measured.
    await expect(kiosk.keyboard).toHaveText(/0\s*a\s*b\s*c/);
    for (const size of [
      { width: 1024, height: 768 },
      { width: 768, height: 1024 },
    ]) {
      await page.setViewportSize(size);
      // Two sizes and two boxes make four rounds. A ratio of 1 asks for the whole element, so a
      // keyboard that covers even an edge of the box or of Search fails.
      for (const name of ['Enter order number', 'Phone']) {
        await kiosk.type(name, '1');
        await expect(kiosk.keyboard).toBeInViewport({ ratio: 1 });
        await expect(kiosk.box(name)).toBeInViewport({ ratio: 1 });
        await expect(page.getByRole('button', { name: 'Search' })).toBeInViewport({ ratio: 1 });
      }
    }
    await expectAccessible(page);
  },
);
