/*
 * Reads the sales figures for the transactions report, grouped by day, week or month. The three
 * public methods differ in the action they name and, for weeks, in the extra first weekday. They
 * all pass through #read, which adds the transaction type and returns rows that carry both the
 * figures and the fields of their period.
 */
import { inject, Injectable } from '@angular/core';
import { TransactionType } from '@core/state/transaction-type';
import { ReportReader } from '@core/storage/report-reader';
import type { PeriodFields } from '../periods/periods';

/** What was sold in one period. */
export interface PeriodSales {
  Total: number;
  TotalTax: number;
  Quantity: number;
  ItemsQuantity: number;
  /** By category id, which lines without a category lack. */
  CategoryTotals?: { Key?: string | null; Value: number }[];
}

@Injectable()
export class TransactionsReportService {
  readonly Controller = 'TransactionsReport';

  readonly #reader = inject(ReportReader);

  getDailyTransactions(fromDateString: string, toDateString: string, type: TransactionType) {
    // The shorthand makes the parameter names the names of the values sent, so renaming a
    // parameter changes the request.
    return this.#read('GetDailyTransactions', { fromDateString, toDateString }, type);
  }

  getWeekyTransactions(fromDateString: string, toDateString: string, firstDayOfWeek: number, type: TransactionType) {
    return this.#read('GetWeeklyTransactions', { fromDateString, toDateString, firstDayOfWeek }, type);
  }

  getMonthlyTransactions(fromDateString: string, toDateString: string, type: TransactionType) {
    return this.#read('GetMonthlyTransactions', { fromDateString, toDateString }, type);
  }

  #read(action: string, values: object, type: TransactionType) {
    // All types together are requested with an explicit null; the value is still part of the
    // request.
    const transactionType = type === TransactionType.All ? null : type;
    return this.#reader.list<PeriodSales & PeriodFields>(this.Controller, action, { ...values, transactionType });
  }
}
