/*
 * Opens a saved transaction from the history and works its menus. `open` comes first, and the
 * other methods act on the dialog it leaves open. Menu entries are looked up on the page and not
 * under the dialog's root. `process` and `collect` share `#pickUnits` and differ in the wording of
 * the menu, the entry and the unit names.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { Shell } from './shell';

/** The dialog of one saved transaction. */
export class TransactionDialog {
  readonly root: Locator;
  readonly status: Locator;
  readonly totals: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.root = page.locator('transaction');
    this.status = this.root.locator('transaction-head .status-chip');
    this.totals = this.root.locator('transaction-totals');
  }

  /** Opens a transaction of today from a freshly loaded history, by a text of its row. */
  async open(text: string, tab = 'bydate'): Promise<void> {
    // A dialog still open would pass for the new one in the last check.
    await expect(this.root).toBeHidden();
    const shell = new Shell(this.#page);
    // Leaving for the tools first makes the next step a real change of page, even when the history
    // was already showing.
    await shell.goTo('tools');
    await this.#page.waitForURL(/tools/);
    await shell.goTo(`transactionhistory/${tab}`);
    const row = this.#page.locator('transaction-row').filter({ hasText: text });
    await row.getByRole('button', { name: /^Open / }).click();
    await expect(this.root).toBeVisible();
  }

  close(): Promise<void> {
    return this.root.getByRole('button', { name: 'Close' }).click();
  }

  line(item: string): Locator {
    return this.root.getByRole('group', { name: item, exact: true });
  }

  /** The names of a line's unit chips: "#2 50% processed". */
  units(item: string): Promise<(string | null)[]> {
    // `evaluateAll` does not wait: with no chips there yet it gives an empty list, so poll it if
    // they may come late.
    return this.line(item)
      .getByRole('img')
      .evaluateAll((chips) => chips.map((chip) => chip.ariaLabel));
  }

  /** Follows the entries through the drop-down and its sub-menus. */
  async choose(...entries: string[]): Promise<void> {
    await this.#openMenu();
    for (const name of entries) await this.#page.getByRole('menuitem', { name, exact: true }).click();
  }

  async offered(): Promise<string[]> {
    await this.#openMenu();
    const entries = this.#page.getByRole('menuitem', { disabled: false }).locator('.mat-mdc-menu-item-text');
    // `allInnerTexts` does not wait either, and without this an unopened menu would read as one
    // that offers nothing. It also means that at least one entry must be enabled.
    await entries.first().waitFor();
    const labels = await entries.allInnerTexts();
    // Closes the menu again, so that the dialog can be used afterwards.
    await this.#page.keyboard.press('Escape');
    return labels;
  }

  /** Goes as far as the processing dialog. */
  process(item: string, ...units: number[]): Promise<void> {
    return this.#pickUnits(
      `Process ${item}`,
      'Mark done!',
      units.map((unit) => `${item} # ${unit}`),
    );
  }

  /** Goes as far as the collection dialog or the settlement. */
  collect(item: string, ...units: number[]): Promise<void> {
    return this.#pickUnits(
      `Collect ${item}`,
      'Mark collected',
      units.map((unit) => `${item}#${unit}`),
    );
  }

  #openMenu(): Promise<void> {
    return this.root.getByRole('button', { name: 'Transaction actions' }).click();
  }

  async #pickUnits(menu: string, entry: string, names: string[]): Promise<void> {
    await this.root.getByRole('button', { name: menu, exact: true }).click();
    await this.#page.getByRole('menuitem', { name: entry }).click();
    // The pattern takes the whole name: 'Trousers#1' finds 'Trousers#1' and 'Trousers#1 (done)',
    // but not 'Trousers#10'.
    for (const name of names)
      await this.#page.getByRole('checkbox', { name: new RegExp(`^${name}( \\(done\\))?$`) }).check();
    // Without units only the menu entry is pressed, and no choice of units is confirmed.
    if (names.length) await new Shell(this.#page).answer('Done');
  }
}
