import type { Page } from '@playwright/test';
import { typeLikeScanner } from '@www/testing/scanner';

/** Types the code into whatever has the focus, as fast as a scanner. */
export async function scan(page: Page, code: string): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  await typeLikeScanner(browser, `${code}\n`);
  await browser.detach();
}
