import { defineConfig } from '@playwright/test';
import { chromiumLaunchOptions } from './scripts/chromium';

// A run that goes over midnight would look for yesterday's orders under "today". Late at night it moves to where it is noon.
const now = new Date();
if (now.getHours() >= 22) {
  const hoursWest = now.getUTCHours() - 12;
  process.env.TZ = `Etc/GMT${hoursWest < 0 ? '' : '+'}${hoursWest}`;
}

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.journey.ts',
  globalSetup: './e2e/global-setup.ts',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  workers: Number(process.env.JOURNEY_WORKERS) || '50%',
  timeout: 120_000,
  expect: { timeout: 15_000 },
  reporter: 'list',
  use: {
    launchOptions: chromiumLaunchOptions(),
    viewport: { width: 1280, height: 800 },
    actionTimeout: 15_000,
    reducedMotion: 'reduce',
    screenshot: 'only-on-failure',
    // It would copy the whole application for every journey. Those that reload offline allow it.
    serviceWorkers: 'block',
  },
});
