import type { Locator, Page } from '@playwright/test';

/** An entry of an open menu, also where one of several is the current one. */
export function menuEntry(page: Page, name: string | RegExp, { exact = true } = {}): Locator {
  return page.getByRole('menuitem', { name, exact }).or(page.getByRole('menuitemradio', { name, exact }));
}
