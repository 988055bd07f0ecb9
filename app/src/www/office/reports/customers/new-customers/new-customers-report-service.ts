/*
 * Reads the number of new customers per day, week or month between two dates, each through its own
 * action of the same report, and leaves the reply's handling to `ReportReader`.
 */
import { inject, Injectable } from '@angular/core';
import { ReportReader } from '@core/storage/report-reader';
import type { PeriodFields } from '../../periods/periods';

export interface NewCustomers {
  /**
   * Convert it before adding: as a string, '2' + 3 gives '23'.
   */
  Total: number | string;
}

@Injectable()
export class NewCustomersReportService {
  readonly #reader = inject(ReportReader);

  getDailyNewCustomers(fromDateString: string, toDateString: string) {
    return this.#read('DailyNewCustomers', { fromDateString, toDateString });
  }

  /**
   * Only weeks need `firstDayOfWeek`, which is passed on unchanged.
   */
  getWeekyNewCustomers(fromDateString: string, toDateString: string, firstDayOfWeek: number) {
    return this.#read('WeeklyNewCustomers', { fromDateString, toDateString, firstDayOfWeek });
  }

  getMonthlyNewCustomers(fromDateString: string, toDateString: string) {
    return this.#read('MonthlyNewCustomers', { fromDateString, toDateString });
  }

  #read(action: string, values: object) {
    return this.#reader.list<NewCustomers & PeriodFields>('CustomersReport', action, values);
  }
}
