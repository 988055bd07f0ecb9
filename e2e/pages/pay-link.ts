import type { Locator, Page } from '@playwright/test';
import { CardEntry } from './card-entry';

/** The pages that a link to an order or a bulk invoice opens. */
export class PayLink {
  readonly sheet: Locator;
  readonly card: CardEntry;
  readonly cardNumber: Locator;
  readonly error: Locator;

  constructor(readonly page: Page) {
    this.sheet = page.getByRole('main');
    this.card = new CardEntry(page, page);
    this.cardNumber = page.getByLabel('Card number');
    this.error = this.sheet.getByRole('alert');
  }

  /** Opens a payment page, and waits for its card form. */
  async openToPay(kind: 'transaction' | 'invoice', id: string): Promise<void> {
    await this.page.goto(`/${kind}/pay/${id}`);
    await this.cardNumber.waitFor();
  }

  /** The window is left alone for so long, and then returned to. Needs `page.clock.install()`. */
  async returnAfter(seconds: number): Promise<void> {
    await this.page.clock.setSystemTime((await this.page.evaluate(() => Date.now())) + seconds * 1000);
    await this.page.evaluate(() => dispatchEvent(new Event('focus')));
  }
}
