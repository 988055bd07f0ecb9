/*
 * Extends the tender pad for settling a saved transaction, with the amount due, this window's
 * payments and the finishing press. Its locators are built on the root that the base constructor
 * sets.
 */
import type { Locator, Page } from '@playwright/test';
import { TenderPad } from './tender-pad';

/** The dialog that pays or collects a saved transaction. */
export class SettlementDialog extends TenderPad {
  readonly due: Locator;
  readonly windowPayments: Locator;

  constructor(page: Page) {
    super(page.locator('settle-transaction'));
    this.due = this.root.getByTestId('due');
    this.windowPayments = this.root.getByRole('list', { name: 'Payments in this window' }).getByRole('listitem');
  }

  finish(): Promise<void> {
    return this.button('Finish').click();
  }
}
