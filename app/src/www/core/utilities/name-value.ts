import { getObjectCopy } from './json';

/** An entry of a list of choices, fields, tax sums, tags or extra data. Callers set the fields they need. */
export class NameValue<TValue = unknown> {
  declare Name: string;
  declare Key: string;
  declare Value: TValue;
  declare NumberValue: number;
  declare NumberValue2: number;
  declare DateValue: Date;
  declare Object: unknown;
  declare StringValue?: string;
  declare Selected?: boolean;

  constructor(fields: Partial<Omit<NameValue<TValue>, 'copyFrom'>> = {}) {
    Object.assign(this, fields);
  }

  copyFrom(source: object): void {
    Object.assign(this, getObjectCopy(source));
  }
}
