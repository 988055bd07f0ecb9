/*
 * Loads what each employee sold, processed and cost on the chosen days, and shows it as a table
 * or, without rows, as an empty state. `updateReport` sends the replies through the service, which
 * makes the rows and totals; `export` writes the rows that are loaded, without a new request.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { type ExportFormat, FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { EmployeeTab } from '../employee-tab';
import { loadWithWeekBefore } from '../timesheets/week-before';
import { EmployeeProductivityRow } from './employee-productivity-row';
import type { Productivity } from './productivity';
import { prepareExport } from './productivity-export';
import { ProductivityTable } from './productivity-table';

@Component({
  selector: 'employee-productivity',
  imports: [KIT, ProductivityTable],
  template: `
    <load-state [status]="figures.status()" (retry)="updateReport()">
      @let report = figures.value();
      @if (report.rows.length) {
        <productivity-table
          [dataSource]="report.rows"
          [totals]="report.totals"
          [fromDate]="filters.range.fromDate()"
          [toDate]="filters.range.toDate()"
          [storeIds]="filters.storeIds()"
        />
      } @else {
        <empty-state
          icon="groups"
          heading="Nothing to report"
          message="Nobody clocked, sold or processed on these days."
        />
      }
    </load-state>
  `,
  host: { class: 'page-content' },
})
export class EmployeeProductivity extends EmployeeTab<Productivity> {
  readonly #files = inject(FileExportProvider);
  readonly #state = inject(StateProvider);

  constructor() {
    // The starting value has a real totals row, so `totals` is never missing before the first
    // load.
    super({ rows: [], totals: new EmployeeProductivityRow() });
  }

  updateReport(): Promise<void> {
    const { filters, service } = this;
    // Taken before the call, so that the replies are matched with the same staff and stores that
    // were asked for.
    const [staff, storeIds] = [filters.visibleStaff(), filters.storeIds()];
    // The loader takes its days as an argument because `loadWithWeekBefore` decides which days to
    // ask for; the stores stay the same.
    const call = loadWithWeekBefore(filters.range.whole, staff, (days) =>
      service.getAllEmployeeProductivity(days, storeIds),
    );
    return this.load(call, (replies) => service.productivity(replies, staff, { activeOnly: filters.activeOnly() }));
  }

  override export(format: ExportFormat): void {
    const { rows } = this.figures.value();
    // Without a store user this is undefined, which the export treats as no right to see wages.
    // Without rows no file is made.
    const canViewWages = this.#state.currentStoreUser?.Role.canViewWages;
    if (rows.length)
      this.#files.exportData(format, prepareExport(rows, { canViewWages }), 'employee_productivity_export');
  }
}
