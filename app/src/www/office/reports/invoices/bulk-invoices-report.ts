/*
 * Shows the invoices of a date range as a sortable table with totals, and exports what it shows.
 * Fetched records become rows in `report`; from there computed signals filter out paid rows, build
 * the columns with their totals, and sort. So a reload or a dropped row needs no more than a new
 * array in `report.value`. Loading waits for the store's items, and the details dialog reloads the
 * report unless it answers false.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { Sort } from '@angular/material/sort';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import type { Invoice } from '@model/invoice/invoice';
import { ModelFactory } from '@model/model-factory';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { ReportControls } from '../frame/report-controls';
import { ReportFigures } from '../frame/report-figures';
import { ReportLists } from '../frame/report-lists';
import { ReportRange } from '../frame/report-range';
import { ReportToolbar } from '../frame/report-toolbar';
import { FigureColumns } from '../table/figure-columns';
import { type ReportColumn, sortRows } from '../table/report-column';
import { ReportCell, ReportTable } from '../table/report-table';
import { BulkInvoiceTransactions } from './bulk-invoice-transactions';
import { BulkInvoicesReportService } from './bulk-invoices-report-service';
import { InvoiceRowActions } from './invoice-row-actions';
import { type BulkInvoiceReportRow as Row, dayText, exportData, invoiceRow, statusOf } from './invoice-rows';

const EXPORT_NAME = 'bulk_invoices_export';

/**
 * Shows the day as text but sorts by its timestamp, so the order doesn't depend on how dates are
 * written. An invoice without that day gets an empty cell and no sort value.
 */
function dayColumn(key: string, header: string, dayOf: (invoice: Invoice) => Dayjs | null): ReportColumn<Row> {
  return { key, header, cell: (row) => dayText(dayOf(row.invoice)), sortBy: (row) => dayOf(row.invoice)?.valueOf() };
}

