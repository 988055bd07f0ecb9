/*
 * Bundles the page objects of a sale, from the cart to the summary, over one and the same page. A
 * test with two windows or devices makes one `Till` for each, as nothing here switches pages.
 */
import type { Page } from '@playwright/test';
import { Cart } from './cart';
import { ItemGrid } from './item-grid';
import { PayPage } from './pay-page';
import { SettlementDialog } from './settlement';
import { SummaryPage } from './summary-page';

/** The sale screen, one page object for each of its pages. */
export class Till {
  readonly cart: Cart;
  readonly grid: ItemGrid;
  readonly pay: PayPage;
  readonly summary: SummaryPage;
  readonly settlement: SettlementDialog;

  constructor(page: Page) {
    this.cart = new Cart(page);
    this.grid = new ItemGrid(page);
    this.pay = new PayPage(page);
    this.summary = new SummaryPage(page);
    this.settlement = new SettlementDialog(page);
  }
}
