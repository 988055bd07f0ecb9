/*
 * Backs the bar above the cart. The chosen price book lives in the TransactService rather than
 * here, so other parts of the sale see a change at once. Scanned and selected items are not
 * handled in this class but leave through outputs for the parent to act on.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatBadge } from '@angular/material/badge';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { KIT } from '@shared/kit';
import { CustomerMenu } from '../customer/customer-menu';
import { SaleSearch } from '../customer/sale-search';
import { saleTask } from '../sale-task';
import { TransactService } from '../transact-service';
import { SaleMenu } from './sale-menu';

/** The cart's title bar: price book, finder, customer and the sale's menu. */
@Component({
  selector: 'cart-toolbar',
  imports: [CustomerMenu, KIT, MatBadge, SaleMenu, SaleSearch],
  templateUrl: './cart-toolbar.html',
  styleUrl: './cart-toolbar.scss',
  host: { class: 'app-bar' },
})
export class CartToolbar {
  readonly showCart = input(false);
  /**
   * Named after the input with Change added, which lets a parent bind showCart both ways.
   */
  readonly showCartChange = output<boolean>();
  readonly itemScanned = output<Item>();
  readonly itemSelected = output<Item>();

  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
  /** "Edit 12"; empty for a new sale. */
  protected readonly task = computed(() => {
    // Missing parts are dropped before joining, so a title without a line leaves no trailing
    // space.
    const task = saleTask(this.state);
    return [task?.title, task?.line].filter(Boolean).join(' ');
  });
  readonly #log = inject(LogProvider);

  /** Governs the lines added from now on; those on the sale keep their prices. */
  protected selectPriceBook(priceBook: PriceBook): void {
    this.#log.log(priceBook.Name);
    this.transactService.selectedPriceBook.set(priceBook);
  }

  protected removePriceBook(): void {
    // Undefined stands for no price book at all.
    this.transactService.selectedPriceBook.set(undefined);
    this.#log.log('Price book removed');
  }
}
