import { expect, type Locator, type Page } from '@playwright/test';

/** The page that follows a saved sale. */
export class SummaryPage {
  readonly title: Locator;
  readonly totals: Locator;
  readonly actions: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.title = page.getByRole('heading', { name: /^Summary of/ });
    this.totals = page.getByRole('region', { name: 'Totals' });
    this.actions = page.getByRole('region', { name: 'Actions' });
  }

  /** The switch of an automated action. */
  action(name: string): Locator {
    return this.actions.getByRole('switch', { name });
  }

  /** Presses a button of the transaction menu. */
  choose(name: string): Promise<void> {
    return this.actions.getByRole('button', { name, exact: true }).click();
  }

  /** With change to give, the message that says so is left open over the cart. */
  async finish(): Promise<void> {
    await this.#page.getByRole('button', { name: 'Finish' }).click();
    await expect(this.#page).toHaveURL(/transact\/cart/);
  }
}
