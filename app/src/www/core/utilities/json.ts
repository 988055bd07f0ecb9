import { environment } from '../../environments/environment';
import { errorMessage } from './error-message';

const SERVICE_KEYS = `logProvider actionsProvider connectionStatusProvider realTimeServiceProvider storageProvider
  translateService configurationProvider toastProvider modelFactory dateOrderPipe dialogProvider indexedDbProvider
  stateProvider utilitiesProvider globalsProvider`;
const LOCAL_ENTITY_KEYS = 'EditHistoryArray TableName';
const BOOKKEEPING_KEYS = `parent _parent context _context renderParent component injector runCount subject subscriber
  _parentSubscriber _parentOrParents destination zone _invokeCurrZone _handleErrorCurrZone _scheduleTaskCurrZone
  _invokeTaskCurrZone _cancelTaskCurrZone _hasTaskDlgtOwner _hasTaskCurrZone`;

/** Properties that never travel in a request body, a copy or the log, at any depth. */
export const EXCLUDED_KEYS: ReadonlySet<string> = new Set(
  [SERVICE_KEYS, LOCAL_ENTITY_KEYS, BOOKKEEPING_KEYS].flatMap((keys) => keys.split(/\s+/)),
);

/** JSON without the excluded keys; the empty text when the value cannot be written. */
export function stringify(value: unknown): string {
  let lastKey = '';
  try {
    const text = JSON.stringify(value, (key, field: unknown) => {
      lastKey = key;
      return EXCLUDED_KEYS.has(key) ? undefined : field;
    }) as string | undefined;
    return text ?? '';
  } catch {
    if (!environment.production) console.error(`Utilities stringify error. Key = ${lastKey}`);
    return '';
  }
}

/** Each is tried on the result of the one before. */
const REPAIRS: ((text: string) => string)[] = [
  (text) => text.replaceAll('\t', '&nbsp;'.repeat(8)),
  (text) => text.replaceAll("'", '"'),
  (text) => text.replaceAll('\n', ''),
];

/** Reads stored JSON texts, which may hold raw tabs, single quotes and line feeds. */
export function parseJson<T = unknown>(text: string | null | undefined): T | null {
  if (!text) return null;
  let repaired = text;
  let failure: unknown;
  for (const repair of REPAIRS) {
    repaired = repair(repaired);
    try {
      return JSON.parse(repaired) as T;
    } catch (error) {
      failure = error;
    }
  }
  throw new Error(`Cannot parse string: ${text}Error message: ${errorMessage(failure)}`);
}

/**
 * What parsing `stringify(value)` would give: null for a value that cannot be written. It skips the text,
 * which is several times quicker and lets the copy share the original's strings.
 */
export function getObjectCopy<T>(value: T): T {
  try {
    return (jsonForm(value) ?? null) as T;
  } catch (error) {
    reportFailedCopy(error);
    return null as T;
  }
}

/** The entries of `getObjectCopy(source)`, but for those named. Filling a model takes half the time without the record. */
export function copiedFields(source: object | null | undefined, except: readonly string[] = []): [string, unknown][] {
  const fields: [string, unknown][] = [];
  try {
    const record = ((hasToJson(source) ? source.toJSON() : source) ?? {}) as Record<string, unknown>;
    for (const key of Object.keys(record)) {
      const field = isCopied(key) && !except.includes(key) ? jsonForm(record[key]) : undefined;
      if (field !== undefined) fields.push([key, field]);
    }
    return fields;
  } catch (error) {
    reportFailedCopy(error);
    return [];
  }
}

function reportFailedCopy(error: unknown): void {
  if (!environment.production) console.error(`Utilities getObjectCopy error: ${errorMessage(error)}`);
}

function isCopied(key: string): boolean {
  return !EXCLUDED_KEYS.has(key) && key !== '__proto__';
}

/** Undefined for what JSON leaves out. A cycle throws, by running out of stack. */
function jsonForm(original: unknown): unknown {
  const value = hasToJson(original) ? original.toJSON() : original;
  if (typeof value === 'string' || typeof value === 'boolean' || value === null) return value;
  // JSON has no negative zero either.
  if (typeof value === 'number') return Number.isFinite(value) ? value || 0 : null;
  if (typeof value !== 'object') return undefined;
  if (Array.isArray(value)) return Array.from(value, (element) => jsonForm(element) ?? null);

  const copy: Record<string, unknown> = {};
  for (const key of Object.keys(value)) {
    if (!isCopied(key)) continue;
    const field = jsonForm((value as Record<string, unknown>)[key]);
    if (field !== undefined) copy[key] = field;
  }
  return copy;
}

export function hasToJson(value: unknown): value is { toJSON(): unknown } {
  return typeof value === 'object' && typeof (value as { toJSON?: unknown } | null)?.toJSON === 'function';
}

export function isJson(text: string | null | undefined): boolean {
  try {
    JSON.parse(text ?? '');
    return true;
  } catch {
    return false;
  }
}
