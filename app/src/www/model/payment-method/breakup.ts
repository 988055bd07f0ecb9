import type { NameValue } from '@core/utilities/name-value';

/** A group of cash denominations, such as coins. */
export class Breakup {
  declare Name: string;
  /** `Name` is the denomination as text, `NumberValue2` its value and `NumberValue` how many were counted. */
  Values: NameValue[] = [];

  get total(): number {
    return this.Values.reduce((sum, value) => sum + (value.NumberValue ?? 0) * (value.NumberValue2 ?? 0), 0);
  }
}
