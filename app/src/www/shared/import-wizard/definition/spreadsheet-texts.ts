import { dayjs } from '@core/utilities/dates';

// Whoever opens a CSV file in a spreadsheet program and saves it again changes more than what they typed.

const NUMBER = /^[-+]?\d+([.,]\d+)?(E[-+]?\d+)?$/i;
const SHORTENED = /^[-+]?\d(?:[.,](\d+))?E\+\d+$/i;
/** A size such as "10-12" is taken for a day. */
const DAY_LIKE = /^\d{1,4}([-/.])\d{1,2}(\1\d{1,4})?$/;

const letters = new Intl.Collator('en', { sensitivity: 'base' });

/** "0012" comes back as "12", "9312345678901" as "9.31235E+12", "10-12" as "10-Dec" and "Łódź" as "?ód?". */
export function isSpreadsheetFormOf(cell: string, own: string): boolean {
  return isSameNumber(cell, own) || isDayOf(cell, own) || isInOldCodePage(cell, own);
}

/** What a text has lost for good, if it is nobody's own. */
export function damageIn(text = ''): string | undefined {
  if (SHORTENED.test(text))
    return `A spreadsheet program has shortened "${text}". Format its column as text there, enter it again, and save the file.`;
  return /^[?\s]*\?\?[?\s]*$/.test(text)
    ? `"${text}" has lost its letters. Save the file as "CSV UTF-8" or as an Excel workbook.`
    : undefined;
}

function isSameNumber(cell: string, own: string): boolean {
  if (!NUMBER.test(cell) || !NUMBER.test(own)) return false;
  const [written, value] = [cell, own].map((text) => Number(text.replace(',', '.')));
  const [isShortened, decimals = ''] = SHORTENED.exec(cell) ?? [];
  return written === (isShortened ? Number(value.toPrecision(decimals.length + 1)) : value);
}

function isDayOf(cell: string, own: string): boolean {
  if (!DAY_LIKE.test(own) || !/\d/.test(cell)) return false;
  const numbersIn = (text: string) => (text.match(/\d+/g) ?? []).map((figures) => Number(figures) % 100);
  const [parts, shown] = [numbersIn(own), numbersIn(cell)];
  const [word] = /\p{L}{3,}/u.exec(cell) ?? [];
  if (!word) return /^(\d{4}\D|.*\D\d{4}$)/.test(cell) && parts.every((part) => shown.includes(part));
  const months = [dayjs.localeData().monthsShort(), dayjs.Ls['en'].months ?? []].flatMap((names) =>
    parts.flatMap((part) => names.at(part - 1) ?? []),
  );
  const begins = (text: string) => text.slice(0, 3).toLowerCase();
  return months.some((month) => begins(month) === begins(word)) && shown.every((number) => parts.includes(number));
}

function isInOldCodePage(cell: string, own: string): boolean {
  const isKept = (letter: string, index: number) =>
    letter === own[index] || (own[index] > 'ÿ' && (letter === '?' || !letters.compare(letter, own[index])));
  return cell.length === own.length && cell.split('').every(isKept);
}
