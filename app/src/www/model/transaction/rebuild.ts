import type { LogProvider } from '@core/log/log-provider';
import { dayjs } from '@core/utilities/dates';
import type { ConfigType } from 'dayjs';

/** Turns the date texts that a copy left in these fields into date-time values. */
export function reviveDates<Key extends string>(entity: Partial<Record<Key, ConfigType>>, ...keys: Key[]): void {
  for (const key of keys) {
    if (entity[key]) entity[key] = dayjs(entity[key]);
  }
}

export function logValue(logProvider: LogProvider, heading: string, value: unknown): void {
  logProvider.log([heading, value]);
}
