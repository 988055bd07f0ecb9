import { digitsOf, latinDigits } from './typed-numbers';

/** The world's calling codes. None begins with another. */
const CALLING_CODE = /^(?:1|7|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\d{3})/;

/** The form that the back-end expects: "0412 345 678" and "+61 412 345 678" in Australia are "+61-412 345 678". */
export function internationalNumber(phone: string, countryCode = ''): string {
  const written = phone.trim();
  const digits = written.replace(/^(?:\+|00)\s*/, '');
  const code = (digits !== written && CALLING_CODE.exec(digits)?.[0]) || '';
  const national = digits.slice(code.length).replace(/^[\s-]*(\(0\)|0)?[\s-]*/, '');
  return `+${code || countryCode}-${national}`;
}

/** Of so many digits, a number that begins with the country's code is mostly written in full, if without a "+". */
const FULL_LENGTH = 11;

/**
 * The digits that are dialled from abroad: one number has the same, whichever way it is written in the store's country. There
 * are two where it may be written either way: in Brazil, 55 is the country's code and an area's.
 */
export function dialledDigits(phone: string | null | undefined, countryCode?: string | null): string[] {
  const [digits, code] = [digitsOf(phone), digitsOf(countryCode)];
  if (!digits || !code) return [digits].filter(Boolean);
  const mayBeFull = digits.startsWith(code) && digits.length >= FULL_LENGTH;
  const fromAbroad = digitsOf(internationalNumber(latinDigits(phone ?? ''), code));
  return [...new Set([...(mayBeFull ? [digits] : []), fromAbroad])];
}

/** For a store whose country has this code. */
export function isSameNumber(one: string, other: string, countryCode?: string | null): boolean {
  const [dialled, otherDialled] = [one, other].map((number) => dialledDigits(number, countryCode));
  if (digitsOf(one) === digitsOf(other)) return dialled.length > 0;
  return dialled.some((digits) => otherDialled.includes(digits));
}

/** The digits of a typed number, and those that it has where it is stored the other way. Also of its beginning alone. */
export function digitsEitherWay(typed: string, countryCode?: string | null): string[] {
  const [digits, dialled, code] = [digitsOf(typed), dialledDigits(typed, countryCode), digitsOf(countryCode)];
  const nationals = dialled.flatMap((full) => (code && full.startsWith(code) ? full.slice(code.length) : []));
  const typedInFull = nationals.filter((national) => national && digits.replace(/^0/, '') !== national);
  const ways = [digits, ...dialled, ...typedInFull.flatMap((national) => [`0${national}`, national])];
  return [...new Set(ways)].filter(Boolean);
}
