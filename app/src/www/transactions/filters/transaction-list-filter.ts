import { NameValue } from '@core/utilities/name-value';

/** The choice "Progressed", which only the Done filter offers. */
export const PROGRESSED_CHOICE = 700;

/** One filter of the transactions list. `NumberValue` is its code. */
export class TransactionListFilter extends NameValue<string | undefined> {
  /** The code for "has", the code negated for "has not", or `PROGRESSED_CHOICE`. */
  declare NumberSelected?: number;
  /** The choice last clicked in the filter sheet. */
  declare NumberSelectedTemp?: number;
}
