import type { LogProvider } from '@core/log/log-provider';
import { dayjs } from '@core/utilities/dates';
import type { ConfigType } from 'dayjs';

interface Rebuildable {
  updateFrom(source: object): void;
}

/** Fills a new entity from stored data. */
export function filled<T extends Rebuildable>(entity: T, source: object | null | undefined): T {
  if (source) entity.updateFrom(source);
  return entity;
}

/** Turns stored rows into entities; a missing list counts as empty. */
export function rebuildRows<T extends Rebuildable>(rows: readonly object[] | null | undefined, create: () => T): T[] {
  return (rows ?? []).map((row) => filled(create(), row));
}

/** Turns the date texts that a copy left in these fields into date-time values. */
export function reviveDates<Key extends string>(entity: Partial<Record<Key, ConfigType>>, ...keys: Key[]): void {
  for (const key of keys) {
    if (entity[key]) entity[key] = dayjs(entity[key]);
  }
}

export function logValue(logProvider: LogProvider, heading: string, value: unknown): void {
  logProvider.log(heading);
  logProvider.log(value);
}
