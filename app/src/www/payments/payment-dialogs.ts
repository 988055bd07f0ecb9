import { inject, Injectable, Injector } from '@angular/core';
import type { BoughtRoutes } from './vendor-credit/route-credit-purchase';

/** The door through which the floors below open a payment. */
@Injectable({ providedIn: 'root' })
export class PaymentDialogs {
  readonly #injector = inject(Injector);
  #isBuying = false;

  /** Resolves with the number of credits bought, which may be 0. */
  async buyTextCredit(): Promise<number> {
    const credits = await this.#buyOnce(async () => {
      const { CreditPurchase } = await import('./vendor-credit/credit-purchase');
      return this.#injector.get(CreditPurchase).buy();
    });
    return credits ?? 0;
  }

  /** Resolves with nothing when no purchase was paid and recorded. */
  buyRouteCredit(): Promise<BoughtRoutes | undefined> {
    return this.#buyOnce(async () => {
      const { RouteCreditPurchase } = await import('./vendor-credit/route-credit-purchase');
      return this.#injector.get(RouteCreditPurchase).buy();
    });
  }

  /** A double tap would open two offers, one over the other, and the second would sell the credit again. */
  async #buyOnce<T>(buy: () => Promise<T>): Promise<T | undefined> {
    if (this.#isBuying) return undefined;
    this.#isBuying = true;
    return buy().finally(() => (this.#isBuying = false));
  }
}
