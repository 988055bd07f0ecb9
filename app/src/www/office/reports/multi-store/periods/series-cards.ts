/*
 * Turns the store series into cards: a summary with one row per store, then one card per store
 * with a row per period. Both kinds of card build their columns from the shared definitions in
 * series-columns, and every figure column, in its cells and its footer, goes through one
 * formatter. The whole is computed from the series input, so new series rebuild all the cards.
 */
import { formatPercent } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { getTimeFromMins } from '@core/utilities/times';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { asCount, FigureColumns } from '../../table/figure-columns';
import type { ReportColumn } from '../../table/report-column';
import { ReportTable, type RowAction } from '../../table/report-table';
import { ReportCard } from '../report-card';
import { COLUMNS, displayedColumns } from './series-columns';
import { calctotals, type Figure, type FigureRow, type StoreSeries, storeTotals } from './store-series';

/** The summary and each store's table, of sales or of payments. */
@Component({
  selector: 'series-cards',
  imports: [ReportCard, ReportTable],
  template: `
    @for (card of cards(); track $index) {
      <report-card [heading]="card.heading" [subtitles]="[card.seriesName]">
        <report-table
          dense
          [label]="card.heading"
          [columns]="card.columns"
          [rows]="card.rows"
          [action]="$first ? storeAction() : undefined"
        />
      </report-card>
    }
  `,
  styles: ':host { display: contents }',
})
export class SeriesCards {
  readonly series = input.required<readonly StoreSeries[]>();
  /** What each row of the summary offers. */
  readonly storeAction = input<RowAction<FigureRow>>();

  readonly #figureColumns = inject(FigureColumns);
  readonly #utilities = inject(UtilitiesProvider);

  /**
   * The summary must stay first, because the template gives the row action to the first card only.
   * An empty input yields no cards, which also keeps #summary from reading the kind of a series
   * that is not there.
   */
  protected readonly cards = computed(() => {
    const series = this.series();
    return series.length ? [this.#summary(series), ...series.map((ofStore) => this.#card(ofStore))] : [];
  });

  #summary(series: readonly StoreSeries[]) {
    const rows = storeTotals(series);
    // The first series speaks for all: one load yields series of a single kind.
    const figures = displayedColumns[series[0].kind].summary.map((figure) => this.#column(figure, rows));
    return { heading: 'Summary', seriesName: 'Store totals', rows, columns: [nameColumn('Store'), ...figures] };
  }

  #card({ kind, store, seriesName, xAxisLabel, dataSource: rows, paymentMethods }: StoreSeries) {
    // Payment method columns are dynamic, so they have no entry in COLUMNS and borrow the money
    // format of the total. A period in which a method was not used has no entry in its map.
    const money = this.#figureColumns.over(rows).formatted((amount) => this.#format('total', amount, store));
    const columns = [
      nameColumn(xAxisLabel),
      ...paymentMethods.map(({ id, name }) => money(id, name, (row) => row.methods?.get(id))),
      ...displayedColumns[kind].store.map((figure) => this.#column(figure, rows, store)),
    ];
    return { heading: store.Name, seriesName, rows, columns };
  }

  /** Without a store it is the summary's, which adds the amounts up as they are, in the signed-in store's currency. */
  #column(figure: Figure, rows: FigureRow[], store?: FigureRow['store']): ReportColumn<FigureRow> {
    const { header, ofStore = header } = COLUMNS[figure];
    return {
      key: figure,
      header: store ? ofStore : header,
      kind: 'figure',
      // Each cell uses its own row's store, so summary rows can show different currencies under
      // one footer.
      cell: (row) => this.#format(figure, row[figure], row.store),
      footer: this.#format(figure, calctotals(rows)[figure], store),
      pinned: figure === 'total' ? 'end' : undefined,
    };
  }

  #format(figure: Figure, value: number, store?: FigureRow['store']): string | number {
    switch (COLUMNS[figure].format) {
      case 'money':
        return this.#utilities.formatInCurrency(value, store);
      case 'percentage':
        // The figure is already in percent while formatPercent multiplies by 100, hence the
        // division: 87.5 becomes 0.875 and shows as 87.5%. At most two decimals are kept, so
        // 33.333 shows as 33.33%.
        return formatPercent(value / 100, 'en-US', '1.0-2');
      case 'minutes':
        return getTimeFromMins(value);
      case 'count':
        return asCount(value);
    }
  }
}

function nameColumn(header: string): ReportColumn<FigureRow> {
  return { key: 'name', header, cell: (row) => row.name, footer: 'Total', kind: 'text', pinned: 'start' };
}
