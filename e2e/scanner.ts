import type { Page } from '@playwright/test';
import { scan as scanIn } from '@www/testing/scanner';

/** Types the code into whatever has the focus, as fast as a scanner. */
export async function scan(page: Page, code: string): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  await scanIn(browser, code);
  await browser.detach();
}
