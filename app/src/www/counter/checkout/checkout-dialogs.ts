import { inject, Injectable, Injector } from '@angular/core';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import type { SettlementRequest, SettlementResult } from './settlement/settlement-request';

export type { SettlementRequest, SettlementResult };

/** The door through which the areas below open the checkout's dialogs. */
@Injectable({ providedIn: 'root' })
export class CheckoutDialogs {
  readonly #injector = inject(Injector);

  async settle(request: SettlementRequest): Promise<SettlementResult> {
    const { Settlement } = await import('./settlement/settlement');
    return firstValueFrom(this.#injector.get(Settlement).open(request));
  }

  /** Opens the summary of the sale in the cart, which turned out to be saved. */
  async finish(sale: Transaction, saved: SavedTransaction): Promise<void> {
    const { SaleCloser } = await import('./closing/sale-closer');
    await this.#injector.get(SaleCloser).finish(sale, saved);
  }
}
