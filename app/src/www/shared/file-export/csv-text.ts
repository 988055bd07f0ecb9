export type ExportCell = string | number | boolean | null | undefined;
export type ExportTable = readonly (readonly ExportCell[])[];

const FORMULA_START = /^[=+\-@\t]/;
const AMOUNT_OR_PHONE = /^[\d+\-\p{Sc} .()%]*$/u;
/**
 * The sign, the currency and the figures of an amount, as the application writes it: "-A$1,234.50", "1,234" or "CHF 12.50".
 * Letters before any other figures may be a code.
 */
export const AMOUNT =
  /^(-?)(\p{L}*\p{Sc}\s?|\p{L}[\p{L}.\s]{0,5}(?=[\d,]+\.\d\d$))?((?:\d+|\d{1,3}(?:,\d{3})+)(?:\.\d+)?)$/u;

/** Keeps a spreadsheet program from running a text as a formula. */
export function defuseFormula(text: string): string {
  // "-R$12" names a cell, and "-R$12.50" does not.
  const isHarmless = AMOUNT_OR_PHONE.test(text) || (AMOUNT.test(text) && text.includes('.'));
  return FORMULA_START.test(text) && !isHarmless ? `'${text}` : text;
}

/** One cell of a CSV line, also for screens that build their own text. */
export function csvCell(cell: ExportCell): string {
  const raw = String(cell ?? '');
  const text = raw.replace(/,|\r\n?|\n/g, AMOUNT.test(raw.replace(/%$/, '')) ? '' : ' - ');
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
