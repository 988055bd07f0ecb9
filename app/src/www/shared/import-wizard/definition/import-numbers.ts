import { isNumber } from '@core/utilities/numbers';
import {
  type DecimalMark,
  decimalMarkOf,
  type NumberStyle,
  plainNumber,
  withoutCurrency,
} from '@core/utilities/typed-numbers';
import type { ImportField } from './import-definition';

/** "12 kg" holds one number. "1:30" and "12/05/2024" do not. */
const UNIT = /(?<=\p{Nd})\s*[^\p{Nd}\s:/-][^\p{Nd}]*$/u;
/** "Rs. 500", "now 12.50" and "USD12", and no code such as "AB12". The point of "Rs.500" is no decimal mark. */
const WORDS = new RegExp(
  `^(?:\\p{L}+(?:\\.\\s*|\\s+)|(?:${Intl.supportedValuesOf('currency').join('|')})(?=\\p{Nd}))+(?:\\p{L}*\\p{Sc}\\s*)?(?=[.,]?\\p{Nd})`,
  'iu',
);

/**
 * The texts of one column, each as a plain number such as "1250.5" where it is one. They share the decimal mark under
 * which most can be read; where either would do, the store's culture decides.
 */
export function plainColumn(
  column: readonly string[],
  style: NumberStyle = {},
  { isBare = false }: Pick<ImportField, 'isBare'> = {},
): string[] {
  const withoutWords = (text: string) => (isBare ? text : text.replace(WORDS, '').replace(UNIT, ''));
  const bare = column.map((text) => withoutWords(withoutCurrency(text, style)));
  const readBy = (mark: DecimalMark) => bare.map((text) => plainNumber(text, mark));
  const home = decimalMarkOf(style.Culture);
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
