/*
 * Lays out rows as text cells by column definitions and writes them as a CSV or Excel file through
 * FileExportProvider.
 */
import { inject, Injectable } from '@angular/core';
import { FileExportProvider } from '@shared/file-export/file-export-provider';

export type ExportFormat = 'CSV' | 'Excel';

/** One column of a file. */
export type FileColumn<Row> = [header: string, cell: (row: Row) => string | number | null | undefined];

/**
 * The headers form the first row, even when there are no others. Null and undefined become empty
 * cells, while 0 stays '0'.
 */
export function fileRows<Row>(columns: readonly FileColumn<Row>[], rows: readonly Row[]): string[][] {
  return [columns.map(([header]) => header), ...rows.map((row) => columns.map(([, cell]) => String(cell(row) ?? '')))];
}

@Injectable({ providedIn: 'root' })
export class EmployeeFiles {
  readonly #exports = inject(FileExportProvider);

  write(format: ExportFormat, rows: string[][], name: string): void {
    if (format === 'CSV') this.#exports.exportDataToCsv(rows, name);
    else this.#exports.exportDataToExcel(rows, name);
  }
}
