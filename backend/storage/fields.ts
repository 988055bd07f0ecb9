import { z } from 'zod';

export type Fields = Record<string, unknown>;

export const EMPTY_GUID = '00000000-0000-0000-0000-000000000000';

/** What every client entity carries for its own bookkeeping. */
const CLIENT_FIELDS = ['SyncStatus', 'Controller'];

/** Clients mark a row that is not stored yet with no key, an empty one or the all-zero GUID. */
export function isKey(key: unknown): key is string {
  return typeof key === 'string' && key !== '' && key !== EMPTY_GUID;
}

export function keyOrNull(key: unknown): string | null {
  return isKey(key) ? key : null;
}

export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** The record without the client's bookkeeping and the named parsed twins, which it would copy back over fresh values. */
export function withoutClientFields<Row extends object>(row: Row, twins: readonly string[] = []): Row {
  const kept = Object.entries(row).filter(([name]) => !CLIENT_FIELDS.includes(name) && !twins.includes(name));
  return Object.fromEntries(kept) as Row;
}

/** The entries of a JSON text field; none when the text is empty or holds something else. */
export function parseList<Entry>(text: unknown, entry: z.ZodType<Entry>): Entry[] {
  try {
    return z.array(entry).parse(JSON.parse(String(text)));
  } catch {
    return [];
  }
}

/** A JSON text that must hold such a value. */
export function jsonText<Value extends z.ZodType>(value: Value) {
  const parse = (text: unknown): unknown => {
    try {
      return JSON.parse(String(text));
    } catch {
      return undefined;
    }
  };
  return z.preprocess(parse, value);
}

export const optionalText = z.string().nullish();
export const optionalNumber = z.number().nullish();

export const GUIDS = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi;

/** Number inputs hand over what was typed, so an amount may arrive as text. */
export const amount = z.coerce.number();

export const dateTime = z.coerce.date().transform((date) => date.toISOString());
export const optionalDateTime = z.union([z.literal('').transform(() => null), z.null(), dateTime]).optional();

/** A list that the client may leave out. */
export function listOf<Entry extends z.ZodType>(entry: Entry) {
  return z.preprocess((list) => list ?? [], z.array(entry));
}

/** The named fields of the record, and no others. */
export function pick(row: object, names: readonly string[]): Fields {
  return Object.fromEntries(Object.entries(row).filter(([name]) => names.includes(name)));
}
