import { inject, Injectable } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import { SaleSaver } from '@www/counter/sale/sale-saver';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { SETTLEMENT_TRIGGERS } from './offered-actions';

/** Runs automated actions for a sale that was just saved. Nobody waits for them. */
@Injectable({ providedIn: 'root' })
export class ActionsAfterSave {
  readonly #provider = inject(ActionsProvider);
  readonly #saver = inject(SaleSaver);

  start(sale: Transaction, actionIds: readonly string[]): void {
    if (!actionIds.length) return;
    const needsSave: boolean = this.#provider.processTransactionActions(sale, [...actionIds], SETTLEMENT_TRIGGERS, {
      // A marking may stand behind a print or a question, so the save waits for the end of the run.
      onDone: () => void (needsSave && this.#saver.submit(sale)),
    });
  }
}
