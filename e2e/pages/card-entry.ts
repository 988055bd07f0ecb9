import type { FrameLocator, Locator, Page } from '@playwright/test';

/** The dialog that takes an online card. In the installed apps the own pay service's form lies in a frame. */
export class CardEntry {
  readonly dialog: Locator;
  readonly form: Locator | FrameLocator | Page;

  constructor(page: Page, form?: FrameLocator | Page) {
    this.dialog = page.getByRole('dialog', { name: 'Card payment' });
    this.form = form ?? this.dialog;
  }

  async payWith(number = '4242 4242 4242 4242'): Promise<void> {
    await this.form.getByLabel('Card number').fill(number);
    await this.form.getByLabel('Expiry date').fill('03/31');
    await this.form.getByLabel('Security code').fill('123');
    await this.form.getByRole('button', { name: /^Pay \$/ }).click();
  }

  async payWithSavedCard(): Promise<void> {
    await this.dialog.getByRole('button', { name: 'Pay using saved card' }).click();
    await this.dialog.getByRole('button', { name: 'Pay now' }).click();
  }
}
