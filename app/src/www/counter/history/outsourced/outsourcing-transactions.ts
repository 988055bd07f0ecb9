/*
 * Lists outsourced transactions page by page for a chosen report, pair of stores and period. The
 * form edits the choice, reload checks it and copies it to a second object, and the list requests
 * its pages with that copy. Edits that have not been submitted therefore never mix into the pages
 * of the rows on show.
 */
import { Component, computed, inject } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';
import { PagedTransactions } from '@www/counter/transaction-list/list/paged-transactions';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { ALL_STORES, type OutsourcedReport, OutsourcedReportService } from './outsourced-report-service';

/** The transactions that one store of the company has handed to another to work on. */
@Component({
  selector: 'outsourcing-transactions',
  imports: [KIT, TransactionsList],
  templateUrl: './outsourcing-transactions.html',
  styles: `
    .toolbar {
      row-gap: var(--space-3);
    }
    mat-form-field {
      flex: 1 1 8rem;
      min-inline-size: 0;
      max-inline-size: 14rem;
    }
  `,
  host: { class: 'page' },
})
export class OutsourcingTransactions {
  protected readonly state = inject(StateProvider);
  readonly #service = inject(OutsourcedReportService);
  readonly #toasts = inject(ToastProvider);

  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly stores = [{ StoreId: ALL_STORES, Name: 'All stores' }, ...(this.state.Company?.Stores ?? [])];
  /**
   * Starts with what any store has handed to this one. Without a current store, both sides stand
   * at all stores.
   */
  protected readonly choice = {
    reportType: 'History' as OutsourcedReport,
    fromStoreId: ALL_STORES,
    toStoreId: this.state.Store?.StoreId ?? ALL_STORES,
    fromDate: dayjs().startOf('day'),
    toDate: dayjs().endOf('day'),
  };
  /** The last choice that was not refused: further pages belong to the rows on show. */
  #shown = { ...this.choice };
  /**
   * The page's own values are spread last, so they win over the choice.
   */
  protected readonly list = new PagedTransactions((page) =>
    this.#service.getOutsourcedTransactions({ ...this.#shown, ...page }),
  );

  constructor() {
    this.reload();
  }

  protected reload(): void {
    const { fromStoreId, toStoreId } = this.choice;
    // The same store on both sides is refused, except when both are "All stores". Returning before
    // the copy below keeps further pages in line with the visible rows.
    if (fromStoreId === toStoreId && fromStoreId !== ALL_STORES) {
      this.#toasts.toastError('"Store 1" and "Store 2" cannot be the same');
      return;
    }
    this.#shown = { ...this.choice };
    void this.list.restart();
  }
}
