import type { Locator, Page } from '@playwright/test';
import { Shell } from './shell';
import { TransactionsList } from './transactions-list';

/** The transaction history: its box, its tabs and the list of the tab on show. */
export class History {
  readonly list: TransactionsList;
  readonly box: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.list = new TransactionsList(page.locator('transaction-history-page'));
    this.box = page.locator('transaction-history-page > .app-bar').getByRole('combobox');
  }

  /** Lands on today's transactions. */
  async open(): Promise<void> {
    await new Shell(this.#page).goTo('transactionhistory');
    await this.box.waitFor();
  }

  /** Types a number or an item label's barcode, as a scanner would. A single match opens its dialog. */
  async search(text: string): Promise<void> {
    await this.box.fill(text);
    await this.box.press('Enter');
  }

  tab(name: string): Promise<void> {
    return this.#page.getByRole('navigation', { name: 'Transaction lists' }).getByRole('button', { name }).click();
  }

  async chooseDateKind(name: string): Promise<void> {
    await this.tab('Choose the kind of date');
    await this.#page.getByRole('menuitemradio', { name }).click();
  }
}
