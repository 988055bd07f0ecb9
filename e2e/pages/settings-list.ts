/*
 * Works settings pages that show a list panel beside a detail panel. Selecting or adding a record
 * waits until the list marks it as current, so that the tab, menu and save methods then act on its
 * editor. Dialog questions and toasts are left to the shell's page object. Saving shows the record
 * from its first tab again, so a caller must reopen any other tab it needs.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { Shell } from './shell';

/** A list-and-detail settings page: registers, payment methods, processes, surcharges and discounts. */
export class SettingsList {
  readonly editor: Locator;
  /** The topmost dialog. */
  readonly dialog: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.editor = page.locator('sidenav-selector .detail-panel');
    this.dialog = page.getByRole('dialog').last();
  }

  row(name: string): Locator {
    const rows = this.#page.locator('sidenav-selector .list-panel').getByRole('listitem');
    // The name must equal a whole text in the row, so "Cash" does not match "Cash drawer".
    return rows.filter({ has: this.#page.getByText(name, { exact: true }) });
  }

  async select(name: string): Promise<void> {
    await this.row(name).getByRole('button').first().click();
    await this.#expectSelected(name);
  }

  addNew(): Promise<void> {
    return this.#page
      .getByRole('button', { name: /^Add new / })
      .first()
      .click();
  }

  /** For the pages that ask only for a name. */
  async addNamed(name: string): Promise<void> {
    await this.addNew();
    await this.dialog.getByRole('textbox').fill(name);
    await new Shell(this.#page).answer('Add');
    await this.#expectSelected(name);
  }

  async addToRegister(): Promise<void> {
    const shell = new Shell(this.#page);
    await shell.answer('Yes, add now');
    await expect(shell.toast('added to the register')).toBeVisible();
  }

  delete(name: string): Promise<void> {
    return this.row(name)
      .getByRole('button', { name: /^Delete / })
      .click();
  }

  /** By keyboard, because a tab may be scrolled out of the bar. */
  async openTab(name: string): Promise<void> {
    const tab = this.editor.getByRole('tab', { name, exact: true });
    await this.editor.getByRole('tab', { selected: true }).press('Home');
    const tabs = await this.editor.getByRole('tab').allInnerTexts();
    // Home has put the focus on the first tab, so a tab's index is the number of presses: index 2
    // takes two. An unknown name has index -1, takes none, and fails at the last check.
    for (let step = tabs.indexOf(name); step > 0; step--) await this.#page.keyboard.press('ArrowRight');
    await this.#page.keyboard.press('Enter');
    await expect(tab).toHaveAttribute('aria-selected', 'true');
  }

  /** Opens a button's menu and picks an entry. */
  async pick(button: string, entry: string, within = this.editor): Promise<void> {
    await within.getByRole('button', { name: button, exact: true }).click();
    await this.#page.getByRole('menuitem', { name: entry, exact: true }).click();
    await expect(this.#page.getByRole('menu')).toBeHidden();
  }

  /** A saved record is shown afresh, from its first tab. */
  async save(): Promise<void> {
    // Set up before the click, so that even an immediate reply is caught.
    const stored = this.#page.waitForResponse((response) => !!response.request().postData()?.includes('"PUT"'));
    await this.editor.getByRole('button', { name: 'Save', exact: true }).click();
    await stored;
    await expect(this.#page.getByRole('button', { name: /^Add new / }).first()).toBeEnabled();
  }

  #expectSelected(name: string): Promise<void> {
    // The check passes when the current entry contains the name, so other text in it does no harm.
    return expect(this.#page.locator('sidenav-selector .list-panel [aria-current]')).toContainText(name);
  }
}
