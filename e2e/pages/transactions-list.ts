/*
 * Reads and works a list of transactions inside whichever page or dialog owns it. Rows are found
 * by transaction number, and their menus and those of the header end in `#pick`, which presses the
 * entries one after another. `tick` comes before the batch methods, as the batch toolbar stands in
 * for the header.
 */
import type { Locator } from '@playwright/test';
import { menuEntry } from './menu-entry';

/** The transactions list within a page or a dialog. */
export class TransactionsList {
  readonly rows: Locator;
  /** The transaction numbers, from the top. */
  readonly numbers: Locator;
  readonly chips: Locator;
  readonly totals: Locator;
  readonly #list: Locator;

  constructor(owner: Locator) {
    this.#list = owner.locator('transactions-list');
    // Both conditions must hold for the same element, so list items of another kind are left out.
    this.rows = this.#list.getByRole('listitem').and(this.#list.locator('transaction-row'));
    this.numbers = this.rows.getByRole('button', { name: /^Open / });
    this.chips = this.#list.locator('mat-chip');
    this.totals = this.#list.getByRole('group', { name: 'Totals' });
  }

  row(number: string): Locator {
    // The inner locator is searched for from each row, so it starts at the page; starting at
    // `#list` it would look for a list within the row. The exact name keeps '1' from finding row
    // 12.
    return this.rows.filter({ has: this.#list.page().getByRole('button', { name: `Open ${number}`, exact: true }) });
  }

  open(number: string): Promise<void> {
    return this.button(`Open ${number}`).click();
  }

  /** Walks a row's menu: `act('12', 'Print', 'Receipt')`. */
  async act(number: string, ...entries: string[]): Promise<void> {
    await this.row(number).getByRole('button', { name: 'Transaction actions' }).click();
    await this.#pick(entries);
  }

  async tick(...numbers: string[]): Promise<void> {
    for (const number of numbers) await this.row(number).getByRole('checkbox').check();
  }

  button(name: string): Locator {
    return this.#list.getByRole('button', { name, exact: true });
  }

  batchButton(name: string): Locator {
    // Matched by part of the name, unlike `button`, so a label may hold more than the words given.
    return this.#list.getByRole('toolbar', { name: 'Batch actions' }).getByRole('button', { name });
  }

  /** Presses a button of the batch toolbar. */
  batch(name: string): Promise<void> {
    return this.batchButton(name).click();
  }

  /** Picks from a menu of the header, or of the batch toolbar that takes its place. */
  async choose(menu: string, entry: string): Promise<void> {
    await this.#list.locator('list-header, selection-toolbar').getByRole('button', { name: menu, exact: true }).click();
    await this.#pick([entry]);
  }

  async filter(...choices: string[]): Promise<void> {
    await this.button('Filters').click();
    const sheet = this.#list.page().locator('transactionFilters');
    // 'Apply' goes last, and is pressed even without choices.
    for (const name of [...choices, 'Apply']) await sheet.getByRole('button', { name, exact: true }).click();
    // The sheet must be gone before the list behind it is used.
    await sheet.waitFor({ state: 'detached' });
  }

  async #pick(entries: string[]): Promise<void> {
    for (const name of entries) await menuEntry(this.#list.page(), name).click();
  }
}
