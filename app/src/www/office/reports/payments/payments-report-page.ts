import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, Injector, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { MatIcon } from '@angular/material/icon';
import { MatTableModule } from '@angular/material/table';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { dayjs } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { PaymentMethodIdToNamePipe } from '@model/pipes/payment-method-id-to-name-pipe';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { stackedBarChartOption } from '@shared/charts/bar-charts';
import type { ChartItem } from '@shared/charts/chart-basics';
import { Echart } from '@shared/charts/echart';
import { MDatePicker } from '@shared/dates/m-date-picker/m-date-picker';
import { shortDate } from '@shared/dates/short-date';
import { EmptyState } from '@shared/empty-state/empty-state';
import { csvCell } from '@shared/file-export/csv-text';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { LatestLoad } from '@shared/load-state/latest-load';
import { LoadState } from '@shared/load-state/load-state';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import { RefreshButton } from '@shared/refresh-button/refresh-button';
import { PaymentsReportService, type PeriodTakings } from '@www/counter/closing/payments-list/payments-report-service';
import type { Observable } from 'rxjs';
import { IntervalSelector, ReportInterval } from '../interval-selector';
import { exportLines, paymentsTable } from './payments-table';
import { dayOf, groupByPeriod, monthOf, type Period, type PeriodGroup, weekOf } from './periods';
import { TotalsPipe } from './totals-pipe';

const EXPORT_NAME = 'payments_export';

@Component({
  selector: 'payments-report-page',
  imports: [
    BackToolbar,
    Echart,
    EmptyState,
    ExportMenu,
    IntervalSelector,
    LoadState,
    MatButton,
    MatButtonToggleModule,
    MatIcon,
    MatIconButton,
    MatTableModule,
    MDatePicker,
    MoneyPipe,
    NgTemplateOutlet,
    PaymentMethodIdToNamePipe,
    RefreshButton,
    TotalsPipe,
  ],
  templateUrl: './payments-report-page.html',
  styleUrl: './payments-report-page.scss',
  host: { class: 'page' },
})
export class PaymentsReportPage {
  protected readonly state = inject(StateProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #exports = inject(FileExportProvider);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #methodNames = inject(PaymentMethodIdToNamePipe);
  readonly #service = inject(PaymentsReportService);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #showsLegend = (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.MD;
  readonly #nameOfMethod = (id: string) => this.#methodNames.transform(id);

  protected readonly load = new LatestLoad();
  protected readonly fromDate = signal(dayjs().subtract(1, 'week'));
  protected readonly toDate = signal(dayjs());
  protected readonly reportType = signal(ReportInterval.Daily);
  protected readonly showChart = signal(false);
  protected readonly xAxisLabel = signal('Date');
  protected readonly data = signal<PeriodGroup[]>([]);
  protected readonly table = computed(() => paymentsTable(this.data()));
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly displayedColumns = computed(() => [
    'name',
    ...this.table().paymentMethodIds,
    ...(this.isPhone() ? [] : ['subtotal', 'tax']),
    'total',
    'star',
  ]);
  protected readonly chartOption = computed(() =>
    stackedBarChartOption(this.data(), {
      legend: this.#showsLegend,
      // A phone's bars are narrower than an amount; the totals above them still show.
      showDataLabel: !this.isPhone(),
      showXAxisLabel: true,
      xAxisLabel: this.xAxisLabel(),
      showYAxisLabel: true,
      yAxisLabel: 'Total payments',
      yFormat: (amount) => (amount ? this.#utilities.formatCurrency(amount, true) : ''),
    }),
  );

  constructor() {
    void this.updateReport();
  }

  protected updateReport(): Promise<void> {
    const [from, to] = [this.fromDate(), this.toDate()].map(shortDate);
    const firstDay = this.state.Store?.FirstDayOfWeek ?? 0;
    switch (this.reportType()) {
      case ReportInterval.Daily:
        this.#log.log('payment report daily');
        return this.#show('Date', this.#service.getDailyPayments(from, to), dayOf);
      case ReportInterval.Weekly:
        return this.#show('Last day of week', this.#service.getWeekyPayments(from, to, firstDay), (row) =>
          weekOf(row, firstDay),
        );
      case ReportInterval.Monthly:
        return this.#show('Month / Year', this.#service.getMonthlyPayments(from, to), monthOf);
    }
  }

  protected async viewPayments(row: Period): Promise<void> {
    this.#log.log('Viewing the payments of a row');
    this.#log.log(row);
    const { PaymentsList } = await import('@www/counter/closing/payments-list/payments-list');
    const dialog = this.#dialogs.openFullScreenNarrow(PaymentsList, { injector: this.#injector });
    await dialog.componentInstance.updatePaymentList(row.from, row.to);
  }

  protected exportToCsv(): void {
    const lines = this.#exportLines().map((cells) => `${cells.map(csvCell).join(',')}\n`);
    this.#exports.exportToCsv(lines.join(''), EXPORT_NAME);
  }

  protected exportToExcel(): void {
    this.#exports.exportToExcel(this.#exportLines(), EXPORT_NAME);
  }

  protected onSelect({ name, seriesName, value }: ChartItem): void {
    this.#log.log({ name, seriesName, value });
  }

  async #show<Row extends PeriodTakings>(
    title: string,
    call: Observable<Row[] | null>,
    periodOf: (row: Row) => Period,
  ) {
    const rows = await this.load.run(call);
    if (!rows) return;
    this.#log.log(rows);
    this.xAxisLabel.set(title);
    this.data.set(groupByPeriod(rows, periodOf, this.#nameOfMethod));
  }

  #exportLines(): string[][] {
    return exportLines(this.table(), this.xAxisLabel(), this.#nameOfMethod);
  }
}
