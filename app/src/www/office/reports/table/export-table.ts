import type { ExportCell } from '@shared/file-export/csv-text';

export type ExportColumn<Row> = readonly [header: string, cell: (row: Row) => ExportCell];

/** The headers and then one line for each row, all as texts: a workbook would leave the number 0 out. */
export function exportTable<Row>(rows: readonly Row[], columns: readonly ExportColumn<Row>[]): string[][] {
  return [columns.map(([header]) => header), ...rows.map((row) => columns.map(([, cell]) => String(cell(row) ?? '')))];
}
