import { expect, test } from '../fixtures';
import { waitUntilApplicationIsKept } from '../service-worker';

test.use({ serviceWorkers: 'allow' });

test('the application loads with no network, and a call to the back-end fails as such', async ({ page, context }) => {
  await page.goto('/no/such/page');
  await expect(page).toHaveTitle(/^Vendaro /);
  await waitUntilApplicationIsKept(page);

  await context.setOffline(true);
  await page.goto('/nor/this/one');

  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  await expect(page.evaluate(() => fetch('/proxy/route', { method: 'POST' }))).rejects.toThrow('Failed to fetch');
});
