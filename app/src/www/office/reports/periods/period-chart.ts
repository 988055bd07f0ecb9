import { Component, computed, inject, input, output } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { stackedBarChartOption, type StackedRow } from '@shared/charts/bar-charts';
import type { ChartItem } from '@shared/charts/chart-basics';
import { Echart } from '@shared/charts/echart';
import { injectIsPhone, injectIsWide } from '../frame/view-width';

/** The bars of periods whose amounts are kept by the id of a method or a category. */
export function stacksOf(
  periods: readonly { name: string; amounts: ReadonlyMap<string, number> }[],
  nameOf: (id: string) => string,
): StackedRow[] {
  return periods.map(({ name, amounts }) => ({
    name,
    series: Array.from(amounts, ([id, value]) => ({ name: nameOf(id), value })),
  }));
}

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
