/*
 * Shows the payments taken per period, as a table or a chart, and exports them. PeriodReport
 * fetches the periods; the table is computed from them, and the columns, the chart data and the
 * export lines all derive from that table, so they agree with each other. A row can be opened as a
 * list of its payments in a dialog whose code is loaded on demand.
 */
import { Component, computed, inject, Injector, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { LogProvider } from '@core/log/log-provider';
import { PaymentMethodIdToNamePipe } from '@model/pipes/payment-method-id-to-name-pipe';
import type { ChartItem } from '@shared/charts/chart-basics';
import { csvLines } from '@shared/file-export/csv-text';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { PaymentsReportService, type PeriodTakings } from '@www/counter/closing/payments-list/payments-report-service';
import { ChartSwitch } from '../frame/chart-switch';
import { ReportControls } from '../frame/report-controls';
import { ReportToolbar } from '../frame/report-toolbar';
import { injectIsPhone } from '../frame/view-width';
import { IntervalSelector } from '../periods/interval-selector';
import { PeriodChart, stacksOf } from '../periods/period-chart';
import { PeriodReport } from '../periods/period-report';
import { type Period, PERIOD_TITLES, ReportInterval } from '../periods/periods';
import { FigureColumns } from '../table/figure-columns';
import type { ReportColumn } from '../table/report-column';
import { ReportTable } from '../table/report-table';
import { exportLines, type PaymentsRow, paymentsTable } from './payments-table';

/**
 * The dynamic import keeps the payments list out of this page's own bundle until a row is first
 * opened.
 */
const loadPayments = loadOnce(() => import('@www/counter/closing/payments-list/payments-list'));

const EXPORT_NAME = 'payments_export';

@Component({
  selector: 'payments-report-page',
  imports: [ChartSwitch, ExportMenu, IntervalSelector, KIT, PeriodChart, ReportControls, ReportTable, ReportToolbar],
  templateUrl: './payments-report-page.html',
  host: { class: 'page' },
})
export class PaymentsReportPage {
  readonly #dialogs = inject(DialogProvider);
  readonly #exports = inject(FileExportProvider);
  readonly #figures = inject(FigureColumns);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #methodNames = inject(PaymentMethodIdToNamePipe);
  readonly #service = inject(PaymentsReportService);
  readonly #isPhone = injectIsPhone();
  /**
   * Handed around as a bare function, so it is an arrow field that keeps its `this`. Columns,
   * chart and export thereby name a method alike.
   */
  readonly #nameOfMethod = (id: string) => this.#methodNames.transform(id);

  /**
   * One fetcher per interval; only the weekly one needs the first day of the week. The weekly
   * title must come after the spread to replace the shared one.
   */
  protected readonly report = new PeriodReport<PeriodTakings>({
    daily: (from, to) => this.#service.getDailyPayments(from, to),
    weekly: (from, to, firstDay) => this.#service.getWeekyPayments(from, to, firstDay),
    monthly: (from, to) => this.#service.getMonthlyPayments(from, to),
    titles: { ...PERIOD_TITLES, [ReportInterval.Weekly]: 'Last day of week' },
    onFailure: 'keep',
    logAs: 'payment report',
  });
  protected readonly showChart = signal(false);
  protected readonly table = computed(() => paymentsTable(this.report.periods()));
  protected readonly data = computed(() => stacksOf(this.table().dataSource, this.#nameOfMethod));
  /**
   * There is one column for each payment method in the totals, with that method's tax noted in its
   * footer. A phone drops the pre-tax and tax columns, while the footer notes stay. Name and total
   * are pinned to opposite ends, so they remain in view as methods are added.
   */
  protected readonly columns = computed((): ReportColumn<PaymentsRow>[] => {
    const { dataSource, totals } = this.table();
    const { money } = this.#figures.over(dataSource);
    const taxColumns = [money('subtotal', 'Pre-tax', (row) => row.subtotal), money('tax', 'Tax', (row) => row.tax)];
    return [
      { key: 'name', header: this.report.xAxisLabel(), cell: (row) => row.name, footer: 'Total', pinned: 'start' },
      ...totals.map(({ PaymentMethodId: id, Tax }) => ({
        ...money(id, this.#nameOfMethod(id), (row) => row.amounts.get(id)),
        footerNote: `Tax: ${this.#figures.asMoney(Tax)}`,
      })),
      ...(this.#isPhone() ? [] : taxColumns),
      { ...money('total', 'Total', (row) => row.total), pinned: 'end' },
    ];
  });

  constructor() {
    // Field initializers run before the constructor body, so `report` is ready for this first
    // load.
    void this.updateReport();
  }

  protected updateReport(): Promise<void> {
    return this.report.update();
  }

  /**
   * The dates come from the range's view of the row rather than from the row itself. If the code
   * for the list could not be had, nothing opens.
   */
  protected readonly viewPayments = async (row: Period): Promise<void> => {
    this.#log.log(['Viewing the payments of a row', row.name]);
    const { from, to } = this.report.range.visible(row);
    const code = await loadPayments();
    if (!code) return;
    // Passing this page's injector lets the dialog resolve what is provided here. The list gets
    // its dates through a call on the opened instance, so the dialog has to exist first.
    const dialog = this.#dialogs.openFullScreenNarrow(code.PaymentsList, { injector: this.#injector });
    await dialog.componentInstance.updatePaymentList(from, to);
  };

  /**
   * CSV needs its lines turned into text beforehand, whereas the Excel export takes the cells as
   * they are.
   */
  protected exportToCsv(): void {
    this.#exports.exportToCsv(csvLines(this.#exportLines()), EXPORT_NAME);
  }

  protected exportToExcel(): void {
    this.#exports.exportToExcel(this.#exportLines(), EXPORT_NAME);
  }

  /**
   * Picking an item in the chart is only logged; it opens nothing.
   */
  protected onSelect({ name, seriesName, value }: ChartItem): void {
    this.#log.log({ name, seriesName, value });
  }

  /**
   * Built from the table and not from `columns`, so the narrower set of columns on a phone does
   * not carry over into the file.
   */
  #exportLines(): string[][] {
    return exportLines(this.table(), this.report.xAxisLabel(), this.#nameOfMethod);
  }
}
