import { type Currency, currencySign } from './money';
import { intlLocaleOf } from './numbers';

export type DecimalMark = '.' | ',';

interface NumberMarks {
  decimals: string[];
  groups: string[];
}

/** Languages whose numbers browsers do not know, and one that writes them alike. */
const ALIKE = new Map([
  ...['az', 'eu', 'fo', 'gl', 'is', 'mk'].map((language) => [language, 'de'] as const),
  ...['be', 'hy', 'ka', 'kk', 'ky', 'nn', 'sq', 'tt', 'uz'].map((language) => [language, 'ru'] as const),
]);

const marksByCulture = new Map<string, NumberMarks>();

/** The marks that a culture's numbers and amounts are written with; some differ in the two. */
function marksOf(culture: string | null | undefined): NumberMarks {
  const ownLocale = intlLocaleOf(culture) ?? 'en';
  const locale = ALIKE.get(ownLocale.split('-')[0]) ?? ownLocale;
  const known = marksByCulture.get(locale);
  if (known) return known;
  const styles: Intl.NumberFormatOptions[] = [{}, { style: 'currency', currency: 'EUR' }];
  const parts = styles.flatMap((style) =>
    new Intl.NumberFormat(locale, { ...style, numberingSystem: 'latn' }).formatToParts(1234567.8),
  );
  const valuesOf = (wanted: string) => parts.filter(({ type }) => type === wanted).map(({ value }) => value);
  const marks = { decimals: valuesOf('decimal'), groups: valuesOf('group') };
  marksByCulture.set(locale, marks);
  return marks;
}

export function decimalMarkOf(culture: string | null | undefined): DecimalMark {
  return marksOf(culture).decimals[0] === ',' ? ',' : '.';
}

const isDigit = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Digits of any script as 0 to 9. Each script has its ten in a row. */
export function latinDigits(text: string): string {
  return text.replace(/(?![0-9])\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0) ?? 0;
    let zero = code;
    while (isDigit(zero - 1)) zero--;
    return String((code - zero) % 10);
  });
}

/** What phone numbers are told apart by: they are stored as they were typed, "0491 570 006" or "(0491) 570-006". */
export function digitsOf(phone: string | null | undefined): string {
  return latinDigits(phone ?? '').replace(/\D/g, '');
}

/** With 1,200.50, 1 200.50, 1'200.50 and the Indian 1,20,000, where the point is the decimal mark. */
const NUMBERS: Record<DecimalMark, RegExp> = {
  '.': /^([-+]?)(\d+|[1-9]\d{0,2}([ ',])(?:\d{2,3}\3)*\d{3}|)(?:\.(\d*))?$/,
  ',': /^([-+]?)(\d+|[1-9]\d{0,2}([ '.])(?:\d{2,3}\3)*\d{3}|)(?:,(\d*))?$/,
};

function tidied(text: string): string {
  // An import has hundreds of thousands of cells.
  if (/^[ -~]*$/.test(text)) return text.trim();
  return latinDigits(text.normalize('NFKC'))
    .replace(/\p{Cf}/gu, '')
    .replace(/[−–]/g, '-')
    .replace(/[’٬]/g, "'")
    .replace(/،/g, ',')
    .trim();
}

/** "1 200,50" is "1200.50" under the decimal comma. Undefined for what is no number under that mark. */
export function plainNumber(text: string, decimalMark: DecimalMark): string | undefined {
  const tidy = tidied(text).replace(/٫/g, decimalMark);
  const [, sign = '', whole = '', , fraction = ''] = NUMBERS[decimalMark].exec(tidy) ?? [];
  if (!whole && !fraction) return undefined;
  return `${sign === '-' ? '-' : ''}${whole.replace(/\D/g, '') || '0'}${fraction && `.${fraction}`}`;
}

/** What a store's numbers and amounts look like. The store itself will do. */
export interface NumberStyle extends Currency {
  Culture?: string | null;
}

const signsByStyle = new Map<string, string[]>();

/** "chf", "kr.", "r$" and the like, by which amounts of the store's currency go; the longest first. */
function ownSigns(style: NumberStyle): string[] {
  const { Culture, CurrencyCode, CurrencyDisplay } = style;
  const key = [Culture, CurrencyCode, CurrencyDisplay].join();
  const displays = ['code', 'symbol', 'symbol-narrow', CurrencyDisplay];
  const signs =
    signsByStyle.get(key) ??
    [undefined, intlLocaleOf(Culture)]
      .flatMap((locale) => displays.map((display) => currencySign({ CurrencyCode, CurrencyDisplay: display }, locale)))
      .map((sign) => tidied(sign).toLowerCase())
      .filter(Boolean)
      .toSorted((one, other) => other.length - one.length);
  signsByStyle.set(key, signs);
  return signs;
}

/** Without any currency's symbol, and without the letters that stand for the store's own. */
export function withoutCurrency(text: string, style: NumberStyle): string {
  const tidy = tidied(text).toLowerCase();
  if (/^[-+\d.,' ]*$/.test(tidy)) return tidy;
  const [, minus = '', amount = ''] = /^([-+]?)(.*)$/.exec(tidy) ?? [];
  const sign = ownSigns(style).find((own) => amount.startsWith(own) || amount.endsWith(own));
  if (!sign) return minus + amount.replace(/^\p{L}*\p{Sc}\s*|\s*\p{Sc}$/u, '');
  return minus + (amount.startsWith(sign) ? amount.slice(sign.length) : amount.slice(0, -sign.length)).trim();
}

/**
 * What a typed number can mean in a store: one plain text such as "1250.5", or none. There are two where the store's
 * culture does not know the mark, as with "1.250" in France, and where a text was copied: this application shows 1,250 for
 * 1250 in every culture.
 */
export function readingsOf(typed: string, style: NumberStyle = {}, { isPasted = false } = {}): string[] {
  const text = withoutCurrency(typed, style);
  const byPoint = plainNumber(text, '.');
  const byComma = plainNumber(text, ',');
  const readings = [...new Set([byPoint, byComma])].filter((reading) => reading !== undefined);
  if (readings.length < 2) return readings;

  // Only a single mark before three digits can be either.
  const { decimals, groups } = marksOf(style.Culture);
  const mark = text.includes(',') ? ',' : '.';
  const [asDecimal, asGroup] = mark === '.' ? [byPoint, byComma] : [byComma, byPoint];
  const byCulture = decimals.includes(mark) ? asDecimal : groups.includes(mark) ? asGroup : undefined;
  return byCulture && (!isPasted || byCulture === byPoint) ? [byCulture] : readings;
}

/** "1.125" could also mean 1125, and "1.1250" could not. */
export function unambiguous(plain: string): string {
  return plain.replace(/\.\d{3}$/, '$&0');
}

/** Only adds zeros: a price of 0.125 must not look like another. */
export function withCents(plain: string): string {
  return /^-?\d*(\.\d)?$/.test(plain) && /\d/.test(plain) ? Number(plain).toFixed(2) : plain;
}

/** Reads back as the same number. With `groups`, five digits and more are easier to tell apart. */
export function writeNumber(
  value: number | string | null | undefined,
  culture: string | null | undefined,
  { cents = false, groups = false } = {},
): string {
  const plain = Number.isNaN(value) ? '' : String(value ?? '');
  const [whole, ...fraction] = (cents ? withCents(plain) : plain).split('.');
  const [groupMark = ''] = marksOf(culture).groups;
  const isGrouped = groups && /\d{5}/.test(whole);
  return [isGrouped ? whole.replace(/\B(?=(\d{3})+$)/g, groupMark) : whole, ...fraction].join(decimalMarkOf(culture));
}
