/*
 * Works out the calendar period that a row of takings belongs to, and gathers the rows into one
 * group for each period, with a series entry for each row. `groupByPeriod` leaves the reading of a
 * row to its `periodOf` argument, a part that `dayOf` and `monthOf` fit as they are and `weekOf`
 * once its first day of the week is given. The period's name is the grouping key, so it must
 * differ between periods.
 */
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { shortDate } from '@shared/dates/short-date';
import type {
  DailyTakings,
  MonthlyTakings,
  PeriodTakings,
  WeeklyTakings,
} from '@www/counter/closing/payments-list/payments-report-service';

/** A whole day, week or month, also where the report's range covers only a part of it. */
export interface Period {
  name: string;
  from: Dayjs;
  to: Dayjs;
}

export interface PeriodGroup extends Period {
  series: { name: string; paymentMethodId: string; value: number; totalTax: number }[];
}

export function dayOf({ Date }: DailyTakings): Period {
  const day = dayjs(Date);
  return { name: shortDate(day), from: day, to: day };
}

export function weekOf({ Year, Week }: WeeklyTakings, firstDayOfWeek: number): Period {
  const to = Utilities.getLastDayOfWeek(Year, Week, firstDayOfWeek);
  // Both ends belong to the week, so six days back makes seven.
  return { name: shortDate(to), from: to.subtract(6, 'day'), to };
}

export function monthOf({ Year, Month }: MonthlyTakings): Period {
  // `Month` counts from 1 but the Date constructor from 0: 2024 and 2 give 1 February, and `endOf`
  // then reaches 29 February.
  const from = dayjs(new Date(Year, Month - 1));
  return { name: `${Utilities.getMonthNames()[Month - 1]} ${Year}`, from, to: from.endOf('month') };
}

/** The periods in order of time, each with its payment methods in order of their ids. */
export function groupByPeriod<Row extends PeriodTakings>(
  rows: readonly Row[],
  periodOf: (row: Row) => Period,
  nameOfMethod: (paymentMethodId: string) => string,
): PeriodGroup[] {
  const groups = new Map<string, PeriodGroup>();
  // Rows are pushed as they come, so sorting them first puts each series in order; `toSorted`
  // leaves the caller's array as it was.
  for (const row of rows.toSorted((a, b) => a.PaymentMethodId.localeCompare(b.PaymentMethodId, 'en'))) {
    const period = periodOf(row);
    const group = groups.get(period.name) ?? { ...period, series: [] };
    const { PaymentMethodId: paymentMethodId, Total: value, TotalTax: totalTax } = row;
    group.series.push({ name: nameOfMethod(paymentMethodId), paymentMethodId, value, totalTax });
    groups.set(period.name, group);
  }
  return [...groups.values()].sort((a, b) => a.from.diff(b.from));
}
