import { expect, type Page } from '@playwright/test';

/** Runs in the page. */
async function countFilesNotKept(): Promise<number> {
  // Asked past the worker, which would know the page by this request.
  const manifest = (await (await fetch('/ngsw.json?ngsw-bypass')).json()) as { assetGroups: { urls: string[] }[] };
  const kept = await Promise.all(manifest.assetGroups[0].urls.map((url) => caches.match(url)));
  return kept.filter((file) => !file).length;
}

/** The journey must allow service workers. */
export function waitUntilApplicationIsKept(page: Page): Promise<void> {
  return expect.poll(() => page.evaluate(countFilesNotKept), { timeout: 90_000 }).toBe(0);
}
