/** How a call to the back-end ended. `reply` is what the plain operations deliver for it. */
export type CallOutcome<T = unknown> =
  /** Done. The body may be empty. */
  | { kind: 'answered'; reply: T | null }
  /** The back-end said no, with an error field in the reply or with a 4xx status; or the session is over. */
  | { kind: 'refused'; reply: T | null; error: unknown }
  /** The back-end holds a newer version of the row, `current`, and changed nothing. */
  | { kind: 'conflict'; reply: T | null; current: T | null }
  /** No verdict came: no connection, a time-out or a server failure. A write may or may not have been applied. */
  | { kind: 'notReached'; reply: null; wasTurnedAway?: true };

/** For whoever is asked to do it again. */
export const CHECK_CONNECTION = 'The service could not be reached. Please check the connection and try again.';

/** For whoever must look first, since a second try would do it twice. */
export function unknownWhether(what: string, toCheck: string): string {
  return `No answer came, so it is unknown whether ${what}. Please check ${toCheck} before trying again.`;
}

export const NOT_REACHED = { kind: 'notReached', reply: null } as const;

/** Ends a call when the session is over. */
export const LoggedOutError = Object.assign(new Error('Logged out'), { status: 440 });

/** Ends a call that was turned away for its token, when the back-end cannot be reached for a new one. */
export const TokenNotRenewedError = new Error('The token could not be renewed');

/** A sale was not saved, because another device had stored a newer version of it. */
export class Overtaken extends Error {
  constructor() {
    super(
      'Transaction cannot be updated as the version on the server is newer than the version you are trying to update. Cancel this transaction and try again.',
    );
  }
}

interface Verdict<T> {
  Error?: unknown;
  error?: unknown;
  ErrorMessage?: unknown;
  Revision?: number;
  Collection?: T;
}

/** The `Error` field, with which the back-end refuses a write. */
export function refusalIn(reply: unknown): unknown {
  return (reply as Verdict<unknown> | null)?.Error;
}

/** For the account calls: the reply, or a refusal's text as `error` whichever field it came in, or else null. */
export function replyOrError<T extends object>(outcome: CallOutcome<T>): (Partial<T> & { error?: string }) | null {
  if (outcome.kind === 'answered') return outcome.reply;
  const error = outcome.kind === 'refused' ? outcome.error : undefined;
  return typeof error === 'string' ? ({ error } as Partial<T> & { error: string }) : null;
}

export function outcomeOfReply<T>(reply: T | null, method: string): CallOutcome<T> {
  const verdict = (reply ?? {}) as Verdict<T>;
  const error = [verdict.Error, verdict.error, verdict.ErrorMessage].find(Boolean);
  if (error) return { kind: 'refused', reply, error };
  if (method === 'PUT' && verdict.Revision === 0)
    return { kind: 'conflict', reply, current: verdict.Collection ?? null };
  return { kind: 'answered', reply };
}

const TOO_MANY_REQUESTS = 429;
/** Request time-out and too many requests: no verdict on the call itself. */
const TRY_LATER = [408, TOO_MANY_REQUESTS];

export function outcomeOfFailure(error: unknown): CallOutcome<never> {
  const status = statusOf(error) ?? 0;
  if (status === TOO_MANY_REQUESTS || error === TokenNotRenewedError) return { ...NOT_REACHED, wasTurnedAway: true };
  return isVerdict(error) ? { kind: 'refused', reply: null, error } : NOT_REACHED;
}

/** Whether the back-end has said it. A proxy answers 502 in its place, and a guest network a page of its own with 200. */
function isVerdict(failure: unknown): boolean {
  const status = statusOf(failure) ?? 0;
  return status >= 400 && status < 500 && !TRY_LATER.includes(status);
}

/** Turned away, or answered by a gateway that finds nobody behind it. That has nothing to do with what was sent. */
export function isOverloaded(failure: unknown): boolean {
  return [TOO_MANY_REQUESTS, 502, 503, 504].includes(statusOf(failure) ?? 0);
}

export function statusOf(error: unknown): number | undefined {
  return (error as { status?: number } | null)?.status;
}