@Component({
  selector: 'bulk-invoices-report',
  imports: [ExportMenu, InvoiceRowActions, KIT, ReportCell, ReportControls, ReportTable, ReportToolbar],
  providers: [ReportLists],
  templateUrl: './bulk-invoices-report.html',
  host: { class: 'page' },
})
export class BulkInvoicesReport {
  readonly #exports = inject(FileExportProvider);
  readonly #factory = inject(ModelFactory);
  readonly #figures = inject(FigureColumns);
  readonly #lists = inject(ReportLists);
  readonly #service = inject(BulkInvoicesReportService);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  protected readonly statusOf = statusOf;
  protected readonly range = new ReportRange();
  protected readonly report = new ReportFigures<Row[]>([], { onFailure: 'empty', logAs: 'invoices:' });
  protected readonly excludePaid = signal(false);
  protected readonly sortState = signal<Sort>({ active: 'InvoiceDate', direction: 'desc' });
  /**
   * The totals are taken over these rows, so leaving out paid invoices changes the footer as well
   * as the list. The switch is read once a paid row turns up; without one it makes no difference
   * to the result.
   */
  readonly #rows = computed(() => this.report.value().filter(({ paid }) => !paid || !this.excludePaid()));
  protected readonly displayedRows = computed(() => sortRows(this.#rows(), this.columns(), this.sortState()));
  /**
   * Rebuilt when the rows or the view size change. As long as the view size isn't known it counts
   * as XS, which gives the narrow order with the amount due near the front.
   */
  protected readonly columns = computed((): ReportColumn<Row>[] => {
    // Takes the unsorted rows on purpose: `displayedRows` reads these columns to sort, so reading
    // it here would make the two signals depend on each other in a circle.
    const { money } = this.#figures.over(this.#rows(), { sortable: true });
    const name = ({ invoice }: Row) => invoice.Customer?.DisplayName ?? '';
    const phone = ({ invoice }: Row) => invoice.Customer?.getPhoneNumber();
    const id: ReportColumn<Row> = {
      key: 'Id',
      header: 'Inv #',
      sortBy: ({ invoice }) => invoice.Id,
      footer: 'Totals',
      pinned: 'start',
    };
    // The name serves as both cell and sort value; a missing customer becomes an empty string, so
    // the sort has text to compare.
    const customer: ReportColumn<Row> = {
      key: 'Customer',
      header: 'Customer',
      kind: 'text',
      cell: name,
      note: phone,
      sortBy: name,
    };
    const days = [
      dayColumn('InvoiceDate', 'Date', (invoice) => invoice.InvoiceDate),
      dayColumn('FromDate', 'From', (invoice) => invoice.InvoiceFromDate),
      dayColumn('ToDate', 'To', (invoice) => invoice.InvoiceToDate),
      dayColumn('DueDate', 'Due date', (invoice) => invoice.DueDate),
    ];
    const amounts = [
      money('TotalExTax', 'Ex tax', (row) => row.TotalExTax),
      money('TotalTax', 'Tax', (row) => row.TotalTax),
      money('TotalIncTax', 'Inc tax', (row) => row.TotalIncTax),
    ];
    const due = money('TotalDue', 'Due', (row) => row.TotalDue);
    // Sorts unpaid as 0 and paid as 1, so each group stays together.
    const status: ReportColumn<Row> = { key: 'IsPaid', header: 'Status', sortBy: ({ paid }) => Number(paid) };
    const actions: ReportColumn<Row> = { key: 'Actions', header: 'Actions', kind: 'controls', pinned: 'end' };
    // Only a very wide window shows them all, so elsewhere what is owed comes before the rest.
    return (this.#state.currentViewSize ?? ViewSize.XS) < ViewSize.XL
      ? [id, customer, due, status, ...days, ...amounts, actions]
      : [id, customer, ...days, ...amounts, due, status, actions];
  });

  constructor() {
    void this.updateReport();
  }

  protected async updateReport(): Promise<void> {
    // Nothing is fetched while the store's items are still loading; the user gets a toast from
    // which to start again.
    if (this.#state.IsLoadingItemsAndImages) return this.#offerToTryAgain();
    const { fromDateString, toDateString } = this.range.days();
    // Each record fills a new invoice model, and the row around it holds the amounts as numbers. A
    // reload therefore replaces the invoice objects that an earlier list handed out.
    await this.report.load(this.#service.getInvoicesWithTotals(fromDateString, toDateString), (records) =>
      records.map((record) => invoiceRow(filled(this.#factory.createInvoice(), record.Invoice), record)),
    );
    // A record without its customer has looked it up meanwhile.
    await Promise.all(this.report.value().map(({ invoice }) => invoice.customerLoaded));
    // The customers were filled in on the same invoice objects, which a signal can't notice. A new
    // array with the same rows makes the columns and the sort by customer name run again.
    this.report.value.update((rows) => [...rows]);
  }

  protected readonly viewDetails = async ({ invoice }: Row): Promise<void> => {
    // Set before the dialog opens, so whatever reads the current invoice from then on finds this
    // one.
    this.#state.currentInvoice = invoice;
    // An answer of false is the one result that skips the reload; true and no answer both fetch
    // again.
    const dialog = this.#lists.open<BulkInvoiceTransactions, boolean>(BulkInvoiceTransactions);
    // A device's Back button closes it without an answer.
    if ((await firstValueFrom(dialog.afterClosed())) !== false) await this.updateReport();
  };

  /**
   * Takes a deleted invoice out without fetching the report again. It compares ids and not
   * objects, so it still finds the row if a reload has replaced the invoice meanwhile. The totals
   * follow, as they come from the same signal.
   */
  protected drop({ InvoiceId }: Invoice): void {
    this.report.value.update((rows) => rows.filter(({ invoice }) => invoice.InvoiceId !== InvoiceId));
  }

  /**
   * Exports the rows as displayed, so the sort order and the choice to exclude paid invoices carry
   * over into the file.
   */
  protected exportToCsv(): void {
    this.#exports.exportDataToCsv(exportData(this.displayedRows()), EXPORT_NAME);
  }

  protected exportToExcel(): void {
    this.#exports.exportDataToExcel(exportData(this.displayedRows()), EXPORT_NAME);
  }

  /**
   * A status other than 'loading' is left alone, so figures that are already on the screen aren't
   * marked as failed because a later update came too early.
   */
  #offerToTryAgain(): void {
    // The toast goes away, and a spinner would be left turning for ever.
    if (this.report.status() === 'loading') this.report.status.set('failed');
    // The report isn't tried again by itself. Pressing the button runs the whole update, which
    // shows this toast once more if the items are still loading.
    this.#toasts
      .toast('Loading items... Please try again in a few seconds.', 'Try now')
      .onAction()
      .subscribe(() => void this.updateReport());
  }
}
