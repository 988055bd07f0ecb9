import { Utilities } from '@core/utilities/utilities';

type JsonText = string | null | undefined;

export function parseRecord<T extends object = object>(text: JsonText): T | undefined {
  return Utilities.parseJson<T>(text) ?? undefined;
}

export function parseList<T = object>(text: JsonText): T[] {
  return parseRecord<T[]>(text) ?? [];
}

/** Brings a JSON text and its parsed list in step: a held list rewrites the text, otherwise the text is parsed. */
export function twinList<Text extends JsonText, T>(held: boolean, text: Text, list: T[]): [Text | string, T[]] {
  return held ? [Utilities.stringify(list), list] : [text, parseList<T>(text)];
}

/** A shallow copy of the record without these keys. */
export function omit(record: object, keys: readonly string[]): object {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !keys.includes(key)));
}
