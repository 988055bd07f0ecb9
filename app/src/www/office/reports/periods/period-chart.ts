import { Component, computed, inject, input, output } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { stackedBarChartOption, type StackedRow } from '@shared/charts/bar-charts';
import type { ChartItem } from '@shared/charts/chart-basics';
import { Echart } from '@shared/charts/echart';
import { injectIsPhone, injectIsWide } from '../frame/view-width';

/** One stacked bar of money for each period. */
@Component({
  selector: 'period-chart',
  imports: [Echart],
  template: '<app-echart [option]="chartOption()" (chartClick)="chartClick.emit($event)" />',
  styles: ':host { flex: 1 0 320px }',
  host: { class: 'card' },
})
export class PeriodChart {
  readonly data = input.required<readonly StackedRow[]>();
  readonly xAxisLabel = input.required<string>();
  readonly yAxisLabel = input.required<string>();
  readonly chartClick = output<ChartItem>();

  readonly #utilities = inject(UtilitiesProvider);
  readonly #isPhone = injectIsPhone();
  readonly #showsLegend = injectIsWide()();

  protected readonly chartOption = computed(() =>
    stackedBarChartOption(this.data(), {
      legend: this.#showsLegend,
      // A phone's bars are narrower than an amount; the totals above them still show.
      showDataLabel: !this.#isPhone(),
      showXAxisLabel: true,
      xAxisLabel: this.xAxisLabel(),
      showYAxisLabel: true,
      yAxisLabel: this.yAxisLabel(),
      yFormat: (amount) => (amount ? this.#utilities.formatCurrency(amount, true) : ''),
    }),
  );
}
