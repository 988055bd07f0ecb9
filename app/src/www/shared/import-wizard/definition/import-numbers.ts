import { isNumber } from '@core/utilities/numbers';
import { type DecimalMark, decimalMarkOf, plainNumber } from '@core/utilities/typed-numbers';

/** "AUD 12", "R$ 12" and "12 kg" hold one number. "1:30" and "12/05/2024" do not. */
const CURRENCY = /^([-+−]?)(?:\p{L}*\p{Sc}|\p{Lu}{3}(?!\p{L}))\s*/u;
const UNIT = /(?<=\p{Nd})\s*[^\p{Nd}\s:/-][^\p{Nd}]*$/u;

/**
 * The texts of one column, each as a plain number such as "1250.5" where it is one. They share the decimal mark under
 * which most can be read; where either would do, the store's culture decides.
 */
export function plainColumn(column: readonly string[], culture: string | null | undefined): string[] {
  const readBy = (mark: DecimalMark) =>
    column.map((text) => plainNumber(text.replace(CURRENCY, '$1').replace(UNIT, ''), mark));
  const home = decimalMarkOf(culture);
  const [byHome, byOther] = [readBy(home), readBy(home === ',' ? '.' : ',')];
  const readable = (texts: readonly unknown[]) => texts.filter((text) => text !== undefined).length;
  const plain = readable(byOther) > readable(byHome) ? byOther : byHome;
  return column.map((text, row) => plain[row] ?? text);
}

/** Of a cell as the wizard hands it on: a plain number, or the text of the file where it is none. */
export function numberIn(cell: string | undefined): number | undefined {
  const value = Number(cell);
  return isNumber(cell) && Number.isFinite(value) ? value : undefined;
}

export function notANumber(text: string, label: string): string {
  return `"${text}" is not a valid number for ${label}`;
}
