/*
 * Shows the processes of one employee over a range of days in a dialog. Construction starts the
 * load, and the reply passes through a store filter and gets prefixed ids on its way into
 * `processes`. The totals and the exported file both read that one value, so they agree on which
 * rows count. A click on a customer leads on to that contact's page.
 */
import { ScrollingModule } from '@angular/cdk/scrolling';
import { PercentPipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { ExportMenu } from '@shared/file-export/export-menu';
import { type ExportFormat, FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import { ReportFigures } from '../../frame/report-figures';
import type { Days } from '../../frame/report-range';
import { type ExportColumn, exportTable } from '../../table/export-table';
import { FigureColumns } from '../../table/figure-columns';
import { EmployeesReportService } from '../employees-report-service';
import { type EmployeeProcessRecord, labelTotals, shareOf, valueOf } from './employee-process-record';

export interface ProcessesOf extends Days {
  selectedUserId: string;
  /** Those of the figure that was opened. The reply has the work in all the company's stores. */
  storeIds?: readonly string[];
}

/** The work that one employee did on some days. */
@Component({
  selector: 'employeeProcesses',
  imports: [ExportMenu, KIT, PercentPipe, ScrollingModule],
  templateUrl: './employee-processes.html',
  styleUrl: './employee-processes.scss',
})
export class EmployeeProcesses {
  protected readonly dialog = inject(MatDialogRef);
  readonly #contactDialogs = inject(ContactDialogs);
  readonly #data = inject<ProcessesOf>(MAT_DIALOG_DATA);
  readonly #db = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #figureColumns = inject(FigureColumns);
  readonly #files = inject(FileExportProvider);
  readonly #service = inject(EmployeesReportService);
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /**
   * A template reaches only the members of its component, so the imported function has to be a
   * field as well.
   */
  protected readonly shareOf = shareOf;
  protected readonly processes = new ReportFigures<EmployeeProcessRecord[]>([], {
    onFailure: 'empty',
    logAs: 'processes result: ',
  });
  /**
   * Inside the arrow the bare name is the imported function, not this field. Both totals are
   * worked out again when `processes` takes a new value.
   */
  protected readonly labelTotals = computed(() => labelTotals(this.processes.value()));
  protected readonly total = computed(() => valueOf(this.processes.value()));

  constructor() {
    void this.updateReport();
  }

  protected updateReport(): Promise<void> {
    // A store that isn't in the user's list gives undefined, which becomes an empty prefix below.
    // With the prefix 'B-', transaction 17 becomes 'B-17'.
    const prefixOf = (id: string) =>
      this.#state.userStoreList?.find(({ StoreId }) => StoreId === id)?.TransactionsPrefix;
    const { selectedUserId, storeIds } = this.#data;
    // Without `storeIds` the test gives undefined and falls back to true, so each row stays; an
    // empty list, by contrast, keeps none. Each row is copied to take its new id, which leaves the
    // reply's own objects as they came.
    return this.processes.load(this.#service.getEmployeeProcesses(this.#data, selectedUserId), (rows) =>
      rows
        .filter(({ StoreId }) => storeIds?.includes(StoreId) ?? true)
        .map((row) => ({ ...row, TransactionId: `${prefixOf(row.StoreId) ?? ''}${row.TransactionId}` })),
    );
  }

  /**
   * Looks the contact up by id in the local database and opens nothing if there is no record. The
   * record is filled into a new contact model before the dialog gets it.
   */
  protected async customerClicked(customerId: string): Promise<void> {
    const record = await this.#db.findContactById(customerId);
    if (record) await this.#contactDialogs.showPage(filled(this.#factory.createContact(), record));
  }

  protected export(format: ExportFormat): void {
    this.#files.exportData(format, this.#prepareProcessListExport(), 'employee_processes');
  }

  #prepareProcessListExport(): string[][] {
    // This is called below without its object, so it has to work without a `this` from the call.
    const money = this.#figureColumns.asExportedMoney;
    // 'Total process' goes through `shareOf`, while 'Transaction Total' is the process's whole
    // `ItemPrice`.
    const columns: ExportColumn<EmployeeProcessRecord>[] = [
      ['Transaction ID', (process) => process.TransactionId],
      ['Customer', (process) => process.Customer?.DisplayName],
      ['Date', (process) => dayjs(process.DateTimeProcessed).format('L  HH:mm:ss')],
      ['Description', (process) => process.ItemText],
      ['Label', (process) => process.ProcessLabel?.Name],
      ['Percentage', (process) => this.#utilities.formatPercent(process.PercentageProcessed)],
      ['Duration (mins)', (process) => shareOf(process, 'Duration')],
      ['Total before surc/disc', (process) => money(shareOf(process, 'OriginalPrice'))],
      ['Total process', (process) => money(shareOf(process, 'ItemPrice'))],
      ['Transaction Total', (process) => money(process.ItemPrice)],
    ];
    return exportTable(this.processes.value(), columns);
  }
}
