import type { Locator } from '@playwright/test';

/** The amount field and the payment buttons, of the pay page or of the settlement. */
export class TenderPad {
  readonly amount: Locator;

  constructor(readonly root: Locator) {
    this.amount = root.getByRole('spinbutton', { name: 'Amount paying now' });
  }

  method(name: string): Locator {
    return this.root
      .getByRole('group', { name: 'Payment methods' })
      .getByRole('button', { name: new RegExp(`^${name}`) });
  }

  button(name: string): Locator {
    return this.root.getByRole('button', { name, exact: true });
  }

  /** Without an amount, pays what the field shows. */
  async by(method: string, amount?: number): Promise<void> {
    if (amount !== undefined) await this.amount.fill(String(amount));
    await this.method(method).click();
  }

  cash(amount?: number): Promise<void> {
    return this.by('Cash', amount);
  }
}
