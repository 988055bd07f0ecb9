import { parseCsv as splitCsv } from '@core/utilities/csv';
import { armedFormula } from '../file-export/csv-text';

/** A workbook tells a number from its text, so that only a number field reads it as one. */
export type FileCell = string | number;

const DEFAULT_MAX_BYTES = 5_120_000;
const MEGABYTE = 1_048_576;
/** Every column becomes a choice of every field, and no table of ours comes near this. */
const MAX_COLUMNS = 1000;
/** Where the comma stands in numbers, Excel separates the cells by semicolons. */
const DELIMITERS = [',', ';', '\t'];

/** The Windows code pages, besides that of the west, by the cultures or languages that use them. */
const CODE_PAGES = Object.entries({
  'windows-1250': 'cs hr hu pl ro sk sl sq Lt-sr',
  'windows-1251': 'be bg kk ky mk mn ru tt uk Cy-az Cy-sr Cy-uz',
  'windows-1253': 'el',
  'windows-1254': 'tr Lt-az Lt-uz',
  'windows-1255': 'he',
  'windows-1256': 'ar fa ur',
  'windows-1257': 'et lt lv',
  'windows-1258': 'vi',
  'windows-874': 'th',
  shift_jis: 'ja',
  'euc-kr': 'ko',
  big5: 'zh-TW zh-HK zh-MO zh-CHT',
  gbk: 'zh',
});

function codePageOf(culture = ''): string {
  const isIn = (names: string) => names.split(' ').some((name) => `${culture}-`.startsWith(`${name}-`));
  return CODE_PAGES.find(([, names]) => isIn(names))?.[0] ?? 'windows-1252';
}

/** Why the file is not even opened, if there is a reason. */
export function refusalOf({ name, size }: File, maxBytes = DEFAULT_MAX_BYTES): string | undefined {
  if (size > maxBytes) {
    return `File size exceeds ${Math.round(maxBytes / MEGABYTE)}MB. Please split the file and import in parts.`;
  }
  return /\.(csv|xlsx)$/i.test(name) ? undefined : 'Unsupported file type. Please upload a .csv or .xlsx file.';
}

/** The rows that hold anything. */
export async function readRows(file: File, culture?: string): Promise<FileCell[][]> {
  const rows = await (/\.xlsx$/i.test(file.name) ? parseXlsx(file) : parseCsv(file, culture));
  if (rows.some((row) => row.length > MAX_COLUMNS)) throw new Error(`${file.name} has too many columns`);
  return rows.filter((row) => row.some((cell) => String(cell).trim()));
}

async function parseCsv(file: File, culture?: string): Promise<string[][]> {
  const text = await textOf(file, culture);
  if (text.includes('\0')) throw new Error(`${file.name} is not a text`);
  // What stands in quotes separates nothing.
  const [firstLine] = text.replace(/"[^"]*"/g, '').split(/[\r\n]/, 1);
  const cellsBy = (delimiter: string) => firstLine.split(delimiter).length;
  const [delimiter] = DELIMITERS.toSorted((a, b) => cellsBy(b) - cellsBy(a));
  return splitCsv(text.replaceAll('\r\n', '\n'), delimiter).map((row) => row.map(armedFormula));
}

/** Excel's plain CSV is in the code page of Windows, and its names must not lose their accents. */
async function textOf(file: File, culture?: string): Promise<string> {
  const text = await file.text();
  if (!text.includes('\uFFFD')) return text;
  const bytes = await file.arrayBuffer();
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder(codePageOf(culture)).decode(bytes);
  }
}

async function parseXlsx(file: File): Promise<FileCell[][]> {
  const { readSheet } = await import('read-excel-file/universal');
  const sheet = await readSheet(await file.arrayBuffer());
  return sheet.map((row) => row.map(plainCell));
}

function plainCell(cell: string | number | boolean | Date | null): FileCell {
  // As many digits as Excel shows: its 12.5 × 1.1 is 13.750000000000002.
  if (typeof cell === 'number') return Number(cell.toPrecision(15));
  if (!(cell instanceof Date)) return armedFormula(String(cell ?? ''));
  const [day, time] = cell.toISOString().split('T');
  // Excel's times of day stand on the day before its first.
  return day.startsWith('1899') ? time.slice(0, 5) : day;
}
