import { expect, type Locator, type Page } from '@playwright/test';
import { liftFinger } from '../deliberate-presses';
import { menuEntry } from './menu-entry';

/** The frame around every signed-in page, with the toasts and questions that any page may raise. */
export class Shell {
  readonly toolbar: Locator;
  readonly menu: Locator;
  readonly offlineBanner: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.toolbar = page.locator('shell-toolbar');
    this.menu = page.getByRole('navigation', { name: 'Main menu' });
    this.offlineBanner = page.getByText('CONNECTION LOST. OFFLINE ENABLED');
  }

  async waitUntilOpen(): Promise<void> {
    await expect(this.toolbar).toBeAttached();
    await expect(this.#page).not.toHaveURL(/\/app\/pin$/);
  }

  /** Opens a route below "/app/" within the session. `page.goto` would reload, and end at the PIN pad. */
  goTo(route: string): Promise<void> {
    return this.#page.evaluate((address) => {
      history.pushState(null, '', address);
      dispatchEvent(new PopStateEvent('popstate'));
    }, `/app/${route}`);
  }

  /** As `goTo`, and waits until the router has opened the page or refused it. */
  async visit(route: string): Promise<void> {
    if (this.#page.url().endsWith(`/app/${route}`)) return;
    await this.goTo(route);
    await this.#page.waitForFunction(() => history.state !== null);
  }

  menuEntry(title: string): Locator {
    return this.menu.getByRole('link', { name: new RegExp(`^${title}\\b`) });
  }

  async open(title: string): Promise<void> {
    const toggle = this.toolbar.getByRole('button', { name: 'Menu', exact: true });
    // Just after a PIN the menu opens by itself, and a press at that moment would close it.
    await expect(async () => {
      if ((await toggle.getAttribute('aria-expanded')) === 'false') await toggle.click();
      await this.menuEntry(title).click({ timeout: 5000 });
    }).toPass({ timeout: 25_000 });
  }

  switchUser(): Promise<void> {
    return this.toolbar.getByRole('button', { name: 'Switch user' }).click();
  }

  /** Walks the menu under the store's name: `choose('Switch register', 'Workroom')`. */
  async choose(...entries: string[]): Promise<void> {
    await this.toolbar.locator('button.store').click();
    for (const name of entries) await menuEntry(this.#page, name).click();
  }

  toast(text: string | RegExp): Locator {
    return this.#page.locator('mat-snack-bar-container').filter({ hasText: text }).last();
  }

  /** Presses a button of the topmost dialog, and not of the one before it, which may still be closing. */
  async answer(button: string, { isUnasked = false } = {}): Promise<void> {
    const open = this.#page.getByRole('dialog').and(this.#page.locator(':not(.mdc-dialog--closing)'));
    const choice = open.last().getByRole('button', { name: button, exact: true });
    // A question that nobody has asked for takes no press as it comes up.
    await choice.waitFor();
    if (isUnasked) await liftFinger(this.#page);
    await choice.click();
  }
}
