/*
 * Shows sales by day, week or month as a table or a chart, exports them and opens the transactions
 * behind a row. Data runs one way: the report loads periods, the table flattens them, and the
 * chart data, the columns and both exports derive from that one table. Loading is started by
 * updateReport, which runs once on construction and again whenever the opened lists report a
 * change. The loaders read the transaction type at the moment they are called.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { sumOf } from '@model/transaction/line-amounts';
import { csvLines } from '@shared/file-export/csv-text';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { CategoryIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { ChartSwitch } from '../frame/chart-switch';
import { ReportControls } from '../frame/report-controls';
import { ReportLists } from '../frame/report-lists';
import { overlap } from '../frame/report-range';
import { ReportToolbar } from '../frame/report-toolbar';
import { injectIsPhone, injectIsWide } from '../frame/view-width';
import { IntervalSelector } from '../periods/interval-selector';
import { PeriodChart, stacksOf } from '../periods/period-chart';
import { PeriodReport } from '../periods/period-report';
import type { Period } from '../periods/periods';
import { FigureColumns } from '../table/figure-columns';
import type { ReportColumn } from '../table/report-column';
import { ReportTable } from '../table/report-table';
import { exportLines, type SalesRow, salesTable } from './sales-table';
import { showStoreTransactions } from './store-transactions';
import { type PeriodSales, TransactionsReportService } from './transactions-report-service';

const EXPORT_NAME = 'transactions_report';

@Component({
  selector: 'transactions-report-page',
  imports: [
    ChartSwitch,
    ExportMenu,
    IntervalSelector,
    KIT,
    PeriodChart,
    ReportControls,
    ReportTable,
    ReportToolbar,
    TransactionTypePipe,
  ],
  providers: [ReportLists],
  templateUrl: './transactions-report-page.html',
  styles: 'mat-form-field { flex: 0 1 200px; min-inline-size: 0 }',
  host: { class: 'page' },
})
export class TransactionsReportPage {
  readonly #categoryNames = inject(CategoryIdToNamePipe);
  readonly #exports = inject(FileExportProvider);
  readonly #figures = inject(FigureColumns);
  /**
   * Provided by this component, so the lists opened from this page and the subscription in the
   * constructor share one instance.
   */
  readonly #lists = inject(ReportLists);
  readonly #service = inject(TransactionsReportService);
  readonly #isWide = injectIsWide();
  /**
   * An arrow function, because it is handed to stacksOf and exportLines as a plain callback and
   * would lose its object as a method.
   */
  readonly #nameOfCategory = (id: string) => this.#categoryNames.transform(id);

  protected readonly state = inject(StateProvider);
  protected readonly isPhone = injectIsPhone();
  protected readonly allTypes = TransactionType.All;
  /**
   * Starts with the same type that the constructor writes to the shared state; change the two
   * together.
   */
  protected readonly transactionType = signal(TransactionType.Invoice);
  protected readonly showChart = signal(false);
  /**
   * The report calls one of these three loaders for an interval. Each is an arrow function that
   * reads transactionType afresh, so a reload uses the type chosen by then. Only the weekly one
   * needs to know on which day a week starts.
   */
  protected readonly report = new PeriodReport<PeriodSales>({
    daily: (from, to) => this.#service.getDailyTransactions(from, to, this.transactionType()),
    weekly: (from, to, firstDay) => this.#service.getWeekyTransactions(from, to, firstDay, this.transactionType()),
    monthly: (from, to) => this.#service.getMonthlyTransactions(from, to, this.transactionType()),
    onFailure: 'keep',
    logAs: 'transactions report',
  });
  /**
   * Computed once per set of periods and shared by the chart, the columns and the exports, so they
   * cannot disagree about rows or categories.
   */
  protected readonly table = computed(() => salesTable(this.report.periods()));
  protected readonly data = computed(() => stacksOf(this.table().dataSource, this.#nameOfCategory));
  /**
   * Runs again when the table changes, and also when the width does, because narrow views get the
   * shorter headers.
   */
  protected readonly columns = computed((): ReportColumn<SalesRow>[] => {
    const { dataSource, categoryIds } = this.table();
    const { money, count } = this.#figures.over(dataSource);
    // The grand total adds up the category amounts of the rows, not their total fields, and the
    // pre-tax footer is this sum less the tax. Category amounts of 60 and 53 with a tax of 13 give
    // footers of 113 and 100.
    const total = sumOf(dataSource, ({ amounts }) => sumOf([...amounts.values()], Number));
    const tax = sumOf(dataSource, (row) => row.tax);
    // One money column is made for each category id, and its cell is undefined where a period has
    // no such sales. In the pre-tax and total columns the footer stands after the spread, so it
    // replaces any footer that money supplies.
    return [
      { key: 'name', header: this.report.xAxisLabel(), cell: (row) => row.name, footer: 'Total', pinned: 'start' },
      count('quantity', this.#isWide() ? 'Quantity' : 'Qty', (row) => row.quantity),
      count('itemsQuantity', this.#isWide() ? 'Items quantity' : 'Itm Qty', (row) => row.itemsQuantity),
      ...categoryIds.map((id) => money(id, this.#nameOfCategory(id), (row) => row.amounts.get(id))),
      { ...money('subtotal', 'Pre-tax', (row) => row.subtotal), footer: this.#figures.asMoney(total - tax) },
      money('tax', 'Tax', (row) => row.tax),
      { ...money('total', 'Total', (row) => row.total), footer: this.#figures.asMoney(total), pinned: 'end' },
    ];
  });

  constructor() {
    // The shared state gets its type before the first load begins.
    this.state.currentTransactionType = TransactionType.Invoice;
    this.#lists.changed.subscribe(() => void this.updateReport());
    void this.updateReport();
  }

  protected updateReport(): Promise<void> {
    return this.report.update();
  }

  /**
   * Kept as an arrow function so that it can be passed around as a value and still reach this
   * page.
   */
  protected readonly viewTransactions = (row: Period): void => {
    // A period can reach beyond the chosen days, so only the shared part is opened: for a week
    // from the 3rd to the 9th in a report that starts on the 5th, the list begins on the 5th.
    const { from: fromDate, to: toDate } = overlap(row, this.report.days());
    const storeId = this.state.Store?.StoreId ?? '';
    // No currency is passed, since the store is the signed-in one.
    showStoreTransactions(this.#lists, { storeId, transactionType: this.transactionType(), fromDate, toDate });
  };

  protected exportToCsv(): void {
    // The CSV export takes finished text, so the lines are joined by csvLines first; the Excel
    // export below takes the cells themselves.
    this.#exports.exportToCsv(csvLines(this.#exportLines()), EXPORT_NAME);
  }

  protected exportToExcel(): void {
    this.#exports.exportToExcel(this.#exportLines(), EXPORT_NAME);
  }

  /**
   * Both exports come through here and therefore have the same cells. The first column is headed
   * like the axis of the chart.
   */
  #exportLines(): string[][] {
    return exportLines(this.table(), this.report.xAxisLabel(), this.#nameOfCategory);
  }
}
