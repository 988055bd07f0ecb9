import { createTestCompany, type TestCompany } from '@backend/testing/controls-client';
import type { CompanyOptions } from '@backend/testing/controls-types';
import { test as base, expect, type Page } from '@playwright/test';
import { type BackendProcess, spawnBackend } from '../scripts/backend-process';
import { LOCAL_BUILD } from '../scripts/local-build';
import { pressDeliberately } from './deliberate-presses';
import { History } from './pages/history';
import { PinPad } from './pages/pin-pad';
import { Shell } from './pages/shell';
import { StartPage } from './pages/start-page';
import { Till } from './pages/till';
import { localDataStart, seedSession, type SignInOptions } from './session';

/** The lock that a new user gets. A journey that is about something slower switches it off. */
const NEW_USER_TIME_OUT_SECS = 30;

interface JourneyFixtures {
  /** Varies the journey's company: `test.use({ company: { stores: 2 } })`. */
  company: CompanyOptions;
  /** The journey's own company in the local back-end: its records, its calls and its faults. */
  backend: TestCompany;
  /** Opens a page as a store user, on a trusted device, without typing: `signIn({ as: 'cashier', at: 'tools' })`. */
  signIn: (options?: SignInOptions & { on?: Page }) => Promise<void>;
  /** A browser on another device of the company, with no session yet: `signIn({ on: otherDevice })`. */
  otherDevice: Page;
  startPage: StartPage;
  pinPad: PinPad;
  shell: Shell;
  history: History;
  till: Till;
}

interface WorkerFixtures {
  /** Where the shop is, and whoever checks it: a journey abroad works out its days once it runs. The machine's zone unless set. */
  shopZone: string | undefined;
  server: BackendProcess;
}

/** What every journey starts from. An area adds its page objects with `test.extend`. */
export const test = base.extend<JourneyFixtures, WorkerFixtures>({
  shopZone: [undefined, { option: true, scope: 'worker' }],

  server: [
    async ({ shopZone }, use) => {
      if (shopZone) process.env['TZ'] = shopZone;
      const server = await spawnBackend({ STATIC_DIR: LOCAL_BUILD });
      await use(server);
      await server.stop();
    },
    { scope: 'worker', timeout: 60_000 },
  ],

  browser: [
    async ({ browser }, use) => {
      browser.on('context', pressDeliberately);
      await use(browser);
    },
    { scope: 'worker' },
  ],

  baseURL: ({ server }, use) => use(server.url),

  /** Half of the journeys, always the same ones, meet what moves. */
  reducedMotion: ({ reducedMotion }, use, { title }) => use(title.length % 2 ? reducedMotion : 'no-preference'),

  company: [{}, { option: true }],

  backend: async ({ server, company }, use) => {
    const backend = await createTestCompany(server.url, { timeOutSecs: NEW_USER_TIME_OUT_SECS, ...company });
    await use(backend);
    expect(await backend.unknownPaths(), 'calls that the back-end does not know').toEqual([]);
  },

  context: async ({ context, backend }, use) => {
    const errors: string[] = [];
    context.on('weberror', (event) => errors.push(event.error().stack ?? event.error().message));
    await context.addCookies([backend.cookie]);
    await use(context);
    expect(errors, 'errors in the page').toEqual([]);
  },

  signIn: ({ page, backend }, use) =>
    use(async ({ on: device = page, ...options } = {}) => {
      await seedSession(device, backend, options);
      const started = localDataStart(device);
      await device.goto('/app/pin');
      await started;
      if (options.at !== 'pin') await new Shell(device).waitUntilOpen();
    }),

  otherDevice: async ({ browser, baseURL, backend }, use) => {
    const context = await browser.newContext({ baseURL, serviceWorkers: 'block' });
    await context.addCookies([backend.cookie]);
    await use(await context.newPage());
    await context.close();
  },

  startPage: ({ page }, use) => use(new StartPage(page)),
  history: ({ page }, use) => use(new History(page)),
  pinPad: ({ page }, use) => use(new PinPad(page)),
  shell: ({ page }, use) => use(new Shell(page)),
  till: ({ page }, use) => use(new Till(page)),
});

export { expect };
