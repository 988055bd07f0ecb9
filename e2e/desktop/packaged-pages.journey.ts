/*
 * Bundles the desktop build into the test's output folder and runs the shell on it from file
 * addresses, with web requests aborted, so the pages must boot from what lies on disk. Page
 * errors, policy messages and failed file requests gather in one list from before the shell
 * starts, and it must still be empty after a route change and a reload. The last step breaks the
 * policy on purpose, so it has to follow that check.
 */
import { expect, test } from '@playwright/test';
import { existsSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { bundlePages } from '../../app/bundle';
import { chromiumLaunchOptions } from '../../scripts/chromium';
import { run } from '../../scripts/run';
import { ChromiumHost } from './chromium-host';

/** `npm run test:all` has just built it. On its own, this journey builds it only when it is missing. */
const DESKTOP_BUILD = 'dist/desktop';

// Electron lets a local page read its neighbours; a browser does so only when asked.
const { args = [], ...launch } = chromiumLaunchOptions();
test.use({ launchOptions: { ...launch, args: [...args, '--allow-file-access-from-files'] } });

test('the desktop build boots from its files, routes and loads lazily, under its policy', async ({
  page,
}, testInfo) => {
  test.slow();
  if (!existsSync(DESKTOP_BUILD)) expect(await run('npm run -s build:desktop')).toBe(true);
  await bundlePages(DESKTOP_BUILD, testInfo.outputPath('www'));
  const pagesUrl = `${pathToFileURL(testInfo.outputPath('www')).href}/`;

  const faults: string[] = [];
  page.on('pageerror', (error) => faults.push(error.message));
  page.on('console', (message) => message.text().includes('Content Security Policy') && faults.push(message.text()));
  page.on('requestfailed', (request) => request.failure()?.errorText.includes('FILE') && faults.push(request.url()));
  await page.context().route(/^https?:/, (route) => route.abort());
  await ChromiumHost.start(page, pagesUrl);

  await page.evaluate(() => (location.hash = '/no/such/page'));
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  // The route sits in the hash, which a reload keeps, so it must now come up from a fresh boot.
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  expect(faults).toEqual([]);

  await expect(page.addScriptTag({ content: 'document.title = "injected"' })).rejects.toThrow(
    'Content Security Policy',
  );
});
