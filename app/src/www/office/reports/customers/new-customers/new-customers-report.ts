/*
 * Counts the new customers of each period and prepares them for a bar chart, a table and an
 * export. A PeriodReport fetches the rows through the service by day, week or month, and points
 * adds them up to one value per period. The total, the average, the chart and the exported rows
 * all derive from points, so they agree with each other. The constructor registers the exports and
 * then starts the first load.
 */
import { Component, computed, inject } from '@angular/core';
import { roundTo } from '@core/utilities/numbers';
import { numeric, sumOf } from '@model/transaction/line-amounts';
import { barChartOption } from '@shared/charts/bar-charts';
import type { ChartRow } from '@shared/charts/chart-basics';
import { Echart } from '@shared/charts/echart';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { ReportControls } from '../../frame/report-controls';
import { IntervalSelector } from '../../periods/interval-selector';
import { PeriodReport } from '../../periods/period-report';
import { exportTable } from '../../table/export-table';
import type { ReportColumn } from '../../table/report-column';
import { ReportTable } from '../../table/report-table';
import { ChartTabViews } from '../chart-tab-views';
import { CustomersReportUi } from '../customers-report-ui';
import { type NewCustomers, NewCustomersReportService } from './new-customers-report-service';

const EXPORT_NAME = 'new_customers_export';
const BAR_COLOR = '#5AA454';

@Component({
  selector: 'new-customers-report',
  imports: [ChartTabViews, Echart, IntervalSelector, KIT, ReportControls, ReportTable],
  templateUrl: './new-customers-report.html',
  styles: `
    .summary {
      flex-flow: row wrap;
      gap: var(--space-1) var(--space-6);
    }
    .summary,
    report-table {
      inline-size: min(100%, 600px);
      margin-inline: auto;
    }
    .chart {
      flex: 1 0 320px;
    }
  `,
  host: { class: 'page' },
})
export class NewCustomersReport {
  readonly #exports = inject(FileExportProvider);
  readonly #service = inject(NewCustomersReportService);

  protected readonly ui = inject(CustomersReportUi);
  protected readonly report = new PeriodReport<NewCustomers>({
    daily: (from, to) => this.#service.getDailyNewCustomers(from, to),
    weekly: (from, to, firstDay) => this.#service.getWeekyNewCustomers(from, to, firstDay),
    monthly: (from, to) => this.#service.getMonthlyNewCustomers(from, to),
    onFailure: 'empty',
  });
  /**
   * Several rows in one period are added into a single bar; each Total goes through numeric before
   * it is summed.
   */
  protected readonly points = computed(() =>
    this.report
      .periods()
      .map(({ name, rows }): ChartRow => ({ name, value: sumOf(rows, ({ Total }) => numeric(Total)) })),
  );
  protected readonly totalCustomers = computed(() => sumOf(this.points(), ({ value }) => value));
  /**
   * With no periods the divisor is 1, so an empty report averages 0 instead of NaN. 10 customers
   * over 3 periods give 3.33.
   */
  protected readonly averageCustomers = computed(() => roundTo(this.totalCustomers() / (this.points().length || 1), 2));
  /**
   * The report type serves as the index: 0 gives day, 1 week and 2 month, so this order must match
   * its numbering.
   */
  protected readonly unit = computed(() => ['day', 'week', 'month'][this.report.reportType()]);
  /**
   * The key of the second column is no field of ChartRow; its figure comes from value by way of
   * cell.
   */
  protected readonly columns = computed((): ReportColumn<ChartRow>[] => [
    { key: 'name', header: this.report.xAxisLabel(), cell: ({ name }) => name },
    { key: 'quantity', header: 'New customers', kind: 'figure', cell: ({ value }) => value },
  ]);
  protected readonly chartOption = computed(() =>
    barChartOption(this.points(), {
      colors: [BAR_COLOR],
      showDataLabel: true,
      showXAxisLabel: true,
      xAxisLabel: this.report.xAxisLabel(),
      showYAxisLabel: true,
      yAxisLabel: 'Total customers',
    }),
  );

  constructor() {
    // Passed as functions, so that an export is built from the points at the moment it is asked
    // for.
    this.ui.joinAsChartTab({
      csv: () => this.#exports.exportDataToCsv(this.#exportRows(), EXPORT_NAME),
      excel: () => this.#exports.exportToExcel(this.#exportRows(), EXPORT_NAME),
    });
    // Not awaited, since a constructor cannot wait.
    void this.report.update();
  }

  #exportRows() {
    return exportTable(this.points(), [
      [this.report.xAxisLabel(), ({ name }) => name],
      ['Quantity', ({ value }) => value],
    ]);
  }
}
