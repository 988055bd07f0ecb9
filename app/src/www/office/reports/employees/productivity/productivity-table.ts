/*
 * Shows productivity rows as a sortable table with totals in the footer, for employees or for
 * whole companies. The inputs and the user's rights decide `columns`, and `rows` sorts the data by
 * those columns, so a change in any input they read carries through to the table. Opening an
 * employee's row passes the same days and stores to the processes dialog. The totals arrive
 * ready-made and are only formatted here.
 */
import { formatPercent } from '@angular/common';
import { booleanAttribute, Component, computed, inject, Injector, input, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import { getTimeFromMins } from '@core/utilities/times';
import { KIT } from '@shared/kit';
import { PopOver } from '@shared/pop-over/pop-over';
import { injectStaffRights } from '../../frame/client-companies';
import { FigureColumns } from '../../table/figure-columns';
import { type ReportColumn, sortRows, UNSORTED } from '../../table/report-column';
import { ReportCell, ReportTable } from '../../table/report-table';
import { EmployeeProcesses, type ProcessesOf } from '../output/employee-processes';
import { type EmployeeProductivityRow, type ProductivityFigure, WAGE_FIGURES } from './employee-productivity-row';

/**
 * Describes a figure without its data; `#figureColumn` turns it into a real column.
 */
interface Column {
  key: ProductivityFigure;
  header: string;
  /** An amount of money, unless it is a span of minutes or a ratio, which names its divisor. */
  span?: true;
  /**
   * The divisor is needed for the footer, where a total of zero has to be told apart from a ratio
   * that really is zero.
   */
  over?: ProductivityFigure;
  /** Shown only where the brand tracks progress. */
  tracking?: true;
}

/**
 * The order here is the order on screen.
 */
const COLUMNS: Column[] = [
  { key: 'TransactionsBeforeSurchargeDiscount', header: 'Transactions befor surc/disc' },
  { key: 'TransactionsAmount', header: 'Transactions' },
  { key: 'ProcessBeforeSurchargeDiscount', header: 'Processes before surc/disc', tracking: true },
  { key: 'ProcessAmount', header: 'Processes', tracking: true },
  { key: 'ProcessDuration', header: 'Duration', span: true, tracking: true },
  { key: 'TotalWorkMinutes', header: 'Time logged', span: true },
  { key: 'DurationLogRatio', header: '%Duration/Log', over: 'TotalWorkMinutes', tracking: true },
  { key: 'HourlyWage', header: 'Hourly wage' },
  { key: 'TotalCommission', header: 'Commissions' },
  { key: 'TotalWage', header: 'Total pay' },
  { key: 'NetProcesses', header: 'Net processes', tracking: true },
  { key: 'WageProcessesRatio', header: '%Wage/Processes', over: 'ProcessAmount', tracking: true },
  { key: 'NetTransactions', header: 'Net transactions' },
  { key: 'WageTransactionRatio', header: '%Wage/Transactions', over: 'TransactionsAmount' },
];

/** Its processes dialog needs an `EmployeesReportService` from the route. */
@Component({
  selector: 'productivity-table',
  imports: [KIT, PopOver, ReportCell, ReportTable],
  templateUrl: './productivity-table.html',
  styles: ':host { display: contents }',
})
export class ProductivityTable {
  readonly dataSource = input.required<readonly EmployeeProductivityRow[]>();
  readonly totals = input.required<EmployeeProductivityRow>();
  readonly fromDate = input.required<Dayjs>();
  readonly toDate = input.required<Dayjs>();
  readonly storeIds = input<readonly string[]>();
  readonly label = input('Productivity');
  /** The rows are whole companies, which have no processes to open. */
  readonly byCompany = input(false, { transform: booleanAttribute });

  readonly #dialogs = inject(DialogProvider);
  readonly #figureColumns = inject(FigureColumns);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #rights = injectStaffRights();
  readonly #state = inject(StateProvider);

  protected readonly sort = signal(UNSORTED);
  /**
   * `columns` is declared further down, which works because a computed value runs only when it is
   * first read.
   */
  protected readonly rows = computed(() => sortRows(this.dataSource(), this.columns(), this.sort()));
  protected readonly columns = computed((): ReportColumn<EmployeeProductivityRow>[] => {
    const { enableProgressTracking } = this.#state;
    // A column has to pass both tests. Unlike the exported file, which keeps the wage columns with
    // empty cells, the table leaves them out altogether.
    const shown = COLUMNS.filter(({ tracking }) => enableProgressTracking || !tracking).filter(
      ({ key }) => this.#rights().canViewWages || !WAGE_FIGURES.includes(key),
    );
    const name = (row: EmployeeProductivityRow) => row.DisplayName;
    return [
      {
        key: 'DisplayName',
        header: this.byCompany() ? 'Company' : 'Employee',
        cell: name,
        sortBy: name,
        footer: 'Total',
        kind: 'text',
        pinned: 'start',
      },
      ...shown.map((column) => this.#figureColumn(column)),
    ];
  });

  protected viewProcessDetails(row: EmployeeProductivityRow): void {
    this.#log.log(['Showing processes: ', row]);
    // The stores go along so that the dialog counts the same work as the figure that was opened.
    // Left undefined, they make the dialog keep the work of every store.
    const data: ProcessesOf = {
      selectedUserId: row.UserId,
      from: this.fromDate(),
      to: this.toDate(),
      storeIds: this.storeIds(),
    };
    // A dialog is created outside this component's place in the tree, so it needs this injector to
    // find what the route provides.
    this.#dialogs.openFullScreenNarrow(EmployeeProcesses, { data, injector: this.#injector });
  }

  #figureColumn({ key, header, span, over }: Column): ReportColumn<EmployeeProductivityRow> {
    // `over` is tested first, then `span`, and money is what remains. A ratio keeps up to two
    // decimals: 0.115 shows as '11.5%', where the file has '12%'.
    const format = (value: number) => {
      if (over) return formatPercent(value, 'en-US', '1.0-2');
      return span ? getTimeFromMins(value) : this.#figureColumns.asMoney(value);
    };
    // Read while `columns` is being computed, so new totals also renew the footers.
    const totals = this.totals();
    // A ratio whose divisor adds up to zero shows a bare 0 instead of '0%', as '%Duration/Log'
    // does when nobody logged time. Companies get the formatted value in that case too.
    const footer = over && !totals[over] && !this.byCompany() ? 0 : format(totals[key]);
    const title = key === 'HourlyWage' && this.byCompany() ? 'Hourly wages' : header;
    // The cell is formatted text, but sorting uses the raw number; as text, '1,000' would come
    // before '9'.
    return { key, header: title, kind: 'figure', cell: (row) => format(row[key]), sortBy: (row) => row[key], footer };
  }
}
