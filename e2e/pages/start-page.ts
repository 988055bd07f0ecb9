/*
 * Logs a user in on the start page and picks a store. The name goes first, since `logIn` presses
 * 'Continue' before it fills in the password. No step waits for the result of the last press,
 * beyond Playwright's own wait for the next element.
 */
import type { Page } from '@playwright/test';

export class StartPage {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  get nameField() {
    return this.#page.getByRole('textbox', { name: 'Email or User name' });
  }

  async enterName(userName: string): Promise<void> {
    await this.nameField.fill(userName);
    await this.#page.getByRole('button', { name: 'Continue' }).click();
  }

  async enterPassword(password: string): Promise<void> {
    await this.#page.getByLabel('Password').fill(password);
    await this.#page.getByRole('button', { name: 'Login' }).click();
  }

  async logIn({ userName, password }: { userName: string; password: string }): Promise<void> {
    await this.enterName(userName);
    await this.enterPassword(password);
  }

  selectStore(name: string): Promise<void> {
    return this.#page.getByRole('button', { name, exact: true }).click();
  }
}
