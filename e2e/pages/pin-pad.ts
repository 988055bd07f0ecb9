import type { Locator, Page } from '@playwright/test';
import { liftFinger } from '../deliberate-presses';

export class PinPad {
  readonly root: Locator;

  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.root = page.getByRole('region', { name: 'PIN pad' });
  }

  async enter(pin: string): Promise<void> {
    await this.root.waitFor();
    // The first digit may lie where a dialog was just answered, and a PIN with a digit too few or too many is refused.
    await liftFinger(this.#page);
    for (const name of [...pin, 'OK']) await this.root.getByRole('button', { name, exact: true }).click();
  }
}
