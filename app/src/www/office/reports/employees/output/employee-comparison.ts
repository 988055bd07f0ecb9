/*
 * Compares employees over the whole chosen range, by transactions or by processes, as a table or a
 * pie chart. updateReport picks the query by the compared filter, and the load of EmployeeTab
 * stores the resulting rows, from which the columns and the chart slices are computed.
 */
import { Component, computed, inject } from '@angular/core';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import { Echart } from '@shared/charts/echart';
import { pieChartOption } from '@shared/charts/pie-charts';
import { KIT } from '@shared/kit';
import { injectIsWide } from '../../frame/view-width';
import { FigureColumns } from '../../table/figure-columns';
import { ReportTable } from '../../table/report-table';
import { EmployeeTab } from '../employee-tab';
import { outputColumns, type OutputRow, outputRow } from './output-rows';

@Component({
  selector: 'employee-comparison',
  imports: [Echart, KIT, ReportTable],
  template: `
    <load-state [status]="figures.status()" (retry)="updateReport()">
      @if (!figures.value().length) {
        <empty-state icon="pie_chart" heading="Nothing to compare" message="Nobody has any figures on these days." />
      } @else if (filters.showChart()) {
        <div class="card"><app-echart [option]="chartOption()" /></div>
      } @else {
        <report-table label="Comparison" [columns]="columns()" [rows]="figures.value()" />
      }
    </load-state>
  `,
  styles: 'div.card { flex: 1 0 320px }',
  host: { class: 'page-content' },
})
export class EmployeeComparison extends EmployeeTab<OutputRow[]> {
  readonly #figureColumns = inject(FigureColumns);
  readonly #names = inject(UserIdToDisplayNamePipe);
  readonly #isWide = injectIsWide();

  protected readonly columns = computed(() => {
    const { name, before, duration, total } = outputColumns(this.#figureColumns, 'Employee', this.figures.value());
    // Duration is shown for processes only, though outputColumns delivers it either way.
    return this.filters.compared() === 'Processes' ? [name, before, duration, total] : [name, before, total];
  });
  protected readonly chartOption = computed(() => {
    const slices = this.figures.value().map(({ name, total }) => ({ name, value: total }));
    return pieChartOption(slices, { legend: this.#isWide() });
  });

  constructor() {
    // The figures start from this list, so the template can read its length before anything has
    // loaded.
    super([]);
  }

  updateReport(): Promise<void> {
    const { filters, service } = this;
    const call =
      filters.compared() === 'Processes'
        ? service.getAllEmployeesProcesses(filters.range.whole, filters.storeIds())
        : service.getAllEmployeesTransactions(filters.range.whole, filters.storeIds());
    // The reply can hold rows without a user and users that the signed-in role may not see. Both
    // are dropped before a name is looked up, so they reach neither the table nor the chart.
    return this.load(call, (rows) =>
      rows
        .filter(({ UserId }) => UserId && filters.maySee(UserId))
        .map((row) => outputRow(this.#names.transform(row.UserId), row)),
    );
  }
}
