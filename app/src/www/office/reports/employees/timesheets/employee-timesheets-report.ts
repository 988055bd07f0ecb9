/*
 * Shows each employee's days, breaks, work and, with the right to see it, wage, and opens the logs
 * behind a row. `updateReport` turns the replies into timesheets, which the table, its totals and
 * both exports share. The name filter works on loaded data and needs no request. Closing the logs
 * dialog loads the report again.
 */
import { Component, computed, inject, Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { getTimeFromMins } from '@core/utilities/times';
import { type ExportFormat, FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { userMatches } from '@shared/pipes/store-user-pipes';
import { EmployeeTimesheet } from '@www/office/staff/timesheet/employee-timesheet';
import { firstValueFrom } from 'rxjs';
import { FigureColumns } from '../../table/figure-columns';
import type { ReportColumn } from '../../table/report-column';
import { ReportTable } from '../../table/report-table';
import { EmployeeTab } from '../employee-tab';
import { prepareDetailedExport, prepareSummaryExport } from './timesheet-export';
import { type Timesheet, updateTimeLogs } from './wages';
import { loadWithWeekBefore } from './week-before';

/**
 * The keys are the values of `ExportFormat`; a new format needs its name here for the question in
 * `export`.
 */
const FORMAT_NAMES = { csv: 'CSV (comma-separated values)', excel: 'Microsoft Excel' };

@Component({
  selector: 'employeeTimesheetsReport',
  imports: [KIT, ReportTable],
  template: `
    <load-state [status]="figures.status()" (retry)="updateReport()">
      @if (figures.value().length) {
        <report-table
          label="Timesheets"
          [columns]="columns()"
          [rows]="rows()"
          [action]="{ label: 'View logs', run: showTimelogs }"
          [openRow]="showTimelogs"
        />
      } @else {
        <empty-state
          icon="schedule"
          heading="No time logs found during the selected date range."
          [message]="filters.seesOthers() ? showAllHint : ''"
        />
      }
    </load-state>
  `,
  host: { class: 'page-content' },
})
export class EmployeeTimesheetsReport extends EmployeeTab<Timesheet[]> {
  readonly #dialogs = inject(DialogProvider);
  readonly #figureColumns = inject(FigureColumns);
  readonly #files = inject(FileExportProvider);
  readonly #injector = inject(Injector);
  readonly #storeNames = inject(StoreIdToNamePipe);
  /**
   * Read once, when the tab is created; the table and the summary export both go by it.
   */
  readonly #canViewWages = !!inject(StateProvider).currentStoreUser?.Role.canViewWages;

  protected readonly showAllHint = 'To show all employees, change "Working employees" to "All employees".';
  /**
   * The template tests `figures`, not these rows, for the empty state, so a name that matches
   * nobody leaves the table in place with its totals.
   */
  protected readonly rows = computed(() =>
    this.figures.value().filter(({ user }) => userMatches(user, this.filters.employeeFilter())),
  );
  /** The totals are everybody's, whomever the name filter hides. */
  protected readonly columns = computed((): ReportColumn<Timesheet>[] => {
    const { count, money, formatted } = this.#figureColumns.over(this.figures.value());
    const span = formatted(getTimeFromMins);
    return [
      {
        key: 'employee',
        header: 'Employee',
        cell: ({ user }) => user.DisplayName,
        footer: 'Total',
        kind: 'text',
        pinned: 'start',
      },
      count('days', 'Days worked', ({ group }) => group.DailyTimeLogs.length),
      span('totalBreak', 'Total break', ({ group }) => group.TotalBreakMinutes),
      span('totalWorked', 'Total work', ({ group }) => group.TotalWorkMinutes),
      ...(this.#canViewWages ? [money('totalWage', 'Total wage', ({ group }) => group.TotalWage)] : []),
    ];
  });

  constructor() {
    super([]);
  }

  updateReport(options?: { isRefresh: boolean }): Promise<void> {
    const { filters } = this;
    // Taken before the request, so that the logs are matched with the staff they were asked for.
    const [staff, storeIds] = [filters.visibleStaff(), filters.storeIds()];
    const call = loadWithWeekBefore(filters.range.whole, staff, (days) =>
      this.service.getEmployeesTimesheets(days, storeIds),
    );
    // The replies come as a pair: the chosen days, then the week before them. `updateTimeLogs`
    // takes the two separately, so keep the order. `options` passes on whether this is a refresh.
    return this.load(
      call,
      ([days, weekBefore]) => updateTimeLogs(days, staff, filters.activeOnly(), weekBefore),
      options,
    );
  }

  override async export(format: ExportFormat): Promise<void> {
    const text = `Select "Summary" to export the currently displayed table to ${FORMAT_NAMES[format]}. Selecting "Detailed", exports all clock in/out data for all employees.`;
    // The answer has three values: true for 'Summary', false for 'Detailed' and undefined for
    // 'Cancel'. `firstValueFrom` rejects if the dialog's stream ends without a value, so
    // cancelling has to emit undefined.
    const isSummary = await firstValueFrom(
      this.#dialogs.showYesNo('Select export type', text, 'Summary', 'Detailed', 'Cancel'),
    );
    // Compared with undefined, because false is a real answer here and a plain falsy test would
    // turn 'Detailed' into a cancel.
    if (isSummary === undefined) return;
    // Only the summary can hold wages, so only it needs the right; the detailed rows need store
    // names, looked up by id.
    const rows = isSummary
      ? prepareSummaryExport(this.figures.value(), { canViewWages: this.#canViewWages })
      : prepareDetailedExport(this.figures.value(), (id) => this.#storeNames.transform(id));
    this.#files.exportData(format, rows, 'timesheet_export');
  }

  /**
   * An arrow function in a field, because the template hands it to the table as a value, both as
   * action and as `openRow`, and `this` has to survive that.
   */
  protected readonly showTimelogs = ({ group }: Timesheet): void => {
    // The injector lets the dialog find the services that are provided for this tab.
    const dialog = this.#dialogs.openFullScreenNarrow(EmployeeTimesheet, { injector: this.#injector });
    // The dialog gets its input through signals on its instance, set right after it opens, and not
    // through dialog data. It shows the logs already loaded for this row.
    const { currentUserId, isReport, pastLogs } = dialog.componentInstance;
    currentUserId.set(group.UserId);
    isReport.set(true);
    pastLogs.set(group.DailyTimeLogs);
    // The rows stay, and with them the keyboard's place.
    dialog.afterClosed().subscribe(() => void this.updateReport({ isRefresh: true }));
  };
}
