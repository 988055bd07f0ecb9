/*
 * Shows new against returning customers, with a card for each store and, for two or more stores, a
 * summary above them. The store cards use the rows and totals already worked out in each block.
 * The summary turns every store into one row and draws it with the same table component, the store
 * taking the place of the period.
 */
import { Component, computed, inject } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { newReturningTotals } from '../../customers/new-or-returning/new-returning-rows';
import { NewReturningTable } from '../../customers/new-or-returning/new-returning-table';
import { MultiStoreReportService } from '../multi-store-report-service';
import { ReportCard } from '../report-card';
import { ReportLoader } from '../report-loader';
import { visitTotals } from './customer-figures';

@Component({
  selector: 'multi-store-new-vs-returning',
  imports: [NewReturningTable, ReportCard],
  template: `
    @let areSeveral = visits().length > 1;
    @if (areSeveral) {
      <report-card heading="Summary" [isGrowing]="isLoading()" [subtitles]="['Customers snapshot - All stores']">
        <new-returning-table label="Summary" xAxisLabel="Store" [dataSource]="summary()" [totals]="totals()" />
      </report-card>
    }
    @for (card of visits(); track card.store.StoreId) {
      <report-card
        [heading]="card.store.Name"
        [subtitles]="areSeveral ? ['Company: ' + card.company.Name, card.seriesName] : [card.seriesName]"
      >
        <new-returning-table
          [label]="card.store.Name"
          [xAxisLabel]="card.xAxisLabel"
          [dataSource]="card.data"
          [totals]="card.totals"
        />
      </report-card>
    }
  `,
  styles: ':host { display: contents }',
})
export class MultiStoreNewVsReturning {
  readonly #service = inject(MultiStoreReportService);

  protected readonly isLoading = inject(ReportLoader).isLoading;
  /**
   * Blocks of kind 'visits' alone. The template counts them to decide on the summary and on naming
   * the company.
   */
  protected readonly visits = computed(() => this.#service.blocks('visits'));
  /**
   * visitTotals renames the store's totals to the field names of a period row, which is what lets
   * the table and the totals function below accept them.
   */
  protected readonly summary = computed(() => this.visits().map(visitTotals));
  /**
   * Totals of the store totals, made by the function that also totals the periods of a single
   * store, so both levels follow the same rule.
   */
  protected readonly totals = computed(() => newReturningTotals(this.summary()));

  constructor() {
    // Runs once each time the component is created, not on each load.
    inject(LogProvider).log('Multi-store customers report');
  }
}
