import { inject, Injectable, Injector } from '@angular/core';
import type { BoughtRoutes } from './vendor-credit/route-credit-purchase';

/** The door through which the floors below open a payment. */
@Injectable({ providedIn: 'root' })
export class PaymentDialogs {
  readonly #injector = inject(Injector);

  /** Resolves with the number of credits bought, which may be 0. */
  async buyTextCredit(): Promise<number> {
    const { CreditPurchase } = await import('./vendor-credit/credit-purchase');
    return this.#injector.get(CreditPurchase).buy();
  }

  /** Resolves with nothing when no purchase was paid and recorded. */
  async buyRouteCredit(): Promise<BoughtRoutes | undefined> {
    const { RouteCreditPurchase } = await import('./vendor-credit/route-credit-purchase');
    return this.#injector.get(RouteCreditPurchase).buy();
  }
}
