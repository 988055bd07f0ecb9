import { inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { goodsOf, isStoredAs } from '@model/transaction/saving/essence';
import { isSameTender } from '@model/transaction/saving/twins';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import type { Tendered } from '@model/transaction/transaction-fields';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { AnnouncedRefunds } from '@www/payments/charging/announced-refunds';
import { carryPayments } from '@www/payments/gate/carry-payments';
import { MoneyAdvice } from '@www/payments/gate/money-advice';
import { NewerVersion } from '@www/payments/gate/newer-version';
import { SaleSaver } from '../sale-saver';
import { SentSchedules } from '../subscriptions/sent-schedules';
import { CreditReturns } from './credit-returns';
import { ReturnedOriginal } from './returned-original';

/** A save that seemed to fail may have arrived, or have been under way when its window died. Here the till finds out. */
@Injectable({ providedIn: 'root' })
export class DroppedSales {
  readonly #advice = inject(MoneyAdvice);
  readonly #announced = inject(AnnouncedRefunds);
  readonly #credits = inject(CreditReturns);
  readonly #log = inject(LogProvider);
  readonly #newerVersion = inject(NewerVersion);
  readonly #original = inject(ReturnedOriginal);
  readonly #saved = inject(SavedTransactions);
  readonly #saver = inject(SaleSaver);
  readonly #schedules = inject(SentSchedules);

  /**
   * The stored version of a sale that comes back after its window has died, if all that the sale holds was saved.
   * `unknown`: the back-end cannot be asked.
   */
  async arrivalOf(sale: Transaction): Promise<SavedTransaction | 'unknown' | undefined> {
    if (!sale.wasSent && !(sale.Id && sale.HasUnsavedCardPayment)) return undefined;
    const rows = await this.#newerVersion.read([sale]);
    return Array.isArray(rows) ? rows.find((row) => hasAllOf(sale, this.#saved.copyOf(row))) : 'unknown';
  }

  /** When the cashier cancels such a sale, what its save began is finished. */
  async followUp(sale: Transaction | undefined): Promise<void> {
    if (!sale) return;
    void this.#schedules.followUp(sale);
    try {
      // The note of a refund outlives one that may have been paid out.
      if (!(await this.#mayStand(sale))) await this.#announced.withdraw(sale);
    } catch (error) {
      this.#log.handleError(error);
    }
  }

  /** Tells the cashier what was saved after all, and what must be given back. Answers whether the sale may be stored. */
  async #mayStand(sale: Transaction): Promise<boolean> {
    const isUnanswered = this.#saver.wentUnanswered(sale);
    // A reload forgets the failed save, so a sale that was sent or has moved money is looked for all the same.
    if (!isUnanswered && !sale.wasSent && !sale.sentSchedule && !hasMovedMoney(sale)) return false;
    const rows = await this.#newerVersion.read([sale]);
    if (!Array.isArray(rows) && (isUnanswered || sale.wasSent)) {
      this.#advice.mayBeStored();
      return true;
    }
    if (!Array.isArray(rows) || !rows.length) {
      this.#advice.cancelled(sale.unsavedPayments);
      return false;
    }

    const stored = this.#saved.copyOf(rows[0]);
    const arrived = this.#saved.copyOf(sale);
    carryPayments(arrived, stored, { withStatuses: false });
    const hasArrived =
      // A new sale, although it may have got its `Id` since.
      !sale.isExisting ||
      arrived.unsavedPayments.length < sale.unsavedPayments.length ||
      this.#newerVersion.hadArrived(sale) ||
      // The first are those that it was opened with.
      !!sale.knownGoods?.slice(1).includes(goodsOf(stored));
    if (hasArrived || arrived.RemovedInStoreCredits.length) this.#advice.storedAfterAll(stored);
    this.#advice.cancelled(arrived.unsavedPayments);
    await this.#credits.giveBack(arrived);
    if (hasArrived) await this.#original.mark(sale);
    return hasArrived;
  }
}

function hasMovedMoney({ unsavedPayments, removedPayments = [], RemovedInStoreCredits }: Transaction): boolean {
  return [unsavedPayments, removedPayments, RemovedInStoreCredits].some((payments) => payments.length);
}

/** How the save was to end the sale is not on its copy. So an order that came into the cart must show by a payment or an edit that it arrived. */
function hasAllOf(sale: Transaction, stored: Transaction): boolean {
  const isTelling = !sale.isExisting || sale.unsavedPayments.length || (sale.knownGoods ?? []).length > 1;
  // Another till may have been paid for it since.
  const { Payments, TransactionStatuses } = stored;
  const isStored = (own: Tendered) => Payments.some((payment) => isSameTender(own, payment));
  if (!isTelling || stored.IsVoided || !sale.Payments.every(isStored) || sale.removedPayments?.some(isStored))
    return false;
  return isStoredAs(sale.remade({ ...sale, Payments, TransactionStatuses }), stored);
}
