import { digitsOf, latinDigits } from './typed-numbers';

/** The world's calling codes. None begins with another. */
const CALLING_CODE = /^(?:1|7|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\d{3})/;

/** What is dialled within the country alone: the "0" of "0412…", "(0)412…" and "(02) 9555…". */
const TRUNK_PREFIX = /^[\s-]*(?:\(0(\d*)\)|0)?[\s-]*/;

/** Here an area or a mobile network begins as the country's code does: 391 234 5678 is a number within Italy. */
const CODES_OF_AREAS = ['7', '39', '43', '49', '55', '62', '91', '92'];

/** From so many digits on, a number that begins with the country's code is written in full, if without a "+". */
const lengthInFull = (code: string) => (CODES_OF_AREAS.includes(code) ? code.length + 10 : 10);

/** With so many, it mostly is. */
const LENGTH_MOSTLY_IN_FULL = 11;

/** The form that the back-end expects: "0412 345 678" and "+61 412 345 678" in Australia are "+61-412 345 678". */
export function internationalNumber(phone: string, countryCode = ''): string {
  const written = phone.trim();
  const digits = written.replace(/^(?:\+|00)\s*/, '');
  const isLong = digitsOf(written).length >= lengthInFull(countryCode);
  const isInFull = digits !== written || (countryCode && written.startsWith(countryCode) && isLong);
  const code = (isInFull && CALLING_CODE.exec(digits)?.[0]) || '';
  const national = digits.slice(code.length).replace(TRUNK_PREFIX, '$1');
  return `+${code || countryCode}-${national}`;
}

/**
 * The digits that are dialled from abroad: one number has the same, whichever way it is written in the store's country. There
 * are two where it may be written either way: in Brazil, 55 is the country's code and an area's.
 */
export function dialledDigits(phone: string | null | undefined, countryCode?: string | null): string[] {
  const [digits, code] = [digitsOf(phone), digitsOf(countryCode)];
  if (!digits || !code) return [digits].filter(Boolean);
  const mayBeFull = digits.startsWith(code) && digits.length >= Math.min(lengthInFull(code), LENGTH_MOSTLY_IN_FULL);
  const fromAbroad = digitsOf(internationalNumber(latinDigits(phone ?? ''), code));
  return [...new Set([...(mayBeFull ? [digits] : []), fromAbroad])];
}

/** For a store whose country has this code. */
export function isSameNumber(one: string, other: string, countryCode?: string | null): boolean {
  const [dialled, otherDialled] = [one, other].map((number) => dialledDigits(number, countryCode));
  if (digitsOf(one) === digitsOf(other)) return dialled.length > 0;
  return dialled.some((digits) => otherDialled.includes(digits));
}

/** By so many digits without the leading 0, hardly anybody's landline is taken for the mobile that is being typed. */
const TELLING_LENGTH = 6;

/** The country's code and the number within it. Two pairs where the number may be read either way. */
function partsOf(phone: string, countryCode: string | null | undefined) {
  const own = digitsOf(countryCode);
  if (!own) return [];
  return dialledDigits(phone, own).map((full) => {
    const code = full.startsWith(own) ? own : (CALLING_CODE.exec(full)?.[0] ?? '');
    return { code, national: full.slice(code.length), isOwn: code === own };
  });
}

const distinct = (ways: string[]) => [...new Set(ways)].filter(Boolean);

/**
 * The digits of a number in every way in which it may be stored: 0400…, 400… (a spreadsheet drops the 0), 61400…, 0061400…,
 * 61 (0)400… and 0061 (0)400…. As it is written comes first.
 */
export function waysToWrite(phone: string, countryCode?: string | null): string[] {
  const ways = partsOf(phone, countryCode).flatMap(({ code, national, isOwn }) => {
    const inFull = [code + national, `${code}0${national}`];
    return [...inFull, ...inFull.map((way) => `00${way}`), ...(isOwn ? [`0${national}`, national] : [])];
  });
  return distinct([digitsOf(phone), ...ways]);
}

/** While a number is typed: "0400 7" is not yet looked for as "4007", with which landlines begin. */
export function waysToBegin(typed: string, countryCode?: string | null): string[] {
  const digits = digitsOf(typed);
  const ways = partsOf(typed, countryCode).flatMap(({ code, national, isOwn }) => {
    if (national.length >= TELLING_LENGTH) return waysToWrite(typed, countryCode);
    const isTypedInFull = isOwn && national && national !== digits.replace(/^0/, '');
    return [code + national, ...(isTypedInFull ? [`0${national}`, national] : [])];
  });
  return distinct([digits, ...ways]);
}
