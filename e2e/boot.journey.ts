/*
 * Opens an unknown address and checks the message, with each request's origin recorded from before
 * the page is opened.
 */
import { expect, test } from './fixtures';

test('an unknown address says so, and nothing is fetched from outside', async ({ page, baseURL }) => {
  const origins = new Set<string>();
  page.on('request', (request) => origins.add(new URL(request.url()).origin));

  await page.goto('/no/such/page');

  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  expect([...origins]).toEqual([baseURL]);
});
