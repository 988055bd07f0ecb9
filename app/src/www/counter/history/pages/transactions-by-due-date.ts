/*
 * Shows transactions by due date, with the date range and the loading left to the base class.
 */
import { Component } from '@angular/core';
import { KIT } from '@shared/kit';
import type { HistoryQuery } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { DatedHistoryPage } from './dated-history-page';

@Component({
  selector: 'transactions-by-due-date',
  imports: [KIT, TransactionsList],
  templateUrl: './transactions-by-due-date.html',
  styleUrl: './dated-history-page.scss',
  host: { class: 'page' },
})
export class TransactionsByDueDate extends DatedHistoryPage {
  constructor() {
    super();
    // No subject triggers the first report here, so the constructor asks for it, after `super()`
    // has set up the base class.
    this.updateReport();
  }

  protected query(from: string, to: string): HistoryQuery {
    return this.history.getTransactionsByDueDate(from, to);
  }
}
