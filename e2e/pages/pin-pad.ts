/*
 * Enters a PIN by clicking one button per character and then OK, so "12" clicks 1, 2, OK.
 */
import type { Locator, Page } from '@playwright/test';

export class PinPad {
  readonly root: Locator;

  constructor(page: Page) {
    this.root = page.getByRole('region', { name: 'PIN pad' });
  }

  async enter(pin: string): Promise<void> {
    for (const key of [...pin, 'OK']) await this.root.getByRole('button', { name: key, exact: true }).click();
  }
}
