/*
 * Shows transactions by the kind of date chosen in the frame, optionally only the overdue ones.
 * Each index from `updateByDateReport` sets the date type and runs `show()`, which adjusts the
 * start date and then calls `updateReport()`. `query()` maps the date type to the matching
 * request.
 */
import { Component, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { DayLimit } from '@shared/dates/day-limit';
import { KIT } from '@shared/kit';
import type { HistoryQuery } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { map } from 'rxjs';
import { DatedHistoryPage } from './dated-history-page';

@Component({
  selector: 'transactions-by-date',
  imports: [KIT, TransactionsList],
  templateUrl: './transactions-by-date.html',
  styleUrl: './dated-history-page.scss',
  host: { class: 'page' },
})
export class TransactionsByDate extends DatedHistoryPage {
  readonly #dayLimit = new DayLimit();
  /** Where "Overdue" began by itself. */
  #longAgo?: Dayjs;

  protected readonly longestMonths = 6;
  protected readonly dateType = signal(this.history.dateTypes[0]);
  protected readonly onlyOverdue = signal(false);

  constructor() {
    super();
    // The subject emits on subscribing, so this also loads the first report. Every new date type
    // switches "only overdue" off.
    this.history.updateByDateReport.pipe(takeUntilDestroyed()).subscribe((index) => {
      this.dateType.set(this.history.dateTypes[index]);
      this.show({ onlyOverdue: false });
    });
  }

  /** What is late by now was hardly taken today. Days that the user has chosen stay. */
  protected show({ onlyOverdue }: { onlyOverdue: boolean }): void {
    const today = dayjs().startOf('day');
    const [from, to] = [this.fromDate(), this.toDate()];
    // Compared by identity, not by day: a date that the user picked is another object and stays,
    // even if it is the same day.
    if (!onlyOverdue && from === this.#longAgo) this.fromDate.set(today);
    // Only an untouched range of today to today is widened. On 15 July the start goes back to 15
    // January, as far as `#dayLimit` permits.
    if (onlyOverdue && from.isSame(today, 'day') && to.isSame(today, 'day')) {
      this.#longAgo = this.#dayLimit.earliest(today.subtract(this.longestMonths, 'months'));
      this.fromDate.set(this.#longAgo);
    }
    this.onlyOverdue.set(onlyOverdue);
    this.updateReport();
  }

  protected query(from: string, to: string): HistoryQuery {
    const { history } = this;
    const { by } = this.dateType();
    switch (by) {
      case 'create':
        // The overdue flag matters for this date type only.
        return this.onlyOverdue() ? history.getOverdueTransactions(from, to) : history.getTransactionsByDate(from, to);
      case 'booking':
        return history.getTransactionsByBookingDate(from, to);
      case 'pickup':
      case 'delivery':
        // These two take the date values themselves instead of the strings, and their reply wraps
        // the list. A missing reply stays null.
        return history[by === 'pickup' ? 'getTransactionsByPickupDate' : 'getTransactionsByDeliveryDate'](
          this.fromDate(),
          this.toDate(),
        ).pipe(map((reply) => reply?.Transactions ?? null));
      default:
        return history.getTransactionsByStatusDate(by, from, to);
    }
  }
}
