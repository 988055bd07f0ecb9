/*
 * Two thin views that pick their kind of block out of the service and pass it to the same cards.
 * The transactions view also gives each store in the summary an action that opens its
 * transactions.
 */
import { Component, computed, inject } from '@angular/core';
import { ReportLists } from '../../frame/report-lists';
import { showStoreTransactions } from '../../transactions/store-transactions';
import { MultiStoreReportService } from '../multi-store-report-service';
import { SeriesCards } from './series-cards';
import type { FigureRow } from './store-series';

@Component({
  selector: 'multi-store-transactions',
  imports: [SeriesCards],
  template: `<series-cards
    [series]="series()"
    [storeAction]="{ label: 'View transactions', run: viewTransactions }"
  />`,
  styles: ':host { display: contents }',
})
export class MultiStoreTransactions {
  readonly #lists = inject(ReportLists);
  readonly #service = inject(MultiStoreReportService);

  protected readonly series = computed(() => this.#service.blocks('Transactions'));

  /**
   * An arrow field, so that `this` survives being handed to the table as a callback. Days and type
   * come from the first series, as every series of a load carries the same ones. They are those
   * the figures were loaded for, even if the controls have changed since.
   */
  protected readonly viewTransactions = ({ store }: FigureRow) => {
    const [{ days, transactionType }] = this.series();
    showStoreTransactions(this.#lists, {
      storeId: store.StoreId,
      currency: store,
      transactionType,
      fromDate: days.from,
      toDate: days.to,
    });
  };
}

@Component({
  selector: 'multi-stroe-payments',
  imports: [SeriesCards],
  template: '<series-cards [series]="series()" />',
  styles: ':host { display: contents }',
})
export class MultiStorePayments {
  readonly #service = inject(MultiStoreReportService);

  protected readonly series = computed(() => this.#service.blocks('Payments'));
}
