import type { Sort } from '@angular/material/sort';

type SortValue = string | number | null | undefined;

/** One column of a `report-table`. A `reportCell` template with its key takes the place of `cell`. */
export interface ReportColumn<Row> {
  key: string;
  header: string;
  cell?: (row: Row) => string | number | null | undefined;
  /** A small second line. */
  note?: (row: Row) => string | null | undefined;
  footer?: string | number;
  footerNote?: string;
  /** Makes the column sortable. Texts compare as the locale orders them. */
  sortBy?: (row: Row) => SortValue;
  /** `figure` stands at the end of its cell, `text` may wrap, `controls` is as narrow as it can be. */
  kind?: 'figure' | 'text' | 'controls';
  /** Stays in view while the table scrolls sideways. */
  pinned?: 'start' | 'end';
}

export const UNSORTED: Sort = { active: '', direction: '' };

const TEXT_ORDER = new Intl.Collator();

/** Stable. Rows without a value come last in both directions. */
export function sortRows<Row>(
  rows: readonly Row[],
  columns: readonly ReportColumn<Row>[],
  { active, direction }: Sort,
): readonly Row[] {
  const sortBy = columns.find(({ key }) => key === active)?.sortBy;
  if (!sortBy || !direction) return rows;
  const sign = direction === 'desc' ? -1 : 1;
  return rows
    .map((row) => ({ row, value: sortBy(row) }))
    .sort(({ value: a }, { value: b }) => {
      if (a == null || b == null) return Number(a == null) - Number(b == null);
      return sign * (typeof a === 'number' ? a - Number(b) : TEXT_ORDER.compare(a, String(b)));
    })
    .map(({ row }) => row);
}
