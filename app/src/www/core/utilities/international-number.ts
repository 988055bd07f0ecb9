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

/** With so many digits after it, a number that begins with the country's code is written in full, if without a "+". */
const LONG_ENOUGH = 9;

/** The digits that are dialled from abroad: one number has the same, whichever way it is written in the store's country. */
export function dialledDigits(phone: string | null | undefined, countryCode?: string | null): string {
  const [digits, code] = [digitsOf(phone), digitsOf(countryCode)];
  if (!digits || !code) return digits;
  const isFull = digits.startsWith(code) && digits.length - code.length >= LONG_ENOUGH;
  return isFull ? digits : digitsOf(internationalNumber(latinDigits(phone ?? ''), code));
}

/** The digits of a typed number, and those that it has where it is stored the other way. Also of its beginning alone. */
export function digitsEitherWay(typed: string, countryCode?: string | null): string[] {
  const [digits, dialled, code] = [digitsOf(typed), dialledDigits(typed, countryCode), digitsOf(countryCode)];
  const national = code && dialled.startsWith(code) ? dialled.slice(code.length) : '';
  const isTypedInFull = national && digits.replace(/^0/, '') !== national;
  return [...new Set([digits, dialled, ...(isTypedInFull ? [`0${national}`, national] : [])])].filter(Boolean);
}
