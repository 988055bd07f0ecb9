/*
 * Turns raw figures into rows of rounded amounts and whole minutes, and builds the columns that
 * show such rows.
 */
import { getTimeFromMins } from '@core/utilities/times';
import { numeric, roundToCents } from '@model/transaction/line-amounts';
import type { FigureColumns } from '../../table/figure-columns';
import type { Figures } from '../productivity/productivity';

/** The sales or the work of one period or one employee. */
export interface OutputRow {
  name: string;
  total: number;
  totalBeforeSurchargeDiscount: number;
  duration: number;
}

/**
 * Amounts are rounded to cents, but the duration is cut down to whole minutes: 15.9 becomes 15.
 */
export function outputRow(name: string, { Total, TotalBeforeSurchargeDiscount, Duration }: Figures): OutputRow {
  return {
    name,
    total: roundToCents(Total),
    totalBeforeSurchargeDiscount: roundToCents(TotalBeforeSurchargeDiscount),
    duration: Math.floor(numeric(Duration)),
  };
}

/**
 * The column helpers are bound to `rows`, so pass the full set that the totals should cover.
 */
export function outputColumns(figures: FigureColumns, nameHeader: string, rows: readonly OutputRow[]) {
  const { money, formatted } = figures.over(rows);
  // `as const` keeps the literal keys and kinds in the type, so a caller can pick a column by
  // name.
  return {
    name: {
      key: 'name',
      header: nameHeader,
      cell: (row: OutputRow) => row.name,
      footer: 'Total',
      kind: 'text',
      pinned: 'start',
    },
    before: money('beforeSurchargeDiscount', 'Total before surc/disc', (row) => row.totalBeforeSurchargeDiscount),
    total: money('total', 'Total', (row) => row.total),
    duration: formatted(getTimeFromMins)('duration', 'Duration', (row) => row.duration),
  } as const;
}
