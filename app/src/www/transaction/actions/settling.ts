/*
 * Reloads a transaction for editing, passes the fresh copy on to the shown one and its list, and
 * then opens that same copy on the pay page. When the reload gives nothing or a card is being
 * charged, it stops before anything shown has changed.
 */
import { inject, Injectable } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import { CartOpener } from '../cart/cart-opener';
import { SavedTransactions } from './saved-transactions';

/** Takes what is owing on a transaction on the pay page. */
@Injectable({ providedIn: 'root' })
export class Settling {
  readonly #saved = inject(SavedTransactions);
  readonly #cart = inject(CartOpener);

  async settle(
    shown: Transaction,
    request: { mode: 'pay' | 'collect'; unitsToCollect?: unknown[] },
    list?: readonly Transaction[],
  ): Promise<{ transaction: Transaction | null; collected: boolean } | undefined> {
    const sale = await this.#saved.reload(shown.TransactionId, { forEdit: true });
    // Checked after the reload has been awaited, so a charge that began meanwhile still counts.
    if (!sale || this.#cart.refuseWhileCardIsCharged()) return undefined;
    this.#saved.applySaved(shown, list, sale);
    if (request.mode === 'collect') sale.markCollected();
    await this.#cart.openToPay(sale);
    return undefined;
  }
}
