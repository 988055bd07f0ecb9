/*
 * Builds the back-end queries of the employee reports and shapes their replies. Queries about one
 * employee go through ReportReader, those for a choice of stores post the store ids, and
 * timesheets are left to TimesheetService. productivity is a separate, synchronous step: it takes
 * replies that are already loaded, makes sheets from their time logs and combines these with the
 * figures.
 */
import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { listOrNull, ReportReader } from '@core/storage/report-reader';
import { periodQuery, type TimeLogRecord, TimesheetService } from '@www/office/staff/timesheet/timesheet-service';
import { map, type Observable } from 'rxjs';
import { type Days, queryDays } from '../frame/report-range';
import { type Grouping, type PeriodFields, ReportInterval } from '../periods/periods';
import type { EmployeeProcessRecord } from './output/employee-process-record';
import {
  type Figures,
  type Productivity,
  productivityOf,
  type ProductivityReply,
  type UserFigures,
} from './productivity/productivity';
import { type Staff, updateTimeLogs } from './timesheets/wages';

const CONTROLLER = 'EmployeesReport';

/** What an employee is credited with, as the calls spell it. */
export type Output = 'Transactions' | 'Processes';

/** The queries of the employee reports. Each delivers null when it fails. */
@Injectable()
export class EmployeesReportService {
  readonly #http = inject(HttpServiceProvider);
  readonly #reader = inject(ReportReader);
  readonly #timesheetService = inject(TimesheetService);

  constructor() {
    inject(LogProvider).log('Getting employee report data...');
  }

  /**
   * The days travel in the query string and the store ids as the body. Any outcome other than
   * 'answered' becomes null, so a caller sees one kind of failure.
   */
  getAllEmployeeProductivity(days: Days, storeIds: readonly string[]): Observable<ProductivityReply | null> {
    const path = `${CONTROLLER}/EmployeesProductivity?${toQuery(queryDays(days))}`;
    return this.#http
      .send<ProductivityReply>({ method: 'POST', path, body: storeIds })
      .pipe(map(({ kind, reply }) => (kind === 'answered' ? reply : null)));
  }

  /** The rows and totals of a productivity reply. Whoever is not among the staff's users is left out. */
  productivity(
    [reply, weekBefore]: [ProductivityReply, ProductivityReply?],
    staff: Staff,
    { activeOnly = true } = {},
  ): Productivity {
    // Missing logs, or no week before at all, count as an empty list. The earlier week is passed
    // as an argument of its own and not merged with the reported days.
    const daysOf = (logs?: TimeLogRecord[] | null) => this.#timesheetService.prepareDailyTimeLogs(logs ?? []);
    const sheets = updateTimeLogs(daysOf(reply.TimeLogs), staff, activeOnly, daysOf(weekBefore?.TimeLogs));
    return productivityOf(reply, sheets, staff);
  }

  /** Of one employee in the signed-in store, by day, week or month. */
  getPeriods(output: Output, days: Days, employeeId: string, { interval, firstDayOfWeek }: Grouping) {
    // The action is put together from the enum's member name and the output: Weekly and
    // 'Processes' give GetWeeklyEmployeeProcesses. Renaming a ReportInterval member would
    // therefore change the end point that is called. firstDayOfWeek is sent for weekly periods
    // only, since spreading false adds nothing.
    return this.#reader.list<Figures & PeriodFields>(CONTROLLER, `Get${ReportInterval[interval]}Employee${output}`, {
      ...queryDays(days),
      employeeId,
      ...(interval === ReportInterval.Weekly && { firstDayOfWeek }),
    });
  }

  getEmployeeProcesses(days: Days, employeeId: string): Observable<EmployeeProcessRecord[] | null> {
    return this.#reader.list(CONTROLLER, 'GetEmployeeProcesses', { ...queryDays(days), employeeId });
  }

  getAllEmployeesProcesses(days: Days, storeIds: readonly string[]): Observable<UserFigures[] | null> {
    return this.#byUser('QueryGetAllEmployeesProcessesByStoreIds', days, storeIds);
  }

  getAllEmployeesTransactions(days: Days, storeIds: readonly string[]): Observable<UserFigures[] | null> {
    return this.#byUser('QueryEmployeeTransactionsByStoreIds', days, storeIds);
  }

  getEmployeesTimesheets({ from, to }: Days, storeIds: readonly string[]) {
    return this.#timesheetService.getDailyTimeLogs(from, to, '', storeIds);
  }

  /**
   * Shared by the calls that give figures per user for a choice of stores; they differ only in the
   * action.
   */
  #byUser(action: string, { from, to }: Days, storeIds: readonly string[]) {
    return this.#http
      .postObject<UserFigures[]>(`${CONTROLLER}/${action}`, periodQuery(from, to, null, storeIds))
      .pipe(map(listOrNull));
  }
}
