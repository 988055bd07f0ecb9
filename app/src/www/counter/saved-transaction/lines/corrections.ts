/*
 * Checks the user's rights on the transaction on screen, then hands a change function and the key
 * of a success text to one shared routine. That routine loads the latest copy, checks again,
 * applies the change, submits it and only then refills the transaction on screen. A refusal or a
 * failed save therefore leaves what the user sees as it was. Rows are matched by their id, because
 * the change is made to the loaded copy and not to the object the caller holds.
 */
import { inject, Injectable } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Collection } from '@model/transaction/collection';
import type { Process } from '@model/transaction/process';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { Refusals } from '../actions/refusals';
import { SavedTransactions } from '../actions/saved-transactions';
import { removeEveryStatus, removeFirstStatus } from '../actions/status-rows';

/** Corrects the record of work on the back-end's latest copy, and takes back the statuses that no longer hold. */
@Injectable({ providedIn: 'root' })
export class Corrections {
  readonly #state = inject(StateProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #refusals = inject(Refusals);
  readonly #toasts = inject(ToastProvider);
  readonly #configuration = inject(ConfigurationProvider);

  async deleteProcess(shown: Transaction, process: Process): Promise<void> {
    // The order matters: #mayDelete raises its own message, so it is asked only when the
    // transaction itself may be corrected.
    if (!this.#mayCorrect(shown) || !this.#mayDelete(process)) return;
    await this.#correct(shown, 'TRANSACTIONHISTORY.PROCESSDELETEDCONFIRMATION', (sale) => {
      for (const line of sale.TransactionDetails) {
        line.Processes = line.Processes.filter(({ ProcessId }) => ProcessId !== process.ProcessId);
      }
      // The average has to be refreshed before it is compared with 0 below, or it would still
      // count the deleted process.
      sale.refreshAverageProcessed(true);
      // DONE goes whatever the average is now, while PROGRESSED stays as long as some work is
      // left. With two processes, deleting the first removes DONE, and deleting the second brings
      // the average to 0 and removes PROGRESSED too.
      removeFirstStatus(sale, Status.DONE);
      if (sale.AveragePercentProcessed === 0) removeEveryStatus(sale, Status.PROGRESSED);
    });
  }

  /** Submitting takes "collected" and "completed" back, since a unit is open again. */
  async deleteCollection(shown: Transaction, collection: Collection): Promise<void> {
    if (!this.#mayCorrect(shown)) return;
    await this.#correct(shown, 'TRANSACTIONHISTORY.COLLECTIONDELETEDCONFIRMATION', (sale) => {
      for (const line of sale.TransactionDetails) {
        line.Collections = line.Collections.filter(({ CollectionId }) => CollectionId !== collection.CollectionId);
      }
      sale.refreshTotalCollected(true);
      // The status depends on the refreshed total: with 3 units collected, deleting one leaves 2
      // and the status stays. It goes only when nothing is collected any more.
      if (!sale.TotalItemCollected) removeFirstStatus(sale, Status.COLLECTEDBYCUSTOMER);
    });
  }

  async editProcess(shown: Transaction, edited: Process): Promise<void> {
    if (!this.#mayCorrect(shown)) return;
    await this.#correct(shown, 'TRANSACTIONHISTORY.PROCESSDATEUPDATED', (sale) => {
      const processes = sale.TransactionDetails.flatMap((line) => line.Processes);
      // A process that is no longer on the latest copy is skipped, and the sale is then submitted
      // without a change to it.
      processes.find(({ ProcessId }) => ProcessId === edited.ProcessId)?.updateFrom(edited);
    });
  }

  async editCollection(shown: Transaction, edited: Collection): Promise<void> {
    if (!this.#mayCorrect(shown)) return;
    await this.#correct(shown, 'TRANSACTIONHISTORY.COLLECTIONDATEUPDATED', (sale) => {
      const collections = sale.TransactionDetails.flatMap((line) => line.Collections);
      collections.find(({ CollectionId }) => CollectionId === edited.CollectionId)?.updateFrom(edited);
    });
  }

  /**
   * The change function must work on the sale it is given and not on the one on screen. If there
   * is no latest copy or no saved result, this ends without a success toast and without touching
   * the shown transaction.
   */
  async #correct(shown: Transaction, successKey: string, change: (sale: Transaction) => void): Promise<void> {
    const working = await this.#saved.latest(shown);
    if (!working) return;
    // What is on screen may be an earlier copy, from before the transaction was completed or voided.
    if (!this.#mayCorrect(working)) return;

    change(working);
    const saved = await this.#saved.submit(working);
    if (!saved) return;
    // The caller gets nothing back, so the saved state reaches it through the object it passed in.
    this.#saved.refill(shown, saved);
    this.#toasts.toast(this.#configuration.text(successKey));
  }

  /**
   * Without a current store user nothing can be corrected. It is asked twice per correction, for
   * the shown copy and for the loaded one.
   */
  #mayCorrect(transaction: Transaction): boolean {
    return !!this.#state.currentStoreUser && !this.#refusals.isClosedToUser(transaction);
  }

  /**
   * A role that may delete the progress of others passes for every process, and one that may
   * delete its own passes only when the user ids match. The second kind of role is told why it was
   * refused, any other gets the general refusal. Without a user the role is undefined, which ends
   * in that refusal too.
   */
  #mayDelete({ ProcessedByUserId }: Process): boolean {
    const { Role, UserId } = this.#state.currentStoreUser ?? {};
    if (Role?.canDeleteOtherProgress || (Role?.canDeleteSelfProgress && ProcessedByUserId === UserId)) return true;
    if (Role?.canDeleteSelfProgress)
      this.#toasts.toast(this.#configuration.text('TRANSACTIONHISTORY.PROCESSDELETEBYCREATOR'));
    else this.#refusals.denied();
    return false;
  }
}
