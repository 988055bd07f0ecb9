import { Utilities } from '@core/utilities/utilities';
import { omit, parseRecord } from '../json-twins';

const SECRETS = [
  'Processor',
  'ProcessorSettings',
  'RequestHeaders',
  'HttpRequestHeaders',
  'Pin',
  'exitPin',
  'Password',
];
/** Megabytes in a large store, and of no help in an error report. */
const CATALOGUE = ['Items', 'Images', 'ItemsCollection', 'PriceBookItems'];

/** A copy of a store or store-user record that is fit for the log, which is e-mailed with error reports. */
export function forLog(record: object): unknown {
  const text = Utilities.stringify(omit(record, CATALOGUE));
  return JSON.parse(text || 'null', (key, value: unknown) => {
    if (SECRETS.includes(key) || CATALOGUE.includes(key)) return undefined;
    return key === 'KioskSettingsJson' && typeof value === 'string' ? kioskTextForLog(value) : value;
  });
}

function kioskTextForLog(text: string): string | undefined {
  try {
    return Utilities.stringify(omit(parseRecord(text) ?? {}, SECRETS));
  } catch {
    return undefined;
  }
}
