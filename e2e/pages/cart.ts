import { expect, type Locator, type Page } from '@playwright/test';
import { menuEntry } from './menu-entry';

/** The cart page: its title bar, lines and footer. */
export class Cart {
  readonly pane: Locator;
  readonly lines: Locator;
  readonly total: Locator;
  readonly surchargeDiscount: Locator;
  readonly payButton: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.pane = page.getByRole('region', { name: 'Cart' });
    this.lines = page.getByRole('list', { name: 'Lines' }).getByRole('listitem');
    this.total = this.pane.getByTestId('total');
    this.surchargeDiscount = this.pane.getByTestId('surcharge-discount');
    // A payment above it may be called "Pay terminal".
    this.payButton = this.pane.getByRole('button', { name: /^(Pay|Create|Save) / }).last();
  }

  /** The line, or the group's block, that shows the text. */
  line(text: string): Locator {
    return this.lines.filter({ hasText: text });
  }

  /** Opens the finder and types into it. */
  async search(text: string): Promise<Locator> {
    const toggle = this.#page.getByRole('button', { name: /^(Search|Close search)$/ });
    if ((await toggle.getAttribute('aria-label')) === 'Search') await toggle.click();
    const box = this.#page.getByRole('combobox', { name: 'Search or scan' });
    await box.fill(text);
    return box;
  }

  /** Types a SKU or a searchable id and Enter, as a scanner does. */
  async scan(code: string): Promise<void> {
    await (await this.search(code)).press('Enter');
  }

  async chooseCustomer(name: string): Promise<void> {
    await this.search(name);
    await this.#page.getByRole('option', { name }).click();
    await expect(this.customer).toContainText(name);
  }

  get customer(): Locator {
    return this.#page.locator('customer-menu button');
  }

  async customerMenu(entry: string): Promise<void> {
    await this.customer.click();
    await this.#page.getByRole('menuitem', { name: entry }).click();
  }

  /** Follows the entries through the menu and its submenus. */
  async saleMenu(...entries: string[]): Promise<void> {
    await this.#page.getByRole('button', { name: 'Sale menu' }).click();
    for (const name of entries) await menuEntry(this.#page, name, { exact: false }).click();
  }

  async pay(): Promise<void> {
    await this.payButton.click();
  }
}
