/*
 * Keeps the ticked rows as a set of transaction ids and derives everything else from it and the
 * owner's signals. The records are looked up in the loaded list at each computation, so a tick
 * survives when a row is replaced by a newer record with the same id. All changes go through
 * #select, which replaces the set.
 */
import { computed, type Signal, signal } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';

/** The ticked rows of a transactions list, on whatever page they are. */
export class TransactionSelection {
  private readonly selectedTransactionIds = signal<ReadonlySet<string>>(new Set());

  /** The owner's own records, in its order. */
  readonly selectedTransactions = computed(() => this.loaded().filter((sale) => this.isSelected(sale)));
  readonly selectedTransactionsCount = computed(() => this.selectedTransactions().length);
  /**
   * The count is needed because every is true for an empty list: without it the box would be
   * ticked when the filters leave no rows. Rows still to be loaded also keep it from being ticked.
   */
  readonly selectionToggleChecked = computed(
    () =>
      this.selectedTransactionsCount() > 0 && !this.hasMore() && this.filtered().every((sale) => this.isSelected(sale)),
  );

  /**
   * A sale without progress tracking does not hold this back: one untracked and one done sale give
   * true.
   */
  readonly allDone = this.#every((sale) => !sale.ProgressTracking || sale.IsDone);
  readonly allCollected = this.#every((sale) => !sale.awaitsCollection);
  readonly allPaid = this.#every((sale) => sale.TotalDue === 0);
  readonly progressTracking = computed(() => this.selectedTransactions().some((sale) => sale.ProgressTracking));
  readonly collectionTracking = computed(() => this.selectedTransactions().some((sale) => sale.CollectionTracking));

  constructor(
    private readonly loaded: Signal<Transaction[]>,
    private readonly filtered: Signal<Transaction[]>,
    /** Some rows are not loaded yet. */
    private readonly hasMore: Signal<boolean>,
  ) {}

  isSelected({ TransactionId }: Transaction): boolean {
    return this.selectedTransactionIds().has(TransactionId);
  }

  /**
   * The other rows are told apart by object, not by id, so sale must be the record from the loaded
   * list. Rebuilding from selectedTransactions also drops ids that are no longer loaded.
   */
  toggleTransactionSelection(sale: Transaction, isOn: boolean): void {
    const others = this.selectedTransactions().filter((other) => other !== sale);
    this.#select(isOn ? [...others, sale] : others);
  }

  selectAll(sales: Transaction[]): void {
    this.#select(sales);
  }

  deselectAll(): void {
    this.#select([]);
  }

  /**
   * Unticks what the filters hide, so no action reaches a row out of sight. With nothing ticked
   * the signal is left alone and its dependants do not recompute.
   */
  pruneSelectionToVisible(): void {
    if (this.selectedTransactionIds().size) this.#select(this.filtered().filter((sale) => this.isSelected(sale)));
  }

  #select(sales: Transaction[]): void {
    // A new set each time: a signal compares by identity and would not notice ids added to the old
    // one.
    this.selectedTransactionIds.set(new Set(sales.map(({ TransactionId }) => TransactionId)));
  }

  /**
   * True for an empty selection. The computation is lazy, so the fields above can be set up before
   * loaded is read.
   */
  #every(test: (sale: Transaction) => boolean): Signal<boolean> {
    return computed(() => this.selectedTransactions().every(test));
  }
}
