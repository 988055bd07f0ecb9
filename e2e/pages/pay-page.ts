import type { Locator, Page } from '@playwright/test';
import { TenderPad } from './tender-pad';

/** The pay page, which `till.cart.pay()` opens. */
export class PayPage extends TenderPad {
  readonly totals: Locator;
  readonly workload: Locator;

  constructor(page: Page) {
    super(page.getByRole('region', { name: 'Payment', exact: true }));
    this.totals = page.getByRole('region', { name: 'Totals' });
    this.workload = page.getByRole('status', { name: 'Workload of the due day' });
  }

  onAccount(): Promise<void> {
    return this.button('On account').click();
  }

  /** Of a sale that was paid before it came into the cart. */
  save(): Promise<void> {
    return this.button('Save').click();
  }

  layby(): Promise<void> {
    return this.button('Layby').click();
  }
}
