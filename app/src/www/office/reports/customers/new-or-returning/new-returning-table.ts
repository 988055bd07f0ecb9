/*
 * Shows the new and returning customers of each period in a table, with a share in brackets behind
 * each count and amount that has a counterpart. Rows and totals arrive ready-made as inputs.
 * #withShare builds the four paired columns from them, and the last column adds the two amounts of
 * a row.
 */
import { Component, computed, inject, input } from '@angular/core';
import { roundTo } from '@core/utilities/numbers';
import { FigureColumns } from '../../table/figure-columns';
import type { ReportColumn } from '../../table/report-column';
import { ReportTable } from '../../table/report-table';
import { type NewReturningRow, type NewReturningTotals, shareOf, totalOf } from './new-returning-rows';

type Figure = Exclude<keyof NewReturningRow, 'name'>;

/**
 * Takes a fraction: 1/3 becomes 33.33%. NaN gives an empty text, so a row with nothing to divide
 * shows empty brackets.
 */
const percentage = (share: number) => (Number.isNaN(share) ? '' : `${roundTo(share * 100, 2)}%`);

@Component({
  selector: 'new-returning-table',
  imports: [ReportTable],
  template: '<report-table [label]="label()" [columns]="columns()" [rows]="dataSource()" />',
  styles: ':host { display: contents }',
})
export class NewReturningTable {
  readonly dataSource = input.required<readonly NewReturningRow[]>();
  readonly totals = input.required<NewReturningTotals>();
  readonly xAxisLabel = input.required<string>();
  readonly label = input('New and returning customers by period');

  readonly #asMoney = inject(FigureColumns).asMoney;

  protected readonly columns = computed((): ReportColumn<NewReturningRow>[] => [
    { key: 'name', header: this.xAxisLabel(), cell: (row) => row.name, footer: 'Total', pinned: 'start' },
    this.#withShare('newCustomers', 'returningCustomers', 'New customers', String),
    this.#withShare('returningCustomers', 'newCustomers', 'Returning customers', String),
    this.#withShare(
      'newCustomersTransactions',
      'returningCustomersTransactions',
      'New customers transactions',
      this.#asMoney,
    ),
    this.#withShare(
      'returningCustomersTransactions',
      'newCustomersTransactions',
      'Returning customers transactions',
      this.#asMoney,
    ),
    {
      key: 'total',
      header: 'Total',
      kind: 'figure',
      cell: (row) => this.#asMoney(totalOf(row)),
      footer: this.#asMoney(this.totals().totalTotal),
    },
  ]);

  /**
   * The share is that of key in the sum of key and other, so the two must be counterparts: both
   * counts or both amounts.
   */
  #withShare(
    key: Figure,
    other: Figure,
    header: string,
    format: (value: number) => string,
  ): ReportColumn<NewReturningRow> {
    // newCustomers becomes totalNewCustomers, and the footer adds Ratio for its share. The fields
    // of newReturningTotals must keep to this pattern.
    const total = `total${key[0].toUpperCase()}${key.slice(1)}` as `total${Capitalize<Figure>}`;
    return {
      key,
      header,
      kind: 'figure',
      // 25 against 15 gives 25 / 40, shown as 62.5%.
      cell: (row) => `${format(row[key])} (${percentage(shareOf(row[key], row[other]))})`,
      footer: `${format(this.totals()[total])} (${percentage(this.totals()[`${total}Ratio`])})`,
    };
  }
}
