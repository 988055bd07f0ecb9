import { Utilities } from '../utilities/utilities';

/** Assigns a deep copy of the source's data fields, passing over those that the record computes itself. */
export function assignCopy<T extends object>(record: T, source: object | null | undefined): T {
  for (const [key, value] of Object.entries(Utilities.getObjectCopy(source) ?? {})) Reflect.set(record, key, value);
  return record;
}
