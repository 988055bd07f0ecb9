/*
 * Lists the transactions of one store between two days in a dialog and exports them.
 * showStoreTransactions opens the dialog and passes the inputs. PagedTransactions decides which
 * page is needed and calls back into #fetch, which builds the request from the inputs. The export
 * goes through the same pages object, so it covers the same store, days and transaction type as
 * the list.
 */
import { Component, inject, input, type OnInit } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { resultOf } from '@core/dialogs/dialog-result';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { momentIn } from '@core/state/store-times';
import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import type { Currency } from '@core/utilities/money';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { DatePipe } from '@shared/pipes/date-pipe';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import {
  PagedTransactions,
  type PageRequest,
  type TransactionsPage,
} from '@www/counter/transaction-list/list/paged-transactions';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import type { ReportLists } from '../frame/report-lists';
import { injectIsPhone } from '../frame/view-width';
import { storeTransactionsExport } from './store-transactions-export';

const EXPORT_NAME = 'transactions_export';

export function showStoreTransactions(
  lists: ReportLists,
  inputs: { storeId: string; currency?: Currency; transactionType: TransactionType; fromDate: Dayjs; toDate: Dayjs },
): void {
  // The caller gets nothing back: the result of the dialog is not used here.
  resultOf(lists.open(StoreTransactions), inputs);
}

/** One store's transactions of some of its days, page by page. */
@Component({
  selector: 'store-transactions',
  imports: [KIT, StoreIdToNamePipe, TransactionsList],
  providers: [UtilitiesProvider],
  templateUrl: './store-transactions.html',
  host: { class: 'page' },
})
export class StoreTransactions implements OnInit {
  readonly storeId = input.required<string>();
  /** The store's, unless it is the signed-in one. */
  readonly currency = input<Currency>();
  readonly transactionType = input.required<TransactionType>();
  readonly fromDate = input.required<Dayjs>();
  readonly toDate = input.required<Dayjs>();

  readonly #dates = inject(DatePipe);
  readonly #exports = inject(FileExportProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  /**
   * Comes from this component's own providers, so the currency set on it does not reach the
   * instance that other screens use.
   */
  readonly #utilities = inject(UtilitiesProvider);

  protected readonly dialog = inject(MatDialogRef);
  protected readonly isPhone = injectIsPhone();
  /**
   * The callback reads the inputs only when a page is requested, which is why the object can be
   * built before the inputs are set.
   */
  protected readonly pages = new PagedTransactions((request) => this.#fetch(request), { asStored: true });

  ngOnInit(): void {
    // Inputs cannot be read in the constructor yet, so the work starts here. The currency is set
    // before the first page is requested.
    this.#utilities.currency = this.currency();
    void this.pages.restart();
  }

  /**
   * The format is the name of the method to call on the export provider. All pages are loaded
   * first, because the list may hold only some of them.
   */
  protected async export(format: 'exportDataToCsv' | 'exportDataToExcel'): Promise<void> {
    const sales = await this.pages.loadAll();
    // Only a missing result ends the export. An empty array passes this check and is exported with
    // no sales.
    if (!sales) return;
    const rows = storeTransactionsExport(sales, (time) => this.#dates.transform(time, 'datetime'));
    this.#exports[format](rows, EXPORT_NAME);
  }

  #fetch({ skip, pageSize }: PageRequest) {
    // The range is widened to whole days before it is converted for the store: 3 to 5 March runs
    // from the start of the 3rd to the end of the 5th. toISOString then writes the moment in UTC.
    const at = (reading: Dayjs) => momentIn(this.#state, this.storeId(), reading).toISOString();
    // A request with skip 50 and pageSize 25 ends in skip=50 and take=25. TransactionType.All is
    // expressed by leaving the type out of the query.
    const query = [
      `fromDate=${at(this.fromDate().startOf('day'))}`,
      `toDate=${at(this.toDate().endOf('day'))}`,
      `skip=${skip}`,
      `take=${pageSize}`,
      ...(this.transactionType() === TransactionType.All ? [] : [`transactionType=${this.transactionType()}`]),
    ];
    const path = `TransactionsReport/GetStoreTransactions?${query.join('&')}`;
    // The store id travels in the body as a JSON string, quotes included, while the other values
    // are in the query.
    return this.#http.postObject<TransactionsPage>(path, JSON.stringify(this.storeId()));
  }
}
