import { inject, Injectable } from '@angular/core';
import { roundTo } from '@core/utilities/numbers';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { sumOf } from '@model/transaction/line-amounts';
import type { ReportColumn } from './report-column';

type Figure<Row> = (row: Row) => number | undefined;

/** Weighed quantities have fractions, whose sums would otherwise show the dust of their arithmetic. */
export const asCount = (value: number) => roundTo(value, 3);

/** Makes the columns of numbers, whose footers are their sums. */
@Injectable({ providedIn: 'root' })
export class FigureColumns {
  readonly #utilities = inject(UtilitiesProvider);

  readonly asMoney = (amount: number) => this.#utilities.formatInCurrency(amount);

  /** Files show the cents of every currency. */
  readonly asExportedMoney = (amount: number) => this.#utilities.formatCurrency(amount, true);

  /** `rows` are those that the footers add up. A row without the figure has an empty cell. */
  over<Row>(rows: readonly Row[], { sortable = false } = {}) {
    const formatted =
      (format: (value: number) => string | number) =>
      (key: string, header: string, figure: Figure<Row>): ReportColumn<Row> => ({
        key,
        header,
        kind: 'figure',
        cell: (row) => {
          const value = figure(row);
          return value === undefined ? '' : format(value);
        },
        footer: format(sumOf(rows, figure)),
        sortBy: sortable ? figure : undefined,
      });
    return { formatted, money: formatted(this.asMoney), count: formatted(asCount) };
  }
}
