export type ExportCell = string | number | boolean | null | undefined;
export type ExportTable = readonly (readonly ExportCell[])[];

const FORMULA_START = /^[=+\-@\t]/;
const AMOUNT_OR_PHONE = /^[\d+\-\p{Sc} .()%]*$/u;
/** "-R$12.50" and "-AUD12.50". Without its decimals it could name a cell. */
const NEGATIVE_AMOUNT = /^-\p{L}{1,4}\p{Sc}?\s?\d+\.\d+$/u;
const GROUPED_PERCENTAGE = /^-?\d{1,3}(,\d{3})+%$/;

/** Keeps a spreadsheet program from running a text as a formula. */
export function defuseFormula(text: string): string {
  const isHarmless = AMOUNT_OR_PHONE.test(text) || NEGATIVE_AMOUNT.test(text);
  return FORMULA_START.test(text) && !isHarmless ? `'${text}` : text;
}

/** One cell of a CSV line, also for screens that build their own text. */
export function csvCell(cell: ExportCell): string {
  const raw = String(cell ?? '');
  const text = raw.replace(/,|\r\n?|\n/g, GROUPED_PERCENTAGE.test(raw) ? '' : ' - ');
  if (text.startsWith('"')) return `"${text.replaceAll('"', '""')}"`;
  return typeof cell === 'string' ? defuseFormula(text) : text;
}

/** Without the comma that `csvText` ends each line with. */
export function csvLines(table: ExportTable): string {
  return table.map((row) => `${row.map(csvCell).join(',')}\n`).join('');
}

export function csvText(table: ExportTable): string {
  return table.map((row) => `${row.map((cell) => `${csvCell(cell)},`).join('')}\n`).join('');
}
