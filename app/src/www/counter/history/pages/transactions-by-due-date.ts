import { Component } from '@angular/core';
import { MDatePicker } from '@shared/dates/m-date-picker/m-date-picker';
import { RefreshButton } from '@shared/refresh-button/refresh-button';
import type { HistoryQuery } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { DatedHistoryPage } from './dated-history-page';

@Component({
  selector: 'transactions-by-due-date',
  imports: [MDatePicker, RefreshButton, TransactionsList],
  templateUrl: './transactions-by-due-date.html',
  styleUrl: './dated-history-page.scss',
  host: { class: 'page' },
})
export class TransactionsByDueDate extends DatedHistoryPage {
  constructor() {
    super();
    this.updateReport();
  }

  protected query(from: string, to: string): HistoryQuery {
    return this.history.getTransactionsByDueDate(from, to);
  }
}
