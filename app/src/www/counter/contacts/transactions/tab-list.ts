/*
 * Binds the transactions table to a tab, so that the tabs need no wiring of their own. Rows, count
 * and loading state flow down from the tab's paging object, and sorting, paging and retries go
 * back to it. A click on a customer goes to the tab itself, which may override what happens then.
 */
import { Component, input } from '@angular/core';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import type { TransactionsTab } from './transactions-tab';

/** The transactions table, wired to one of the contact's tabs. */
@Component({
  selector: 'tab-list',
  imports: [TransactionsList],
  host: { class: 'page' },
  template: `
    @let paged = tab().paged;
    <transactions-list
      [transactions]="paged.transactions()"
      [totalTransactions]="paged.totalTransactions()"
      [isLoading]="paged.isLoading()"
      [hasFailed]="paged.hasFailed()"
      [pageSetter]="paged.pageSetter"
      [loadAll]="paged.loadAll"
      [showTransactionsSummary]="false"
      [showCustomer]="tab().showCustomer"
      (onSortChange)="paged.sortChanged($event)"
      (onPageChange)="paged.pageChanged($event)"
      (retry)="paged.retry()"
      (customerClicked)="tab().customerClicked($event)"
    />
  `,
})
export class TabList {
  readonly tab = input.required<TransactionsTab>();
}
