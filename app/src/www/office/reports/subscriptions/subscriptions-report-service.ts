import { inject, Injectable } from '@angular/core';
import { ReportReader } from '@core/storage/report-reader';

@Injectable()
export class SubscriptionsReportService {
  readonly #reader = inject(ReportReader);

  /** "empty" stands where a contact's id would, and asks for the subscribers of every customer. */
  getSubscriptions(recurring = false) {
    return this.#reader.list<object>('subscribers', 'ContactSubscriptions/empty', { recurring });
  }
}
