import { inject, Injectable } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { InterruptedWork, type Warning } from '@core/dialogs/interrupted-work';
import { Overtaken } from '@core/http/call-outcome';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { MoneyAdvice } from './money-advice';
import { NewerVersion, type Standing } from './newer-version';
import { isUnsavedCharge } from './payment-verdict';

export interface Saving {
  /** Adds what goes with the payment, such as its statuses. It is done again on each newer version. */
  work(sale: Transaction): void;
  /** Null when nothing was stored. A refusal has been shown. "unanswered" when nobody can tell. */
  save(sales: Transaction[]): Promise<SavedTransaction[] | 'unanswered' | null>;
}

export function interruptedPayment(sales: readonly Transaction[]): Warning {
  const [were, them, they] = sales.length > 1 ? ['were', 'them', 'they do'] : ['was', 'it', 'it does'];
  const numbers = sales.map(({ TransactionIds }) => TransactionIds).join(', ');
  const text = `The window closed while ${numbers} ${were} being paid. Please open ${them}: a payment that ${they} not show was not saved. Enter that again, but take no money twice.`;
  return { title: 'Payment interrupted', text };
}

/**
 * Stores the payments just added to stored transactions, whatever has happened to those meanwhile, or has the cashier
 * told what to give back. For screens without a cart that would keep a charge: the save is repeated while they wait.
 */
@Injectable({ providedIn: 'root' })
export class ChargeSaver {
  readonly #advice = inject(MoneyAdvice);
  readonly #interrupted = inject(InterruptedWork);
  readonly #lock = inject(LockHolds);
  readonly #newerVersion = inject(NewerVersion);

  /** The transactions as stored; null when none was. A save that was refused is only repeated for a card charge. */
  store(sales: Transaction[], saving: Saving): Promise<SavedTransaction[] | null> {
    for (const sale of sales) saving.work(sale);
    const store = () => this.#store(sales, saving);
    // A card has left its note when it was charged.
    const isNoted = sales.some((sale) => sale.HasUnsavedCardPayment);
    return this.#lock.holdDuring(isNoted ? store() : this.#interrupted.during(interruptedPayment(sales), store));
  }

  async #store(
    sales: Transaction[],
    saving: Saving,
    save = (open: Transaction[]) => this.#save(open, saving, false),
  ): Promise<SavedTransaction[] | null> {
    const standings = await this.#newerVersion.catchUpAll(sales);
    const having = (wanted: Standing) => sales.filter((_, index) => standings[index] === wanted);
    for (const sale of having('changed')) saving.work(sale);

    const arrived = having('arrived').map((sale) => ({ ...sale }) as SavedTransaction);
    const open = sales.filter((sale, index) => standings[index] !== 'over' && sale.unsavedPayments.length);
    const saved = open.length ? await save(open) : null;
    return saved || arrived.length ? [...arrived, ...(saved ?? [])] : null;
  }

  /** @param mayBeStored by an earlier save that was not answered, whatever becomes of this one */
  async #save(sales: Transaction[], saving: Saving, mayBeStored: boolean): Promise<SavedTransaction[] | null> {
    try {
      const saved = await saving.save(sales);
      // Asked now, the back-end may know the payments, and the cashier need not hear of it.
      if (saved === 'unanswered') return this.#store(sales, saving, (open) => this.#ask(open, saving, true));
      if (saved) return this.#tellOverpaid(sales, saved);
    } catch (error) {
      if (error instanceof Overtaken) return this.#store(sales, saving);
    }
    return this.#ask(sales, saving, mayBeStored);
  }

  async #ask(sales: Transaction[], saving: Saving, mayBeStored: boolean): Promise<SavedTransaction[] | null> {
    const payments = sales.flatMap((sale) => sale.unsavedPayments).filter((own) => mayBeStored || isUnsavedCharge(own));
    const hasMoved = roundToCents(sumOf(payments, ({ Amount }) => Amount)) !== 0;
    if (!(mayBeStored || hasMoved) || !(await this.#advice.savesAgain(payments, mayBeStored))) return null;
    return this.#store(sales, saving, (open) => this.#save(open, saving, mayBeStored));
  }

  /** A batch call knows no revisions, so it adds a payment to one that came a moment before it. */
  #tellOverpaid(sales: Transaction[], saved: SavedTransaction[]): SavedTransaction[] {
    for (const { TransactionId, Calc_TotalDue: due } of saved) {
      const sale = sales.find((own) => own.TransactionId === TransactionId);
      if (sale && roundToCents(due) < Math.min(0, sale.TotalDue)) this.#advice.overpaid(sale, due);
    }
    return saved;
  }
}
