/*
 * Reads the visits of new and returning customers by day, week or month through ReportReader. Each
 * public method merges the dates and the rule into one set of values for #read, and the weekly one
 * adds the first day of the week.
 */
import { inject, Injectable } from '@angular/core';
import { ReportReader } from '@core/storage/report-reader';
import type { PeriodFields } from '../../periods/periods';
import type { CustomerVisits } from './new-returning-rows';

export interface NewCustomerRule {
  /** 0 by the first transaction, 1 by the date of joining. */
  defineNew: number;
  /**
   * When set, the visits of one day are to count as one.
   */
  groupDailyVisits: boolean;
}

@Injectable()
export class NewVsReturningCustomersReportService {
  readonly #reader = inject(ReportReader);

  getDailyNewVsReturningCustomers(fromDateString: string, toDateString: string, rule: NewCustomerRule) {
    return this.#read('Daily', { fromDateString, toDateString, ...rule });
  }

  getWeekyNewVsReturningCustomers(
    fromDateString: string,
    toDateString: string,
    firstDayOfWeek: number,
    rule: NewCustomerRule,
  ) {
    return this.#read('Weekly', { fromDateString, toDateString, firstDayOfWeek, ...rule });
  }

  getMonthlyNewVsReturningCustomers(fromDateString: string, toDateString: string, rule: NewCustomerRule) {
    return this.#read('Monthly', { fromDateString, toDateString, ...rule });
  }

  #read(interval: string, values: object) {
    // The interval is part of the action's name: Daily gives
    // DailyNewVsReturningCustomerTransactions.
    const action = `${interval}NewVsReturningCustomerTransactions`;
    // Each record also carries the period fields, by which the report can group it.
    return this.#reader.list<CustomerVisits & PeriodFields>('CustomersReport', action, values);
  }
}
