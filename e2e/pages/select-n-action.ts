import type { Locator, Page } from '@playwright/test';
import { Shell } from './shell';

export class SelectNActionPage {
  readonly rows: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.rows = page.getByRole('list', { name: 'Scanned transactions' }).getByRole('listitem');
  }

  /** Opens the page, chooses these actions and goes to the last step. The method is asked for at each scan. */
  async begin(...actions: (string | RegExp)[]): Promise<void> {
    await new Shell(this.#page).goTo('transactionhistory/selectnaction');
    for (const action of actions) await this.press(action);
    await this.step('Start action');
  }

  press(name: string | RegExp): Promise<void> {
    return this.#page.getByRole('button', { name }).click();
  }

  step(name: string): Promise<void> {
    return this.#page.locator('mat-step-header').filter({ hasText: name }).click();
  }

  async scan(text: string): Promise<void> {
    const box = this.#page.getByRole('combobox', { name: 'Scan or search a transaction' });
    // Its step may still be opening.
    await (await box.elementHandle())?.waitForElementState('stable');
    await box.fill(text);
    await box.press('Enter');
  }
}
