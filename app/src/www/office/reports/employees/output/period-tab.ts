/*
 * Loads one employee's output per period and shapes it for a chart. `updateReport` fetches the
 * rows, names each by its period and sorts them by date; `data` then derives the chart's series
 * from the loaded rows. A subclass supplies the template and the kind of output.
 */
import { computed, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Days } from '../../frame/report-range';
import { PERIOD_TITLES, periodOf, ReportInterval } from '../../periods/periods';
import { EmployeeTab } from '../employee-tab';
import type { Output } from '../employees-report-service';
import { type OutputRow, outputRow } from './output-rows';

/** One employee's sales or work, by day, week or month. */
export abstract class PeriodTab extends EmployeeTab<(OutputRow & Days)[]> {
  protected readonly state = inject(StateProvider);
  protected readonly xAxisLabel = computed(() => PERIOD_TITLES[this.filters.reportType()]);
  /**
   * Each period becomes a group of its own with a single value in it.
   */
  protected readonly data = computed(() => {
    const seriesName = `${ReportInterval[this.filters.reportType()]} ${this.output.toLowerCase()}`;
    return this.figures.value().map(({ name, total }) => ({ name, series: [{ name: seriesName, value: total }] }));
  });

  protected constructor(private readonly output: Output) {
    super([]);
  }

  updateReport(): Promise<void> {
    const { range, reportType, selectedUserId } = this.filters;
    // Read once, so that the service and `periodOf` use the same interval and week start, even if
    // the filter changes before the reply comes.
    const grouping = { interval: reportType(), firstDayOfWeek: this.state.Store?.FirstDayOfWeek ?? 0 };
    return this.load(this.service.getPeriods(this.output, range.whole, selectedUserId(), grouping), (rows) =>
      rows
        .map((row) => {
          const period = periodOf(row, grouping);
          return { ...period, ...outputRow(period.name, row) };
        })
        .sort((a, b) => a.from.diff(b.from)),
    );
  }
}
