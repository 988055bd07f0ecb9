import { computed, inject, Injectable, signal } from '@angular/core';
import { Busy } from '@core/state/busy';
import type { Transaction } from '@model/transaction/transaction';
import { CartGuard } from '@www/counter/saved-transaction/actions/cart-guard';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { OrderChoice } from '../order-choice';
import { HistoryPages } from '../pages/history-pages';
import { ActionChoices } from './action-choices';
import { Feedback } from './feedback';
import { RunPayments } from './run-payments';
import { TransactionActioner } from './transaction-actioner';

interface RunRow {
  sale: Transaction;
  status: 'busy' | 'stored' | 'failed';
}

const ALREADY_ACTIONED = 'Transaction already actioned.';

/** One batch: the transactions scanned so far, each actioned once. */
@Injectable()
export class ActionRun {
  readonly #choice = inject(OrderChoice);
  readonly #choices = inject(ActionChoices);
  readonly #payments = inject(RunPayments);
  readonly #actioner = inject(TransactionActioner);
  readonly #feedback = inject(Feedback);
  readonly #history = inject(TransactionHistoryService);
  readonly #pages = inject(HistoryPages);
  readonly #saved = inject(SavedTransactions);
  readonly #carts = inject(CartGuard);
  readonly #busy = inject(Busy);
  readonly #lookUps = signal(0);

  /** Newest first. */
  readonly Transactions = signal<RunRow[]>([]);
  readonly isSearching = computed(() => this.#lookUps() > 0);
  readonly processStarted = computed(() => this.Transactions().length > 0);
  /** A transaction under way must stay listed, or it could be scanned and paid again. */
  readonly isWorking = computed(
    () => this.isSearching() || this.Transactions().some(({ status }) => status === 'busy'),
  );

  reset(): void {
    this.Transactions.set([]);
    this.#payments.reset();
  }

  async searchByTransactionNumber(text: string): Promise<void> {
    if (!text) return;
    if (this.#pages.refusesWhileItemsLoad()) return this.#feedback.play('error');
    if (this.#lists((sale) => sale.TransactionDetails.some((line) => line.TransactionDetailDisplayId === text))) {
      return this.#feedback.refuse(ALREADY_ACTIONED);
    }

    this.#lookUps.update((count) => count + 1);
    const rows = await this.#busy.during(this.#history.getTransactionByTransactionNumber(text));
    const found = await Promise.all((rows ?? []).map((row) => this.#saved.open(row)));
    this.#lookUps.update((count) => count - 1);
    if (!found.length) return this.#feedback.refuse('Transaction not found');

    // The text alone does not tell: it may be a label, in another letter case, or sent twice before the first reply.
    const sales = found.filter((own) => !this.#lists((sale) => sale.TransactionId === own.TransactionId));
    if (sales.length < found.length) this.#feedback.refuse(ALREADY_ACTIONED);
    if (sales.length > 0) this.#feedback.play('found');
    if (sales.filter((sale) => !sale.takesBack).length < 2) {
      await Promise.all(sales.map((sale) => this.#action(sale)));
    } else {
      const meant = await this.#choice.among(sales);
      if (meant) await this.#action(meant);
    }
  }

  async #action(sale: Transaction): Promise<void> {
    // Listed before anything is waited for: the same code may have been read twice.
    const others = (rows: RunRow[]) => rows.filter((row) => row.sale.TransactionId !== sale.TransactionId);
    this.Transactions.update((rows) => [{ sale, status: 'busy' }, ...others(rows)]);
    if (!(await this.#carts.mayChange([sale.TransactionId]))) return this.Transactions.update(others);
    const status = (await this.#actioner.actionTransaction(sale, this.#choices.current())) ? 'stored' : 'failed';
    this.Transactions.update((rows) => rows.map((row) => (row.sale === sale ? { sale, status } : row)));
  }

  /** One that was not saved may be scanned again, unless a card was charged for it. */
  #lists(isIt: (sale: Transaction) => boolean): boolean {
    return this.Transactions().some(
      ({ sale, status }) => (status !== 'failed' || sale.HasUnsavedCardPayment) && isIt(sale),
    );
  }
}
