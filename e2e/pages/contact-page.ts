/*
 * Finds a contact and reads its header, tabs and tables. Everything but the pop-up options and
 * menu entries is looked up under one root, so the same object serves both places the page can
 * appear in.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { Shell } from './shell';
import { TransactionsList } from './transactions-list';

/** The page of one contact, routed or in its dialog. */
export class ContactPage {
  readonly root: Locator;
  readonly title: Locator;
  readonly totals: Locator;
  readonly list: TransactionsList;
  /** Of the table on the tab that is shown. */
  readonly rows: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.root = page.locator('contact');
    this.title = this.root.getByRole('heading', { level: 1 });
    this.totals = this.root.locator('contact-header').getByRole('listitem');
    this.list = new TransactionsList(this.root);
    this.rows = this.root.locator('tbody tr');
  }

  /** Goes to the page by its route. */
  async open(name: string): Promise<void> {
    await new Shell(this.#page).goTo('contact');
    await this.find(name);
  }

  /**
   * Can be used alone when the page is already on show; `open` goes to the route first.
   */
  async find(name: string): Promise<void> {
    await this.root.locator('finder').getByRole('combobox').fill(name);
    await this.#page.getByRole('option', { name }).click();
    // The option is matched by part of its name, but the title must be the full name, so a similar
    // contact does not pass.
    await expect(this.title).toHaveText(name);
  }

  tab(name: string): Locator {
    return this.root.getByRole('tab', { name, exact: true });
  }

  button(name: string | RegExp): Locator {
    return this.root.getByRole('button', { name, exact: true });
  }

  async choose(...entries: string[]): Promise<void> {
    await this.button('Customer actions').click();
    // Each entry is clicked in turn, so submenus are given from the outside in.
    for (const name of entries) await this.#page.getByRole('menuitem', { name, exact: true }).click();
  }
}
