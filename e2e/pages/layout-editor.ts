/*
 * Edits a register layout by adding items, ticking rows and dragging a row to another's place. The
 * methods share the row locator, which is evaluated anew at each use and so follows the list as it
 * changes.
 */
import { expect, type Locator, type Page } from '@playwright/test';

/** The editor of a register layout. */
export class LayoutEditor {
  readonly rows: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.rows = page.getByRole('list', { name: 'Layout items' }).getByRole('listitem');
  }

  async addItems(...names: string[]): Promise<void> {
    await this.#page.getByRole('button', { name: 'Add items to layout' }).click();
    const dialog = this.#page.getByRole('dialog');
    for (const name of names) await dialog.getByRole('checkbox', { name, exact: true }).check();
    await dialog.getByRole('button', { name: 'Add', exact: true }).click();
    await expect(dialog).toBeHidden();
  }

  async tick(...names: string[]): Promise<void> {
    for (const name of names) await this.rows.getByRole('checkbox', { name, exact: true }).check();
  }

  async drag(from: number, to: number): Promise<void> {
    // Dragging waits until the last button in the first row is enabled.
    await expect(this.rows.first().getByRole('button').last()).toBeEnabled();
    await this.rows.nth(from).locator('.avatar').first().hover();
    // Measured after the hover, which may scroll the list. Both positions count from 0.
    const target = await this.rows.nth(to).boundingBox();
    if (!target) throw new Error(`There is no row ${to}`);
    await this.#page.mouse.down();
    // Several steps give the page intermediate moves to follow, not one jump.
    await this.#page.mouse.move(target.x + 30, target.y + target.height / 2, { steps: 12 });
    await this.#page.mouse.up();
  }
}
