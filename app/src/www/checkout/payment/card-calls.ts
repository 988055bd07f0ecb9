import { type BackendCall, toQuery, withQuery } from '@core/http/backend-call';
import { roundTo } from '@core/utilities/numbers';

/** A call that may move money: a resend could charge twice, and a token that looks expired must not hold it up. */
export const CARD_CALL = { retryOnFailure: false, checkToken: false } satisfies Partial<BackendCall>;

export function pathWith(path: string, query: Parameters<typeof toQuery>[0]): string {
  return withQuery(path, toQuery(query));
}

export function inCents(amount: number): number {
  return roundTo(amount * 100);
}
