import { computed, inject, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Observable } from 'rxjs';
import { ReportFigures } from '../frame/report-figures';
import { aWeekAgo, queryDays, ReportRange } from '../frame/report-range';
import { groupByPeriod, type Period, PERIOD_TITLES, type PeriodFields, ReportInterval } from './periods';

type Reply<Row> = Observable<(Row & PeriodFields)[] | null>;

interface Definition<Row> {
  daily: (from: string, to: string) => Reply<Row>;
  weekly: (from: string, to: string, firstDayOfWeek: number) => Reply<Row>;
  monthly: (from: string, to: string) => Reply<Row>;
  onFailure: 'keep' | 'empty';
  logAs?: string;
  titles?: Record<ReportInterval, string>;
}

/** A report by day, week or month, which opens on the days of the last week. Make it in a field, and call `update`. */
export class PeriodReport<Row> {
  readonly range = new ReportRange(aWeekAgo());
  readonly reportType = signal(ReportInterval.Daily);

  readonly #state = inject(StateProvider);
  readonly #figures;

  /** In order of time. */
  readonly periods = computed(() => this.#figures.value().periods);
  /** Those that the periods on show were loaded for. */
  readonly days = computed(() => this.#figures.value().days);
  /** Of the periods on show, which after a failed load are not those of `reportType`. */
  readonly xAxisLabel = computed(() => (this.definition.titles ?? PERIOD_TITLES)[this.#figures.value().interval]);

  constructor(private readonly definition: Definition<Row>) {
    this.#figures = new ReportFigures(
      { interval: ReportInterval.Daily, days: this.range.whole, periods: [] as (Period & { rows: Row[] })[] },
      definition,
    );
  }

  get status() {
    return this.#figures.status;
  }

  update(): Promise<void> {
    const { daily, weekly, monthly } = this.definition;
    const days = this.range.whole;
    const { fromDateString, toDateString } = queryDays(days);
    const interval = this.reportType();
    const firstDayOfWeek = this.#state.Store?.FirstDayOfWeek ?? 0;
    const call = [daily, weekly, monthly][interval](fromDateString, toDateString, firstDayOfWeek);
    return this.#figures.load(call, (rows) => ({
      interval,
      days,
      periods: groupByPeriod(rows, { interval, firstDayOfWeek }),
    }));
  }
}
