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
