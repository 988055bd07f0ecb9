import { defineConfig } from '@playwright/test';
import { chromiumLaunchOptions } from './scripts/chromium';

const hourIn = (timeZone: string) =>
  Number(new Intl.DateTimeFormat('en', { timeZone, hour: 'numeric', hourCycle: 'h23' }).format());

/** A run that goes over midnight would look for yesterday's orders under "today". Late at night it moves to where it is noon. */
function awake(zone: string): string {
  const hoursWest = new Date().getUTCHours() - 12;
  return hourIn(zone) < 22 ? zone : `Etc/GMT${hoursWest < 0 ? '' : '+'}${hoursWest}`;
}

process.env.TZ = awake(Intl.DateTimeFormat().resolvedOptions().timeZone);

export default defineConfig<object, { shopZone: string | undefined }>({
  testDir: 'e2e',
  testMatch: '**/*.journey.ts',
  globalSetup: './e2e/global-setup.ts',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  retries: process.env.CI ? 1 : 0,
  workers: Number(process.env.JOURNEY_WORKERS) || '50%',
  timeout: 120_000,
  expect: { timeout: 8000 },
  reporter: 'list',
  projects: [
    { name: 'here' },
    // Journeys marked @abroad: what is shown and stored is the same as at the counter.
    {
      name: 'from Los Angeles',
      grep: /@abroad/,
      use: { shopZone: awake('America/New_York'), timezoneId: 'America/Los_Angeles' },
    },
    {
      name: 'from London',
      grep: /@abroad/,
      use: { shopZone: awake('Australia/Sydney'), timezoneId: 'Europe/London' },
    },
  ],
  use: {
    launchOptions: chromiumLaunchOptions(),
    viewport: { width: 1280, height: 800 },
    actionTimeout: 8000,
    reducedMotion: 'reduce',
    screenshot: 'only-on-failure',
    // It would copy the whole application for every journey. Those that reload offline allow it.
    serviceWorkers: 'block',
  },
});
