/*
 * Makes a masked and bounded copy of any value for the log. `copy` calls itself through `copyList`
 * and `copyRecord`, and all three draw on one shared `room`, which shrinks as text, keys and
 * values are taken in. Texts pass through `maskTokens`, while a secret key hides its whole value
 * unread.
 */
import { EXCLUDED_KEYS, hasToJson } from '../utilities/json';
import { maskLinkIds } from './link-ids';

export const MAX_LOGGED_LENGTH = 64 * 1024;

const MASK = '***';
const SECRET_KEY =
  /password|token$|^paymentTokens|^stripeCard$|requestHeaders$|^(pin|exitPin|urlId|jwt|authorization|apiKey|apiKeyIOS|processor|processorSettings|kioskSettingsJson|contactJson)$/i;
const WEB_TOKEN = /eyJ[\w-]+\.[\w-]+\.[\w-]*/g;

export function maskTokens(text: string): string {
  return maskLinkIds(text.replace(WEB_TOKEN, MASK));
}

/**
 * A copy of the value that may be mailed: secrets are masked at every depth, and copying stops once the JSON text would
 * pass the limit, so a store of 20,000 items costs no more than a small one.
 */
export function loggable(value: unknown): unknown {
  let room = MAX_LOGGED_LENGTH;
  const ancestors = new Set<object>();

  function copy(original: unknown): unknown {
    const data = hasToJson(original) ? original.toJSON() : original;
    if (typeof data === 'string') {
      // Cut before it is masked, so that a huge text is not searched to its end.
      const text = maskTokens(data.slice(0, Math.max(room, 0)));
      room -= text.length + 2;
      return text;
    }
    room -= 1;
    if (typeof data !== 'object' || data === null) return data;
    if (data instanceof Error) return copy(data.message);
    if (ancestors.has(data)) return '[circular]';
    ancestors.add(data);
    const result = Array.isArray(data) ? copyList(data) : copyRecord(data as Record<string, unknown>);
    // Only ancestors count as a circle. An object that appears twice side by side is copied twice.
    ancestors.delete(data);
    return result;
  }

  function copyList(list: unknown[]): unknown[] {
    const result: unknown[] = [];
    while (room > 0 && result.length < list.length) result.push(copy(list[result.length]));
    return result;
  }

  function copyRecord(record: Record<string, unknown>): Record<string, unknown> {
    const result: Record<string, unknown> = {};
    for (const key of Object.keys(record)) {
      if (room <= 0) break;
      if (EXCLUDED_KEYS.has(key) || record[key] === undefined) continue;
      // The 4 stand for two quotes, a colon and a comma, so `Name` takes 8.
      room -= key.length + 4;
      result[key] = SECRET_KEY.test(key) ? MASK : copy(record[key]);
    }
    return result;
  }

  return copy(value);
}
