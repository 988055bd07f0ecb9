import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { chromiumLaunchOptions } from './scripts/chromium.ts';

/** Read by `ng test`. */
export default defineConfig({
  test: {
    globalSetup: `${import.meta.dirname}/scripts/browser-test-setup.ts`,
    testTimeout: 30_000,
    // What is waited for may first have to load lazily, and then reach the back-end.
    expect: { poll: { timeout: 15_000 } },
    maxWorkers: 4,
    retry: process.env.CI ? 1 : 0,
    silent: 'passed-only',
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      provider: playwright({ launchOptions: chromiumLaunchOptions() }),
      instances: [{ browser: 'chromium' }],
      viewport: { width: 1280, height: 800 },
    },
  },
});
