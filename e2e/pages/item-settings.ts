import { expect, type Locator, type Page } from '@playwright/test';
import { menuEntry } from './menu-entry';

/** The item settings: their tabs, the list and editor of a tab, and the topmost dialog. */
export class ItemSettings {
  readonly rows: Locator;
  readonly editor: Locator;
  readonly variants: Locator;
  readonly dialog: Locator;
  readonly search: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.rows = page.locator('sidenav-selector').getByRole('listitem');
    this.editor = page.locator('item-details');
    this.variants = page.getByRole('table', { name: 'Variants' }).locator('tbody tr');
    this.dialog = page.getByRole('dialog').last();
    this.search = page.getByRole('searchbox', { name: /^Search items/ });
  }

  tab(name: string): Locator {
    return this.#page.getByRole('tab', { name, exact: true });
  }

  row(title: string): Locator {
    return this.rows.filter({ has: this.#page.getByText(title, { exact: true }) });
  }

  async open(name: string): Promise<void> {
    await this.row(name).getByRole('button').first().click();
    await expect(this.editor.getByRole('heading', { name, exact: true })).toBeVisible();
  }

  /** Presses a button of a row of the list; without a name, the row itself. */
  pressOnRow(title: string, button?: string): Promise<void> {
    return this.row(title).getByRole('button', { name: button }).first().click();
  }

  /** Answers a dialog that asks for one value. */
  async enter(label: string, text: string, button: string): Promise<void> {
    await this.dialog.getByLabel(label, { exact: true }).fill(text);
    await this.dialog.getByRole('button', { name: button, exact: true }).click();
  }

  /** Presses a button, then follows the entries through its menus. */
  async press(button: string, ...entries: string[]): Promise<void> {
    await this.#page.getByRole('button', { name: button, exact: true }).click();
    for (const name of entries) await menuEntry(this.#page, name).click();
  }

  async choose(field: string, option: string): Promise<void> {
    await this.#page.getByRole('combobox', { name: field }).press('Enter');
    await this.#page.getByRole('option', { name: option, exact: true }).click();
  }

  async addItem(name: string, type = 'Product / Service'): Promise<void> {
    await this.press('Add new item');
    await this.dialog.getByLabel('Item name').fill(name);
    await this.dialog.getByRole('radio', { name: new RegExp(`^${type}`) }).check();
    await this.press(`Create ${type}`);
  }

  /** Presses Save and waits for the back-end's reply to be taken over. */
  async save(): Promise<void> {
    const reply = this.#page.waitForResponse((response) => !!response.request().postData()?.includes('"method":"PUT"'));
    await this.press('Save');
    await reply;
    await expect(this.#page.getByRole('button', { name: 'Save', exact: true })).toBeEnabled();
  }

  async dragVariant(from: number, to: number): Promise<void> {
    await this.variants.nth(from).locator('td').first().hover();
    const target = await this.variants.nth(to).boundingBox();
    if (!target) throw new Error(`There is no row ${to}`);
    await this.#page.mouse.down();
    // A drag begins only after a hold.
    await this.#page.waitForTimeout(400);
    await this.#page.mouse.move(target.x + 40, target.y + target.height / 2, { steps: 12 });
    await this.#page.mouse.up();
  }
}
