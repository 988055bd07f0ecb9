import { inject, Injectable, Injector } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import type { SettlementRequest, SettlementResult } from '@www/counter/checkout/settlement/settlement-request';
import { firstValueFrom } from 'rxjs';
import { SavedTransactions } from './saved-transactions';

/** Opens the settlement for a transaction on screen, and brings it and its list up to date afterwards. */
@Injectable({ providedIn: 'root' })
export class Settling {
  readonly #injector = inject(Injector);
  readonly #saved = inject(SavedTransactions);

  async settle(
    shown: Transaction,
    request: Omit<SettlementRequest, 'transactionId'>,
    list?: readonly Transaction[],
  ): Promise<SettlementResult> {
    const { Settlement } = await import('@www/counter/checkout/settlement/settlement');
    const opened = this.#injector.get(Settlement).open({ ...request, transactionId: shown.TransactionId });
    const result = await firstValueFrom(opened);
    if (result.transaction) this.#saved.applySaved(shown, list, result.transaction);
    return result;
  }
}
