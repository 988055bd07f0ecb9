import { copiedFields } from '../utilities/json';

/** Assigns a deep copy of the source's data fields, passing over those named and those that the record computes. */
export function assignCopy<T extends object>(
  record: T,
  source: object | null | undefined,
  except?: readonly string[],
): T {
  for (const [key, value] of copiedFields(source, except)) Reflect.set(record, key, value);
  return record;
}
