/*
 * Asks the backend for one page of transactions outsourced between stores. The day range and the
 * remaining filters are built as separate query parts and joined.
 */
import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { StorageProvider } from '@core/storage/storage-provider';
import type { Dayjs } from '@core/utilities/dates';
import { shortDate } from '@shared/dates/short-date';
import { dayRange } from '@www/counter/saved-transaction/queries/transaction-history-service';
import type { PageRequest, TransactionsPage } from '@www/counter/transaction-list/list/paged-transactions';
import type { Observable } from 'rxjs';

/**
 * A single space, not an empty string; it is sent as a store id like any other.
 */
export const ALL_STORES = ' ';

export type OutsourcedReport = 'History' | 'ByInsertDate' | 'ByDueDate';

export interface OutsourcedQuery extends PageRequest {
  reportType: OutsourcedReport;
  fromDate: Dayjs;
  toDate: Dayjs;
  fromStoreId: string;
  toStoreId: string;
}

@Injectable({ providedIn: 'root' })
export class OutsourcedReportService {
  readonly #storage = inject(StorageProvider);

  getOutsourcedTransactions(query: OutsourcedQuery): Observable<TransactionsPage | null> {
    const { reportType, skip, pageSize, sortBy, isDescending: isDecending, fromStoreId, toStoreId } = query;
    // The History report is asked for with blank days, so the chosen dates affect only the other
    // two reports.
    const day = (date: Dayjs) => (reportType === 'History' ? '' : shortDate(date));
    const days = dayRange(day(query.fromDate), day(query.toDate));
    // The property name becomes the query parameter, so isDecending must keep this spelling.
    const rest = toQuery({ reportType, skip, pageSize, sortBy, isDecending, fromStoreId, toStoreId });
    return this.#storage.getCollection('Outsourcing', 'GetOutsourcedTransactions', `${days}&${rest}`);
  }
}
