/*
 * Backs the title bar of the pay page, and its main task is leading back to the cart. An item
 * found by searching is handed to the shared FoundItems before the router leaves for the cart
 * route, where a query parameter tells whether to show the cart.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { KIT } from '@shared/kit';
import { type FoundItem, FoundItems } from '@www/counter/sale/cart/found-items';
import { SaleMenu } from '@www/counter/sale/cart/sale-menu';
import { CustomerMenu } from '@www/counter/sale/customer/customer-menu';
import { SaleSearch } from '@www/counter/sale/customer/sale-search';
import { TransactService } from '@www/counter/sale/transact-service';
import { SalePayment } from './sale-payment';

/** The pay page's title bar. */
@Component({
  selector: 'pay-toolbar',
  imports: [CustomerMenu, KIT, SaleMenu, SaleSearch],
  templateUrl: './pay-toolbar.html',
  styles: `
    .app-bar-title {
      flex: none;
    }
    .hidden {
      visibility: hidden;
    }
  `,
  host: { class: 'app-bar' },
})
export class PayToolbar {
  protected readonly payment = inject(SalePayment);
  protected readonly isSearchMode = inject(TransactService).isSearchMode;
  readonly #found = inject(FoundItems);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  protected backToCart(found?: FoundItem): void {
    if (found) this.#found.add(found);
    const backLink = joinRoute(this.#state.appRoot, 'transact/cart');
    // True only on views narrower than MD, with an unknown size taken as XS. A found item with
    // itemSelected set makes it false at any width; going back without an item leaves it to the
    // width.
    const showcart = !found?.itemSelected && (this.#state.currentViewSize ?? ViewSize.XS) < ViewSize.MD;
    void this.#router.navigate([backLink], { queryParams: { showcart } });
  }
}
