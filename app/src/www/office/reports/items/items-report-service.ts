/*
 * Fetches the sales figures per item for a range of days. Figures can come as numbers, text or
 * null, so they need converting before they are added or sorted.
 */
import { inject, Injectable } from '@angular/core';
import { ReportReader } from '@core/storage/report-reader';

type Figure = number | string | null;

export interface ItemsReportRow {
  ItemId: string;
  Quantity: Figure;
  /** In minutes. */
  Duration?: Figure;
  Total?: Figure;
  TotalBeforeSurchargeDiscount?: Figure;
}

@Injectable()
export class ItemsReportService {
  readonly #reader = inject(ReportReader);

  getTransactionsByItems(fromDateString: string, toDateString: string) {
    return this.#reader.list<ItemsReportRow>('ItemsReport', 'TransactionsByItems', { fromDateString, toDateString });
  }
}
