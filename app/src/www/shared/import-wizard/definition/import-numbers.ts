const DIGITS = /\d[\d.,]*\d/;
/** 1,200.50, and the Indian 1,20,000. */
const GROUPED = /^[1-9]\d{0,2}(,\d{2,3})*,\d{3}(\.\d+)?$/;

/** 1 200.50 and 1'200.50. */
const SPACED = /^([-+]?\d{1,3})((?:[\s'’]\d{3})+)(?!\d)/;

const withoutSpaces = (text: string) => text.trim().replace(SPACED, (number) => number.replace(/[\s'’]/g, ''));

/** "12,50" can be read neither as 12 nor as 1250. */
export function hasDecimalComma(text: string): boolean {
  const digits = DIGITS.exec(withoutSpaces(text))?.[0] ?? '';
  return digits.includes(',') && !GROUPED.test(digits);
}

/** The number that the text begins with: "1,200.5 kg" gives 1200.5. */
export function readNumber(text: string): number | undefined {
  const value = parseFloat(withoutSpaces(text).replace(/(\d),(?=\d)/g, '$1'));
  return Number.isFinite(value) && !hasDecimalComma(text) ? value : undefined;
}

export function notANumber(text: string, label: string): string {
  return `"${text}" is not a valid number for ${label}`;
}
