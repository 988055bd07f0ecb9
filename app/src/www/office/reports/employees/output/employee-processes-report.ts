/*
 * Shows what one employee processed per period, as a table or a chart, on top of the loading that
 * PeriodTab supplies. A table row can open a full-screen dialog with the processes behind it, for
 * which it carries its own days besides its figures.
 */
import { Component, computed, inject, Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { KIT } from '@shared/kit';
import type { Days } from '../../frame/report-range';
import { PeriodChart } from '../../periods/period-chart';
import { FigureColumns } from '../../table/figure-columns';
import type { ReportColumn } from '../../table/report-column';
import { ReportTable } from '../../table/report-table';
import { EmployeeProcesses, type ProcessesOf } from './employee-processes';
import { outputColumns, type OutputRow } from './output-rows';
import { PeriodTab } from './period-tab';

@Component({
  selector: 'employee-processes-report',
  imports: [KIT, PeriodChart, ReportTable],
  template: `
    <load-state [status]="figures.status()" (retry)="updateReport()">
      @if (!data().length) {
        <empty-state
          icon="checklist"
          heading="No processes found"
          message="This employee processed nothing on these days."
        />
      } @else if (filters.showChart()) {
        <period-chart yAxisLabel="Total processed" [xAxisLabel]="xAxisLabel()" [data]="data()" />
      } @else {
        <report-table
          label="Processes by period"
          [columns]="columns()"
          [rows]="figures.value()"
          [action]="{ label: 'View processes', run: viewProcesses }"
        />
      }
    </load-state>
  `,
  host: { class: 'page-content' },
})
export class EmployeeProcessesReport extends PeriodTab {
  readonly #dialogs = inject(DialogProvider);
  readonly #figureColumns = inject(FigureColumns);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);

  /**
   * The first column takes its header from the x axis label, so table and chart name the period
   * alike.
   */
  protected readonly columns = computed((): ReportColumn<OutputRow & Days>[] => {
    const { name, before, total, duration } = outputColumns(
      this.#figureColumns,
      this.xAxisLabel(),
      this.figures.value(),
    );
    return [name, before, total, duration];
  });

  constructor() {
    super('Processes');
  }

  /**
   * An arrow property, because the template hands the function itself to the table's action and
   * this must stay bound.
   */
  protected readonly viewProcesses = (row: OutputRow & Days): void => {
    this.#log.log(['Showing processes: ', row.name]);
    // The row's days go through range.visible, as the whole range does in enterTab. The employee
    // is the one selected at the time of the click, and the stores are the current one alone.
    const data: ProcessesOf = {
      ...this.filters.range.visible(row),
      selectedUserId: this.filters.selectedUserId(),
      storeIds: [this.state.Store?.StoreId ?? ''],
    };
    // Passing this component's injector lets the dialog resolve what the page or its route
    // provides, such as EmployeeReportFilters, which the root injector does not hold.
    this.#dialogs.openFullScreenNarrow(EmployeeProcesses, { data, injector: this.#injector });
  };
}
