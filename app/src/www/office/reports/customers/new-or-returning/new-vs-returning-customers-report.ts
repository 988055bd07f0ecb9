/*
 * Compares new with returning customers over periods, under a rule that decides who counts as new.
 * PeriodReport fetches the records with that rule, and dataSource turns its periods into rows. The
 * totals, the chart data and the exports all start from dataSource, so they show the same figures.
 * The constructor registers the exports before it starts the first load.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { csvLines } from '@shared/file-export/csv-text';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { ReportControls } from '../../frame/report-controls';
import { ReportSettings } from '../../frame/report-settings';
import { IntervalSelector } from '../../periods/interval-selector';
import { PeriodChart } from '../../periods/period-chart';
import { PeriodReport } from '../../periods/period-report';
import { ChartTabViews } from '../chart-tab-views';
import { CustomersReportUi } from '../customers-report-ui';
import { NewCustomerRuleFields } from './new-customer-rule-fields';
import { type CustomerVisits, newReturningExport, newReturningRows, newReturningTotals } from './new-returning-rows';
import { NewReturningTable } from './new-returning-table';
import {
  type NewCustomerRule,
  NewVsReturningCustomersReportService,
} from './new-vs-returning-customers-report-service';

const EXPORT_NAME = 'new_vs_returning_export';

@Component({
  selector: 'new-vs-returning-customers-report',
  imports: [
    ChartTabViews,
    IntervalSelector,
    KIT,
    NewCustomerRuleFields,
    NewReturningTable,
    PeriodChart,
    ReportControls,
    ReportSettings,
  ],
  templateUrl: './new-vs-returning-customers-report.html',
  host: { class: 'page' },
})
export class NewVsReturningCustomersReport {
  readonly #exports = inject(FileExportProvider);
  readonly #service = inject(NewVsReturningCustomersReportService);

  protected readonly ui = inject(CustomersReportUi);
  /**
   * Starts with the first transaction as the mark of a new customer and with daily visits counted
   * separately. The loaders below read it when they run, so a request carries the rule as it
   * stands then.
   */
  protected readonly rule = signal<NewCustomerRule>({ defineNew: 0, groupDailyVisits: false });
  protected readonly report = new PeriodReport<CustomerVisits>({
    daily: (from, to) => this.#service.getDailyNewVsReturningCustomers(from, to, this.rule()),
    weekly: (from, to, firstDay) => this.#service.getWeekyNewVsReturningCustomers(from, to, firstDay, this.rule()),
    monthly: (from, to) => this.#service.getMonthlyNewVsReturningCustomers(from, to, this.rule()),
    onFailure: 'empty',
  });
  protected readonly dataSource = computed(() => newReturningRows(this.report.periods()));
  protected readonly totals = computed(() => newReturningTotals(this.dataSource()));
  /**
   * Charts the amounts, not the numbers of customers, as two series for each period.
   */
  protected readonly data = computed(() =>
    this.dataSource().map((row) => ({
      name: row.name,
      series: [
        { name: 'New', value: row.newCustomersTransactions },
        { name: 'Returning', value: row.returningCustomersTransactions },
      ],
    })),
  );

  constructor() {
    // Evaluated at each export, so the rows and the period header are those of the report at that
    // time.
    const exportRows = () => newReturningExport(this.dataSource(), this.report.xAxisLabel());
    this.ui.joinAsChartTab({
      // Both files get the same rows, but those for CSV go through csvLines first.
      csv: () => this.#exports.exportToCsv(csvLines(exportRows()), EXPORT_NAME),
      excel: () => this.#exports.exportToExcel(exportRows(), EXPORT_NAME),
    });
    // Field initialisers run before the constructor body, so the report and its loaders exist by
    // now.
    void this.report.update();
  }
}
