import { inject, Injectable } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import { CheckoutDialogs, type SettlementRequest, type SettlementResult } from '@www/counter/checkout/checkout-dialogs';
import { SavedTransactions } from './saved-transactions';

/** Opens the settlement for a transaction on screen, and brings it and its list up to date afterwards. */
@Injectable({ providedIn: 'root' })
export class Settling {
  readonly #checkout = inject(CheckoutDialogs);
  readonly #saved = inject(SavedTransactions);

  async settle(
    shown: Transaction,
    request: Omit<SettlementRequest, 'transactionId'>,
    list?: readonly Transaction[],
  ): Promise<SettlementResult> {
    const result = await this.#checkout.settle({ ...request, transactionId: shown.TransactionId });
    if (result.transaction) this.#saved.applySaved(shown, list, result.transaction);
    return result;
  }
}
