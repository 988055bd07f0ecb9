import { inject } from '@angular/core';
import type { ExportFormat } from '@shared/file-export/file-export-provider';
import type { Observable } from 'rxjs';
import { ReportFigures } from '../frame/report-figures';
import { EmployeeReportFilters } from './employee-report-filters';
import { EmployeesReportService } from './employees-report-service';

/** A tab of the employee reports: it loads by the page's filters whenever the page asks. */
export abstract class EmployeeTab<Figures> {
  protected readonly filters = inject(EmployeeReportFilters);
  protected readonly service = inject(EmployeesReportService);
  protected readonly figures: ReportFigures<Figures>;

  protected constructor(empty: Figures) {
    this.figures = new ReportFigures(empty, { onFailure: 'empty' });
  }

  abstract updateReport(): Promise<void>;

  export?(format: ExportFormat): unknown;

  hasFigures(): boolean {
    return this.figures.status() === 'ready';
  }

  /** Unless they are only refreshed, the old figures go at once: they would stand under another name or period. */
  protected load<Reply>(
    call: Observable<Reply | null>,
    read: (reply: Reply) => Figures,
    { isRefresh = false } = {},
  ): Promise<void> {
    if (!isRefresh) this.figures.status.set('loading');
    return this.figures.load(call, read);
  }
}
