/*
 * Opens the inbox of text replies from the bell's menu and answers in it. The locators are looked
 * up afresh at each use, so the object can be made before the inbox is open.
 */
import type { Locator, Page } from '@playwright/test';

/** The inbox for the customers' replies, behind the bell. */
export class TextReplies {
  readonly root: Locator;
  readonly bell: Locator;
  readonly messages: Locator;
  readonly field: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.root = page.locator('text-replies');
    // Matched by the start of its label, so what follows the colon may change.
    this.bell = page.locator('button[aria-label^="Notifications: "]');
    this.messages = this.root.getByRole('listitem');
    this.field = this.root.getByLabel('Write a reply...');
  }

  async open(): Promise<void> {
    await this.bell.click();
    await this.#page.getByRole('menuitem', { name: 'Text message replies' }).click();
  }

  button(name: string): Locator {
    return this.root.getByRole('button', { name, exact: true });
  }

  async send(text: string): Promise<void> {
    await this.field.fill(text);
    await this.button('Send').click();
  }
}
