export enum ContentType {
  ApplicationJson = 'application/json',
}

/** One call to the back-end. The flags are on unless it says otherwise. */
export interface BackendCall {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** Controller, action and query string. */
  path: string;
  body?: unknown;
  /** Off: the path is a URL, and is called directly. */
  viaProxy?: boolean;
  withAuth?: boolean;
  /** Ends the session, without sending, when the token has expired. */
  checkToken?: boolean;
  /** Off: the first failure ends the call, silently. Switch it off for a write that the back-end cannot know again. */
  retryOnFailure?: boolean;
  /** Off: a call that finds no connection at all is not sent again. */
  retryWithoutConnection?: boolean;
  /** Off: no message box after the last resend, for a caller that has another way to go on. */
  reportFailure?: boolean;
  /** On: it ends silently once the till is offline. Its caller then has another way to go on. */
  untilOffline?: boolean;
  /** On: may move money, or take minutes. It ends with its answer alone, however dead the line seems. */
  waitsForAnswer?: boolean;
  /** It ends unanswered after so long. For a call that is made before the connection is watched. */
  patienceMs?: number;
  /** On: it changes nothing, or the back-end knows a repeat, and so it may be sent again while it waits for its answer. */
  isRepeatable?: boolean;
  logRequest?: boolean;
  responseType?: 'json' | 'text';
  /** On: the reply may be thousands of rows long, and must not freeze the screen. */
  isLong?: boolean;
}

export const LOG_IN_PATIENCE_MS = 16_000;

/** Whether the service is there. Any answer counts, an empty one too, but no error: whatever stands before it may send one. */
export const IS_ALIVE: BackendCall = {
  method: 'GET',
  path: 'Stores/IsAlive',
  withAuth: false,
  checkToken: false,
  retryOnFailure: false,
  waitsForAnswer: true,
  logRequest: false,
};

/** The back-end may work on more for longer than a lost write is waited for, and must not get them twice at once. */
const MOST_REPEATED_ROWS = 20;

export function updateMultiCall(controller: string, revision: number, rows: readonly object[]): BackendCall {
  return {
    method: 'POST',
    path: `${controller}/UpdateMulti?revision=${revision}`,
    body: rows,
    retryOnFailure: false,
    isRepeatable: rows.length <= MOST_REPEATED_ROWS,
  };
}

export function withQuery(path: string, query: string | null | undefined): string {
  return query ? `${path}?${query}` : path;
}

/** A query string with every value encoded. */
export function toQuery(values: Record<string, string | number | boolean | null | undefined>): string {
  return Object.entries(values)
    .map(([key, value]) => `${key}=${encodeURIComponent(value ?? '')}`)
    .join('&');
}

/** Account calls carry passwords, codes and tokens in their bodies and queries. */
export function isAccountPath(path: string): boolean {
  return /^\/*jwt($|[/?])/i.test(path);
}
