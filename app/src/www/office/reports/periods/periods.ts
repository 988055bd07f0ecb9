import { dayjs, type Dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { shortDate } from '@shared/dates/short-date';

export enum ReportInterval {
  Daily,
  Weekly,
  Monthly,
}

/** The heading of the period column and the name of a chart's x axis. */
export const PERIOD_TITLES: Record<ReportInterval, string> = ['Date', 'Last day of the week', 'Month / Year'];

/** How a reply's row names its day, week or month. */
export type PeriodFields = { Date: string } | { Year: number; Week: number } | { Year: number; Month: number };

/** A whole day, week or month, also where the report's range covers only a part of it. */
export interface Period {
  name: string;
  from: Dayjs;
  to: Dayjs;
}

/** What a reply was asked for with, and so how its rows are read. */
export interface Grouping {
  interval: ReportInterval;
  firstDayOfWeek: number;
}

export function periodOf(row: PeriodFields, { interval, firstDayOfWeek }: Grouping): Period {
  const fields = row as { Date: string; Year: number; Week: number; Month: number };
  switch (interval) {
    case ReportInterval.Daily: {
      const day = dayjs(fields.Date);
      return { name: shortDate(day), from: day, to: day };
    }
    case ReportInterval.Weekly: {
      const to = Utilities.getLastDayOfWeek(fields.Year, fields.Week, firstDayOfWeek);
      return { name: shortDate(to), from: to.subtract(6, 'day'), to };
    }
    case ReportInterval.Monthly: {
      const from = dayjs(`${fields.Year}-${fields.Month}`);
      return { name: `${Utilities.getMonthNames()[fields.Month - 1]} ${fields.Year}`, from, to: from.endOf('month') };
    }
  }
}

/** The periods in order of time, each with its rows in the order given. */
export function groupByPeriod<Row extends PeriodFields>(
  rows: readonly Row[],
  grouping: Grouping,
): (Period & { rows: Row[] })[] {
  const groups = new Map<string, Period & { rows: Row[] }>();
  for (const row of rows) {
    const period = periodOf(row, grouping);
    const group = groups.get(period.name) ?? { ...period, rows: [] };
    group.rows.push(row);
    groups.set(period.name, group);
  }
  return [...groups.values()].sort((a, b) => a.from.diff(b.from));
}
