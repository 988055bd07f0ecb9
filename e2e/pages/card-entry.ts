/*
 * Fills in and submits a card payment, with a new card or a saved one.
 */
import type { FrameLocator, Locator, Page } from '@playwright/test';

/** The dialog that takes an online card. In the installed apps the own pay service's form lies in a frame. */
export class CardEntry {
  readonly dialog: Locator;
  readonly form: Locator | FrameLocator | Page;
  readonly number: Locator;
  readonly payButton: Locator;

  constructor(page: Page, form?: FrameLocator | Page) {
    this.dialog = page.getByRole('dialog', { name: 'Card payment' });
    // Without a form of its own, the fields are looked up in the dialog; a caller may pass a frame
    // or the whole page instead.
    this.form = form ?? this.dialog;
    this.number = this.form.getByLabel('Card number');
    // The dollar sign keeps "Pay now" and "Pay using saved card" from matching.
    this.payButton = this.form.getByRole('button', { name: /^Pay \$/ });
  }

  async payWith(number = '4242 4242 4242 4242'): Promise<void> {
    await this.fill(number);
    await this.payButton.click();
  }

  /**
   * Stops short of paying, so a test can look at the filled form first.
   */
  async fill(number: string): Promise<void> {
    await this.number.fill(number);
    await this.form.getByLabel('Expiry date').fill('03/31');
    await this.form.getByLabel('Security code').fill('123');
  }

  async payWithSavedCard(): Promise<void> {
    await this.form.getByRole('button', { name: 'Pay using saved card' }).click();
    await this.form.getByRole('button', { name: 'Pay now' }).click();
  }
}
