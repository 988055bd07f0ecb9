/*
 * Takes a reseller from logging in to the portal's dialogs and on into a store. Most presses go to
 * the last dialog on the page, so opening, pressing and going back work on a stack of dialogs in
 * which only the top one is addressed. Entering a store leaves the portal, and coming back is
 * complete once the home shows its welcome text again.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { chooseAustralia } from './sign-up';
import { StartPage } from './start-page';

/** The portal's home and the dialogs over it. */
export class ResellerPortal {
  readonly home: Locator;
  readonly dialog: Locator;
  readonly cards: Locator;

  constructor(readonly page: Page) {
    this.home = page.locator('resellerreseller');
    // The locator is evaluated at each use, so it moves to a newly opened dialog and back when
    // that one closes.
    this.dialog = page.getByRole('dialog').last();
    this.cards = page.locator('resellercompanies section');
  }

  async logIn(userName: string, password: string): Promise<void> {
    await this.page.goto('/app/start');
    await new StartPage(this.page).logIn({ userName, password });
    await expect(this.home).toContainText('Welcome to reseller portal');
  }

  async open(entry: 'Companies' | 'Reports' | 'Users'): Promise<void> {
    await this.home.getByRole('button', { name: entry }).click();
    await expect(this.dialog).toBeVisible();
  }

  press(name: string): Promise<void> {
    return this.dialog.getByRole('button', { name, exact: true }).click();
  }

  /** Leaves the topmost dialog. */
  async back(): Promise<void> {
    const dialogs = this.page.locator('mat-dialog-container');
    // Counted before the press, because dialogs may be stacked: with two open, exactly one must
    // remain.
    const count = await dialogs.count();
    await this.press('Back');
    await expect(dialogs).toHaveCount(count - 1);
  }

  card(company: string): Locator {
    return this.cards.filter({ hasText: company });
  }

  /** Without a quantity, the one that is offered. */
  async transfer(company: string, quantity?: number): Promise<void> {
    await this.card(company).getByRole('button', { name: 'Add text message' }).click();
    const field = this.page.getByLabel('Quantity');
    // Waiting for the offered 50 comes first, so that the default is in place before another
    // quantity replaces it.
    await expect(field).toHaveValue('50');
    // Compared with undefined, so a quantity of 0 is typed in too.
    if (quantity !== undefined) await field.fill(String(quantity));
    await this.press('Add');
    await expect(field).toBeHidden();
  }

  async openStore(store: string): Promise<void> {
    await this.page.getByRole('button', { name: `Menu of ${store}` }).click();
    await this.page.getByRole('menuitem', { name: `Login to ${store}` }).click();
    // The role list is left open, for the caller to inspect or pick from.
    await this.page.getByRole('combobox', { name: 'Select role' }).click();
  }

  async enter(store: string, role: string): Promise<void> {
    await this.openStore(store);
    await this.page.getByRole('option', { name: role }).click();
    await this.press(`Login to ${store}`);
  }

  async comeBack(): Promise<void> {
    await this.page.getByRole('button', { name: 'Back to reseller portal' }).click();
    await expect(this.home).toContainText('Welcome to reseller portal');
  }

  async fillInCompany(email: string, password: string): Promise<void> {
    const fields = {
      'Email (User name)': email,
      Password: password,
      'Company name': 'Acme Laundry',
      'Store name': 'Depot',
      "Owner's full name": 'Ann Lee',
      "Owner's phone number": '0412 345 678',
    };
    for (const [label, value] of Object.entries(fields))
      await this.dialog.getByLabel(label, { exact: true }).fill(value);
    // The country is chosen apart from the text fields, through the helper that the sign-up pages
    // use.
    await chooseAustralia(this.page);
  }

  claim(name: string): Locator {
    return this.dialog.getByRole('checkbox', { name, exact: true });
  }
}
