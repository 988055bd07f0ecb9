import { roundTo } from '@core/utilities/numbers';
import type { ExportCell } from '@shared/file-export/csv-text';

export type ExportColumn<Row> = readonly [header: string, cell: (row: Row) => ExportCell];

/** Weighed quantities have three decimals. What follows them is the dust of arithmetic. */
const textOf = (cell: ExportCell) => String((typeof cell === 'number' ? roundTo(cell, 3) : cell) ?? '');

/** The headers and then one line for each row, all as texts: a workbook would leave the number 0 out. */
export function exportTable<Row>(rows: readonly Row[], columns: readonly ExportColumn<Row>[]): string[][] {
  return [columns.map(([header]) => header), ...rows.map((row) => columns.map(([, cell]) => textOf(cell(row))))];
}
