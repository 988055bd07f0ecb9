/*
 * Builds the .xlsx file from a table of screen values. The first row becomes the styled header;
 * body cells go through textCell where ownTextsOf marks their column as text, and through
 * typedCell elsewhere, which turns formatted amounts back into numbers. Column widths are measured
 * on the incoming table, not on the converted cells.
 */
import writeXlsxFile, { type Cell, type CellObject } from 'write-excel-file/universal';
import { amountIn, type ExportCell, type ExportTable, type NumberColumns, ownTextsOf } from './csv-text';

const HEADER_STYLE: CellObject = {
  fontWeight: 'bold',
  textColor: '#FFFFFF',
  backgroundColor: '#33691E',
  align: 'center',
  alignVertical: 'center',
  height: 20,
};
const HEADER_WIDTH_PERCENT = 110;
const MIN_WIDTH = 12;
const MAX_WIDTH = 60;

/** Phone and card numbers would lose digits as numbers. */
const CODE = /^0\d|^\d{16,}$/;

/** The .xlsx file of a table whose first row is its header. */
export function writeWorkbook(table: ExportTable, numbers?: NumberColumns): Promise<Blob> {
  const [header, ...body] = table;
  const isOwnText = ownTextsOf(table, numbers);
  const cellOf = (cell: ExportCell, column: number) => (isOwnText(column) ? textCell(cell) : typedCell(cell));
  // An empty table has no header, so it gives a sheet without rows.
  const rows = header ? [header.map(headerCell), ...body.map((row) => row.map(cellOf))] : [];
  const columns = columnWidths(table).map((width) => ({ width }));
  return writeXlsxFile(rows, { sheet: 'Sheet1', stickyRowsCount: 1, columns }).toBlob();
}

function headerCell(value: ExportCell): Cell {
  return value == null ? null : { value, ...HEADER_STYLE };
}

function textCell(value: ExportCell): Cell {
  // The format "@" is Excel's text format, which keeps leading zeros. Any falsy value, 0 included,
  // leaves the cell empty.
  return value ? { value: String(value), format: '@', align: 'left' } : null;
}

/** Screens hand in formatted texts; those that are amounts become numbers again. */
export function typedCell(value: ExportCell): Cell {
  if (typeof value === 'number' && !Number.isFinite(value)) return null;
  if (typeof value !== 'string') return value;
  const text = value.trim();
  if (!text) return value;
  const { minus = '', currency, figures: grouped = '' } = amountIn(text) ?? {};
  const figures = grouped.replaceAll(',', '');
  // "0412" and a run of 16 digits stay text, while "0.5" goes on as a number.
  if (!figures || CODE.test(figures)) return textCell(text);

  const plainFormat = figures.includes('.') ? '0.00' : '0';
  const format = currency ? `"${currency}"#,##0.00` : plainFormat;
  // Figures "1,234.50" with the currency "$" become the number 1234.5, shown as $1,234.50.
  return { value: Number(minus + figures), format, align: 'right' };
}

export function columnWidths(table: ExportTable): number[] {
  const longest = [0];
  table.forEach((row, rowIndex) =>
    row.forEach((cell, column) => {
      const length = displayLength(String(cell ?? ''));
      const needed = rowIndex === 0 ? Math.ceil((length * HEADER_WIDTH_PERCENT) / 100) : length;
      longest[column] = Math.max(longest[column] ?? 0, needed);
    }),
  );
  // A longest text of 5 gives the minimum of 12, one of 30 gives 32, and one of 70 is cut to 60.
  return longest.map((length) => Math.min(Math.max(length + 2, MIN_WIDTH), MAX_WIDTH));
}

function displayLength(text: string): number {
  // Array.from splits by code point, so an emoji made of two UTF-16 units counts once, as 2
  // columns.
  return Array.from(text).reduce((length, character) => length + (character > '\u00ff' ? 2 : 1), 0);
}
