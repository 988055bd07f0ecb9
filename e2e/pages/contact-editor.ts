/*
 * Fills in and saves the contact dialog.
 */
import { expect, type Locator, type Page } from '@playwright/test';

export class ContactEditor {
  readonly root: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    // One locator serves both new and existing contacts, as the title starts with either word.
    this.root = page.getByRole('dialog', { name: /^(New|Editing): / });
  }

  field(label: string): Locator {
    return this.root.getByLabel(label, { exact: true });
  }

  button(name: string): Locator {
    return this.root.getByRole('button', { name, exact: true });
  }

  async choose(label: string, option: string): Promise<void> {
    await this.root.getByRole('combobox', { name: label }).press('Enter');
    // The options are looked up on the page, not inside the dialog.
    await this.#page.getByRole('option', { name: option }).click();
    await expect(this.#page.getByRole('listbox')).toBeHidden();
  }

  async save(): Promise<void> {
    await this.button('Save contact').click();
    // A refused save leaves the dialog open and fails here.
    await expect(this.root).toBeHidden();
  }
}
