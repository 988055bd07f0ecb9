/*
 * Shows what was sold per item in a range of days, as a table, bars or a pie, and exports it. The
 * fetched rows are kept raw in `report`; `transactionItems` derives named, numeric items from
 * them, largest quantity first, and the columns, the sorted table and the export build on that
 * list. Names can therefore be filled in later without fetching the figures again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { numeric } from '@model/transaction/line-amounts';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { DatePipe } from '@shared/pipes/date-pipe';
import { ItemIdToNamePipe } from '@shared/pipes/item-pipes';
import { ReportControls } from '../frame/report-controls';
import { ReportFigures } from '../frame/report-figures';
import { ReportRange } from '../frame/report-range';
import { ReportToolbar } from '../frame/report-toolbar';
import { exportTable } from '../table/export-table';
import { FigureColumns } from '../table/figure-columns';
import { type ReportColumn, sortRows, UNSORTED } from '../table/report-column';
import { ReportTable } from '../table/report-table';
import { ItemsChart } from './items-chart';
import { ItemsChartChoices } from './items-chart-choices';
import { type ItemsReportRow, ItemsReportService } from './items-report-service';

const EXPORT_NAME = 'items_report';

type SoldItem = ReturnType<typeof soldItem> & { name: string };

/**
 * Makes every figure a number, including those that are null or left out, because the sort
 * subtracts them and the footers add them up.
 */
function soldItem({ ItemId, Quantity, Duration, Total, TotalBeforeSurchargeDiscount }: ItemsReportRow) {
  return {
    ItemId,
    Quantity: numeric(Quantity),
    Duration: numeric(Duration),
    Total: numeric(Total),
    TotalBeforeSurchargeDiscount: numeric(TotalBeforeSurchargeDiscount),
  };
}

@Component({
  selector: 'items-report',
  imports: [ExportMenu, ItemsChart, KIT, ReportControls, ReportTable, ReportToolbar],
  templateUrl: './items-report.html',
  host: { class: 'page' },
})
export class ItemsReport {
  readonly #dates = inject(DatePipe);
  readonly #exports = inject(FileExportProvider);
  readonly #figures = inject(FigureColumns);
  readonly #itemNames = inject(ItemIdToNamePipe);
  readonly #log = inject(LogProvider);
  readonly #service = inject(ItemsReportService);
  readonly #state = inject(StateProvider);

  protected readonly range = new ReportRange();
  protected readonly report = new ReportFigures<ItemsReportRow[]>([], {
    onFailure: 'keep',
    logAs: 'Transaction items:',
  });
  protected readonly displayMode = signal<'table' | 'bars' | 'pie'>('table');
  protected readonly chartChoices = new ItemsChartChoices();
  protected readonly tableSort = signal(UNSORTED);
  /**
   * The mapping makes a new array, so sorting in place leaves the report's own rows in the order
   * they came. Items of equal quantity keep that order too.
   */
  protected readonly transactionItems = computed((): SoldItem[] => {
    // Named again once the store's items have arrived.
    void this.#state.IsLoadingItemsAndImages;
    return this.report
      .value()
      .map((row) => ({ ...soldItem(row), name: this.#itemNames.transform(row.ItemId, true) }))
      .sort((a, b) => b.Quantity - a.Quantity);
  });
  /**
   * Applies the table's sort on top of the order by quantity. The export doesn't use this list.
   */
  protected readonly sortedItems = computed(() => sortRows(this.transactionItems(), this.columns(), this.tableSort()));
  protected readonly columns = computed((): ReportColumn<SoldItem>[] => {
    // Totals are taken over the unsorted items, because `sortedItems` reads these columns and the
    // two would otherwise depend on each other in a circle.
    const { money, count, formatted } = this.#figures.over(this.transactionItems(), { sortable: true });
    // Turns minutes into a readable span for the duration column. That column appears when
    // progress tracking is on, whereas the export has the minutes in any case.
    const duration = formatted((minutes) => this.#dates.transform(minutes, 'minutetospan'));
    const name = (row: SoldItem) => row.name;
    return [
      { key: 'name', header: 'Item / Variant', kind: 'text', cell: name, sortBy: name, footer: 'Total' },
      count('quantity', 'Quantity', (row) => row.Quantity),
      ...(this.#state.enableProgressTracking ? [duration('duration', 'Duration', (row) => row.Duration)] : []),
      money('beforeSurcDisc', 'Total before surc/disc', (row) => row.TotalBeforeSurchargeDiscount),
      { ...money('total', 'Total', (row) => row.Total), pinned: 'end' },
    ];
  });

  constructor() {
    // Starts without waiting for the store's items, since the names are worked out again when
    // those arrive.
    void this.updateReport();
  }

  protected updateReport(): Promise<void> {
    const { fromDateString, toDateString } = this.range.days();
    // Stores the rows unchanged; converting them here would tie the item names to the moment of
    // the fetch.
    return this.report.load(this.#service.getTransactionsByItems(fromDateString, toDateString), (rows) => rows);
  }

  protected exportToCsv(): void {
    this.#exports.exportDataToCsv(this.#prepareItemsExport(), EXPORT_NAME);
  }

  protected exportToExcel(): void {
    this.#exports.exportDataToExcel(this.#prepareItemsExport(), EXPORT_NAME);
  }

  /**
   * Follows the order by quantity, whatever sort the table has. Quantity and duration go out as
   * plain numbers, while the two totals pass through the money format for exports.
   */
  #prepareItemsExport() {
    const money = this.#figures.asExportedMoney;
    return exportTable(this.transactionItems(), [
      ['Item', (row) => row.name],
      ['SKU', (row) => this.#skuOf(row.ItemId)],
      ['Quantity', (row) => row.Quantity],
      ['Duration (minutes)', (row) => row.Duration],
      ['Total', (row) => money(row.Total)],
      ['Total before surcharge/discount', (row) => money(row.TotalBeforeSurchargeDiscount)],
    ]);
  }

  #skuOf(itemId: string) {
    // Without a store, or for an item that the store doesn't have, the SKU stays undefined. The
    // row is still exported with its figures, and the log tells which item it was.
    const item = this.#state.Store?.getItem(itemId);
    if (!item) this.#log.log(`ItemId: ${itemId} is not added to this store.`);
    return item?.SKU;
  }
}
