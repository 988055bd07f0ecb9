/*
 * Works a settings page where a list of records stands beside the editor of the chosen one.
 * Opening or adding a record ends by checking that the editor's name input holds the expected
 * name, so later calls act on that record. Menus, option lists and dialogs are awaited until
 * hidden, which keeps one step's overlay from catching the next step's click. Edits to fields stay
 * in the editor until the save method is called.
 */
import { expect, type Locator, type Page } from '@playwright/test';

/** A settings page that lists templates or actions beside the editor of one. */
export class RecordSettings {
  readonly printLines: Locator;
  readonly saveButton: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.printLines = page.getByRole('list', { name: 'Print lines' }).getByRole('listitem');
    this.saveButton = page.locator('sidenav-selector').getByRole('button', { name: 'Save', exact: true });
  }

  row(name: string): Locator {
    // The name must match a whole text in the row, so "Receipt" does not find "Receipt copy".
    return this.#page.locator('sidenav-selector li').filter({ has: this.#page.getByText(name, { exact: true }) });
  }

  field(label: string): Locator {
    return this.#page.getByRole('textbox', { name: label, exact: true });
  }

  box(label: string): Locator {
    return this.#page.getByRole('checkbox', { name: label, exact: true });
  }

  select(label: string): Locator {
    // Only the start of the name has to match, so a combobox whose name goes on after its label is
    // found too. The label becomes part of a pattern, so characters special to regular expressions
    // act as such.
    return this.#page.getByRole('combobox', { name: new RegExp(`^${label}`) });
  }

  press(name: string): Promise<void> {
    return this.#page.getByRole('button', { name, exact: true }).click();
  }

  tab(name: string): Promise<void> {
    return this.#page.getByRole('tab', { name, exact: true }).click();
  }

  async open(name: string): Promise<void> {
    await this.row(name).getByRole('button').first().click();
    await this.expectOpen(name);
  }

  async expectOpen(name: string): Promise<void> {
    await expect(this.#page.locator('sidenav-selector input[name=name]')).toHaveValue(name);
  }

  async addTemplate(name: string): Promise<void> {
    await this.#page.getByRole('button', { name: /^Add new .* template/ }).click();
    await this.#answer(name);
    await this.expectOpen(name);
  }

  /** Adds an action, and puts it on the register. */
  async addAction(name: string): Promise<void> {
    await this.press('Add new action');
    await this.#answer(name);
    // Adding an action raises a second question after the name; answering it yes puts the action
    // on the register.
    await this.press('Yes, add now');
    await expect(this.#page.getByText('Action added to the register')).toBeVisible();
    await this.expectOpen(name);
  }

  async choose(label: string, option: string): Promise<void> {
    // The list is opened by keyboard, with the focus on the combobox.
    await this.select(label).press('Enter');
    await this.#page.getByRole('option', { name: option, exact: true }).click();
    await expect(this.#page.getByRole('listbox')).toBeHidden();
  }

  async insertTag(button: string, tag: string): Promise<void> {
    await this.press(button);
    await this.#page.getByRole('menuitem', { name: tag, exact: true }).click();
    await expect(this.#page.getByRole('menu')).toBeHidden();
  }

  async typeRichText(text: string): Promise<void> {
    const body = this.#page.frameLocator('html-editor iframe').locator('body');
    await body.click();
    await body.pressSequentially(text);
  }

  /** Saves, and waits for the back-end's answer. */
  async save(): Promise<void> {
    // Listening starts before the click, or a quick reply could be missed. The request is known by
    // "PUT" in its body, not by its HTTP method.
    const answered = this.#page.waitForResponse((reply) => /"PUT"/i.test(reply.request().postData() ?? ''));
    await this.saveButton.click();
    await answered;
    // The reply alone is not the end: the page may still be busy with it.
    await expect(this.#page.getByRole('progressbar', { name: 'Working' })).toBeHidden();
  }

  async addPrintLine(tag: string): Promise<void> {
    await this.press('Add new line');
    await this.insertTag('Add tag', tag);
    await this.press('Save line');
    await expect(this.#page.getByRole('dialog')).toBeHidden();
    // A new line is expected at the end, showing its tag in braces: the tag "total" must appear as
    // {total}.
    await expect(this.printLines.last()).toContainText(`{${tag}}`);
  }

  async dragPrintLine(from: number, to: number): Promise<void> {
    await expect(this.printLines.first().getByRole('button', { name: 'Edit line' })).toBeEnabled();
    const target = await this.printLines.nth(to).boundingBox();
    if (!target) throw new Error(`There is no line ${to}`);
    await this.printLines.nth(from).hover();
    await this.#page.mouse.down();
    // A drag starts only once the row has been held.
    await this.#page.waitForTimeout(400);
    // The row is carried to the middle of the target: a box at x 100, 200 wide, gives x 200.
    await this.#page.mouse.move(target.x + target.width / 2, target.y + target.height / 2, { steps: 8 });
    await this.#page.mouse.up();
  }

  async testPrint(transactionNumber: string): Promise<void> {
    await this.press('Test print');
    await this.#answer(transactionNumber);
  }

  async #answer(text: string): Promise<void> {
    const field = this.#page.getByRole('dialog').getByRole('textbox');
    await field.fill(text);
    await field.press('Enter');
    // Enter submits the answer, and the hidden field shows that the dialog has taken it.
    await expect(field).toBeHidden();
  }
}
