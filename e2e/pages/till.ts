import type { Page } from '@playwright/test';
import { Cart } from './cart';

/** The sale screen, one page object for each of its pages. */
export class Till {
  readonly cart: Cart;

  constructor(page: Page) {
    this.cart = new Cart(page);
  }
}
