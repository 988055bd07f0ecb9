/*
 * Drives the account pages on top of the inherited settings list. Elements are found by role and
 * label, and `within` narrows a search to one card or dialog, while option lists are looked up on
 * the whole page. Several steps wait for their visible effect, so that calls can follow one
 * another.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { SettingsList } from './settings-list';
import { Shell } from './shell';

/** The account pages: lists like the other settings, with tabs, selects and the dialogs that ask twice. */
export class AccountPages extends SettingsList {
  readonly #page: Page;

  constructor(page: Page) {
    super(page);
    this.#page = page;
  }

  button(name: string, within: Locator | Page = this.#page): Locator {
    return within.getByRole('button', { name, exact: true });
  }

  card(name: string): Locator {
    return this.#page.getByRole('region', { name, exact: true });
  }

  /** Clicked from within the page, because a tab may be scrolled out of the bar. */
  async showTab(name: string): Promise<void> {
    const tab = this.#page.getByRole('tab', { name, exact: true });
    await tab.dispatchEvent('click');
    await expect(this.#page.getByRole('tabpanel', { name, exact: true })).toBeVisible();
  }

  async fill(fields: Record<string, string>, within: Locator | Page = this.#page): Promise<void> {
    for (const [label, text] of Object.entries(fields)) await within.getByLabel(label, { exact: true }).fill(text);
  }

  async choose(label: string, option: string, within: Locator | Page = this.#page): Promise<void> {
    // The label may match part of a longer name, so the last match is taken.
    await within.getByRole('combobox', { name: label }).last().press('Enter');
    await this.#page.getByRole('option', { name: option, exact: true }).click();
    await expect(this.#page.getByRole('listbox')).toBeHidden();
  }

  async enterTwice(noun: 'PIN' | 'Password', secret: string): Promise<void> {
    // The fields come one after the other: "New PIN", then "repeat new PIN". Waiting for each to
    // vanish shows that Enter was accepted.
    for (const label of [`New ${noun}`, `repeat new ${noun}`]) {
      const field = this.#page.getByLabel(label, { exact: true });
      await field.fill(secret);
      await field.press('Enter');
      await expect(field).toBeHidden();
    }
  }

  async rowMenu(name: string, entry: string): Promise<void> {
    await this.select(name);
    await this.pick('More actions', entry, this.row(name));
  }

  /** Closes the store user's dialog with its main button. */
  async confirmStoreUser(button: 'Save' | 'Add user'): Promise<void> {
    // Listens before the click, or a quick reply would be missed. The request body must name
    // `StoreUsers` or `StoreUsers/1`; the closing quote keeps out `StoreUsers/12`.
    const saved = this.#page.waitForResponse((response) =>
      /"\/?StoreUsers(\/1)?"/.test(response.request().postData() ?? ''),
    );
    await new Shell(this.#page).answer(button);
    await saved;
  }
}
