import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Overtaken } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import type { Row } from '@core/storage/row';
import { isQueued } from '@core/storage/sync-status';
import { hold } from '@core/storage/window-claims';
import type { Subscriber } from '@model/subscriber/subscriber';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { firstValueFrom } from 'rxjs';
import { SentSchedules } from './subscriptions/sent-schedules';

export const SAVE_FAILED = 'Error saving the transaction. Please refresh the page or recreate the transaction.';
const SAVE_FAILED_TOAST_MS = 10_000;

/** Another till was quicker, so the sale is to be caught up and saved again. */
export type Attempt = SavedTransaction | 'overtaken' | null;

/** The saves that end a sale. Each gives the stored record, or null once the cashier has been told that it failed. */
@Injectable({ providedIn: 'root' })
export class SaleSaver {
  readonly #balances = inject(SpendableBalances);
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #log = inject(LogProvider);
  readonly #schedules = inject(SentSchedules);
  readonly #toasts = inject(ToastProvider);
  readonly #closed = new WeakSet<Transaction>();
  readonly #unanswered = new WeakSet<Transaction>();

  /** Nothing more can be done to it in the cart. */
  noteClosed(sale: Transaction): void {
    this.#closed.add(sale);
  }

  /** Whether this very object has been stored, and stands on its summary. */
  isClosed(sale: Transaction): boolean {
    return this.#closed.has(sale);
  }

  /** Whether a save of this very object was neither stored nor refused. */
  wentUnanswered(sale: Transaction): boolean {
    return this.#unanswered.has(sale);
  }

  /**
   * Saves the sale in the cart with the statuses that `prepare` adds. When that fails it has its own back, and its copy
   * on the device brings it back after a reload: entered again, it could be stored twice.
   */
  async close(
    sale: Transaction,
    { prepare, onNoResult }: { prepare: () => void; onNoResult?: () => void },
  ): Promise<Attempt> {
    const statuses = [...sale.TransactionStatuses];
    prepare();
    const closingStatuses = sale.TransactionStatuses;
    sale.TransactionStatuses = statuses;
    await this.keepUntilFinished(sale, { wasSent: true });
    sale.TransactionStatuses = closingStatuses;
    const saved = await this.attempt(sale, { onNoResult });
    if (saved && saved !== 'overtaken') this.forgetSent(sale);
    else sale.TransactionStatuses = statuses;
    return saved;
  }

  /** For a sale that is stored: its copy on the device, written again, must not bring it back. */
  forgetSent(sale: Transaction): void {
    void this.#schedules.followUp(sale);
    Object.assign(sale, { wasSent: false, sentSchedule: undefined });
  }

  /** For a sale that nobody catches up. */
  async submit(sale: Transaction, options: { cloudOnly?: boolean } = {}): Promise<SavedTransaction | null> {
    const saved = await this.attempt(sale, options);
    return saved === 'overtaken' ? this.fail() : saved;
  }

  /** @param options `onNoResult` hears of a save that was neither stored nor refused */
  async attempt(sale: Transaction, options: { cloudOnly?: boolean; onNoResult?: () => void }): Promise<Attempt> {
    const spending = this.#balances.spending(sale);
    try {
      const saved = await sale.submit(options);
      // A queued one is checked when it is sent.
      if (saved && spending && !isQueued(saved)) void this.#balances.check(spending, sale.remade(saved));
      if (saved) return saved;
      this.#unanswered.add(sale);
      options.onNoResult?.();
      return this.fail();
    } catch (error) {
      // A refusal has shown its own message.
      return error instanceof Overtaken ? 'overtaken' : null;
    }
  }

  /** A schedule that is made from a sale has no offline queue. */
  async saveSchedule(schedule: Subscriber): Promise<Row<Subscriber> | null> {
    if (!this.#connection.IsOnline) return this.fail();
    try {
      // eslint-disable-next-line local/saved-by-writer -- Just made, and read again before it is replaced.
      return (await this.#busy.during(schedule.save(true))) || this.fail();
    } catch (error) {
      this.#log.handleError(error);
      return this.fail();
    }
  }

  /** Notes on the device what is about to be sent for the sale, so that a reload does not forget it. */
  async keepUntilFinished(sale: Transaction, sent: Pick<Transaction, 'wasSent' | 'sentSchedule'>): Promise<void> {
    if (!this.#connection.IsOnline) return;
    Object.assign(sale, sent);
    sale.noteGoods();
    await hold(sale.TransactionId);
    // The failure has been logged, and does not stop the sale.
    await firstValueFrom(sale.persistChanges()).catch(() => undefined);
  }

  /** Tells the cashier. */
  fail(): null {
    this.#toasts.toastError(SAVE_FAILED, '', SAVE_FAILED_TOAST_MS);
    return null;
  }
}
