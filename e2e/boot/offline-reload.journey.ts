import { expect, test } from '../fixtures';

test.use({ serviceWorkers: 'allow' });

/** Runs in the page. */
async function countFilesNotKept(): Promise<number> {
  const manifest = (await (await fetch('/ngsw.json')).json()) as { assetGroups: { urls: string[] }[] };
  const kept = await Promise.all(manifest.assetGroups[0].urls.map((url) => caches.match(url)));
  return kept.filter((file) => !file).length;
}

test('the application loads with no network, and a call to the back-end fails as such', async ({ page, context }) => {
  await page.goto('/no/such/page');
  await expect(page).toHaveTitle(/^Vendaro /);
  await expect.poll(() => page.evaluate(countFilesNotKept), { timeout: 90_000 }).toBe(0);

  await context.setOffline(true);
  await page.goto('/nor/this/one');

  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  await expect(page.evaluate(() => fetch('/proxy/route', { method: 'POST' }))).rejects.toThrow('Failed to fetch');
});
