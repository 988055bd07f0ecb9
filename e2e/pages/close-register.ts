/*
 * Finds the parts of the register's closing screen, with one row for each payment method, and
 * enters counted cash through a row's breakup dialog.
 */
import type { Locator, Page } from '@playwright/test';

export class CloseRegisterPage {
  readonly root: Locator;
  readonly notes: Locator;
  readonly closeButton: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.root = page.locator('close-register');
    this.notes = this.root.getByLabel('Notes');
    this.closeButton = this.button('Close register');
  }

  button(name: string): Locator {
    return this.root.getByRole('button', { name, exact: true });
  }

  row(method: string): Locator {
    return this.root.getByRole('group', { name: method, exact: true });
  }

  actual(method: string): Locator {
    return this.row(method).getByLabel('Actual');
  }

  /** How many there are of each denomination: `{ 50: 3, 0.5: 2 }`. */
  async countBreakups(method: string, counts: Record<string, number>): Promise<void> {
    await this.row(method).getByRole('button', { name: 'Breakups' }).click();
    const dialog = this.#page.getByRole('dialog', { name: `${method} breakup` });
    // Labels are matched exactly, since "5" would otherwise also find "50" and "0.5". Each count
    // has its own field, so the order of the entries does not matter.
    for (const [denomination, count] of Object.entries(counts))
      await dialog.getByLabel(denomination, { exact: true }).fill(String(count));
    await this.#page.keyboard.press('Enter');
    // Later steps would otherwise meet the dialog still open.
    await dialog.waitFor({ state: 'detached' });
  }
}
