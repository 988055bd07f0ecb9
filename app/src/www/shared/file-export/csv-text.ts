import { currencySign } from '@core/utilities/money';
import { unambiguous } from '@core/utilities/typed-numbers';

export type ExportCell = string | number | boolean | null | undefined;
export type ExportTable = readonly (readonly ExportCell[])[];

/**
 * The headings of the columns that hold numbers, of a list that our own import reads. All its other cells are people's own
 * texts, and come back as they were.
 */
export type NumberColumns = readonly string[];

const FORMULA_START = /^[=+\-@\t]/;
const AMOUNT_OR_PHONE = /^[\d+\-\p{Sc} .()%]*$/u;
/** Within another text, such as "Cash: $1,033.50 on 05/03/2024". Without a sign or cents it may be a list of numbers. */
const AMOUNT_WITHIN = /(?:\p{Sc}\s?\d{1,3}(?:,\d{3})+(?!\d)|(?<![\d,.])\d{1,3}(?:,\d{3})+(?=\.\d{2}(?!\d)))/gu;
const AMOUNT = /^(-?)([^\d,]*)((?:\d+|\d{1,3}(?:,\d{3})+)(?:\.\d+)?)$/;

interface Amount {
  minus: string;
  currency: string;
  /** May have thousands separators. */
  figures: string;
}

/** The parts of an amount as the application writes it: "-A$1,234.50", "1,234" or "CHF 12.50". None for another text. */
export function amountIn(text: string): Amount | undefined {
  const [, minus, currency, figures] = AMOUNT.exec(text) ?? [];
  if (figures === undefined) return undefined;
  // Letters before any other figures may be a code.
  const isCurrency =
    /^(\p{L}*\p{Sc}\s?)?$/u.test(currency) || (/\.\d{2,}$/.test(figures) && letterSigns().has(bare(currency)));
  return isCurrency ? { minus, currency, figures } : undefined;
}

let knownSigns: Set<string> | undefined;
/** "Rs." stands for rupees as well as "Rs". */
const bare = (sign: string) => sign.trim().replace(/\.$/, '');

function letterSigns(): Set<string> {
  knownSigns ??= new Set(
    Intl.supportedValuesOf('currency').flatMap((CurrencyCode) =>
      ['code', 'symbol', 'symbol-narrow'].map((CurrencyDisplay) =>
        bare(currencySign({ CurrencyCode, CurrencyDisplay })),
      ),
    ),
  );
  return knownSigns;
}

/** Keeps a spreadsheet program from running a text as a formula. */
export function defuseFormula(text: string): string {
  // "-R$12" names a cell, and "-R$12.50" does not.
  const isHarmless = AMOUNT_OR_PHONE.test(text) || (text.includes('.') && amountIn(text));
  return FORMULA_START.test(text) && !isHarmless ? `'${text}` : text;
}

/** What `defuseFormula` was given. */
export function armedFormula(text: string): string {
  return text.startsWith("'") && FORMULA_START.test(text.slice(1)) ? text.slice(1) : text;
}

/** One cell of a CSV line, also for screens that build their own text. */
export function csvCell(cell: ExportCell): string {
  const raw = String(cell ?? '');
  const figures = amountIn(raw.replace(/%$/, '')) ? /.+/ : AMOUNT_WITHIN;
  const text = raw.replace(figures, (amount) => amount.replaceAll(',', '')).replace(/,|\r\n?|\n/g, ' - ');
  if (text.startsWith('"')) return quoted(text);
  return typeof cell === 'string' ? defuseFormula(text) : text;
}

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

function ownTextCell(cell: ExportCell): string {
  const text = defuseFormula(String(cell ?? ''));
  return /^"|[,\r\n]/.test(text) ? quoted(text) : text;
}

/** Without the comma that `csvText` ends each line with. */
export function csvLines(table: ExportTable): string {
  return table.map((row) => `${row.map(csvCell).join(',')}\n`).join('');
}

export function csvText(table: ExportTable, numbers?: NumberColumns): string {
  const isOwnText = ownTextsOf(table, numbers);
  const cellOf = (cell: ExportCell, column: number) => {
    if (isOwnText(column)) return ownTextCell(cell);
    return numbers ? unambiguous(csvCell(cell)) : csvCell(cell);
  };
  return table.map((row) => `${row.map((cell, column) => `${cellOf(cell, column)},`).join('')}\n`).join('');
}

export function ownTextsOf([headings = []]: ExportTable, numbers?: NumberColumns): (column: number) => boolean {
  return (column) => !!numbers && !numbers.includes(String(headings[column]));
}
