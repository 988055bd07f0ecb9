import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { refreshKeptStop } from '@core/state/kept-route';
import { StateProvider } from '@core/state/state-provider';
import { SyncStatus } from '@core/storage/sync-status';
import type { TriggerAction } from '@model/templates/trigger-action';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { SaleSaver } from '@www/counter/sale/sale-saver';
import { EventActions, FIRES } from '@www/counter/saved-transaction/actions/event-actions';
import { stampForSave, takeOverStock } from '../closing/save-steps';

/** Saves a settled transaction, and runs the register's actions that fire on collection and completion. */
@Injectable({ providedIn: 'root' })
export class SettlementSaver {
  readonly #actions = inject(EventActions);
  readonly #log = inject(LogProvider);
  readonly #saver = inject(SaleSaver);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /** False when it was not stored, which the cashier has been told. It adds nothing, so it may be repeated. */
  async save(
    transaction: Transaction,
    { collected, wasCompleted }: { collected: boolean; wasCompleted: boolean },
  ): Promise<boolean | 'overtaken'> {
    stampForSave(transaction, this.#state);
    const saved = await this.#saver.attempt(transaction, {
      onNoResult: () => this.#log.log('Error saving the transaction from the settlement window. The result is null.'),
    });
    if (!saved || saved === 'overtaken') return saved ?? false;

    refill(transaction, saved);
    refreshKeptStop(this.#state, transaction);
    takeOverStock(transaction, this.#state.Store);
    const triggers = (collected ? FIRES.handedOver : FIRES.settled)(transaction, { wasCompleted });
    await this.#runTriggers(transaction, triggers).catch((error: unknown) => this.#log.handleError(error));
    return true;
  }

  async #runTriggers(transaction: Transaction, triggers: readonly TriggerAction[]): Promise<void> {
    const needsSave = await this.#actions.fire(transaction, triggers);
    if (!needsSave) return;

    const saved = await transaction.submit({ cloudOnly: true }).catch(() => null);
    if (saved) refill(transaction, saved);
    else this.#toasts.toastError('The register action could not be saved. Please try again.');
  }
}

function refill(transaction: Transaction, saved: SavedTransaction): void {
  const { totalChangeDue } = transaction;
  // A reply carries no sync status, and a card payment has left the transaction marked as edited.
  transaction.updateFrom({ SyncStatus: SyncStatus.Synchronized, ...saved, totalChangeDue });
}
