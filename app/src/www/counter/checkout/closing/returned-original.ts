import { inject, Injectable } from '@angular/core';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import type { ReturnedSale } from '@model/transaction/transaction-fields';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { Busy } from '@shared/busy/busy';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';

const NOT_MARKED_TOAST_MS = 10_000;

/** A return takes two saves: its own, and that of the sale it returns, which could otherwise be refunded again. */
@Injectable({ providedIn: 'root' })
export class ReturnedOriginal {
  readonly #busy = inject(Busy);
  readonly #interrupted = inject(InterruptedWork);
  readonly #log = inject(LogProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /** Leaves a warning behind if the window dies during either save. */
  watch<T>(returned: ReturnedSale | undefined, save: () => Promise<T>): Promise<T> {
    if (!returned) return save();
    const text = `The window closed while the return of ${returned.number} was being saved. Please check the history: if the return is there, do not refund it again.`;
    return this.#interrupted.during({ title: 'Return interrupted', text }, save);
  }

  async mark(returned: ReturnedSale | undefined): Promise<void> {
    if (!returned) return;
    // Read now, because the summary page clears it.
    const inHand = this.#state.returnOrRefundingTransaction;
    const save = async () => {
      const original = inHand ?? (await this.#reloadAsReturned(returned));
      return original && this.#busy.during(original.save());
    };
    if (await this.watch(returned, save).catch((error: unknown) => this.#log.handleError(error))) return;
    const text = `The return was saved, but ${returned.number} could not be marked as returned. Do not refund it again.`;
    this.#toasts.toastError(text, '', NOT_MARKED_TOAST_MS);
  }

  /** A return that was resumed after a reload knows its original only by its id. */
  async #reloadAsReturned({ transactionId }: ReturnedSale): Promise<Transaction | null> {
    const original = await this.#saved.reload(transactionId);
    if (!original?.IsReturned) original?.addStatus(TransactionStatusCode.RETURNED);
    return original;
  }
}
