import { type BackendCall, toQuery, withQuery } from '@core/http/backend-call';
import type { CallOutcome } from '@core/http/call-outcome';
import { roundTo } from '@core/utilities/numbers';

/** A call about cards: a resend could charge twice, and a token that looks expired must not hold it up. */
export const CARD_CALL = { retryOnFailure: false, checkToken: false } satisfies Partial<BackendCall>;

/** One that may move money. Nobody knows what became of it before it is answered. */
export const MONEY_CALL = { ...CARD_CALL, waitsForAnswer: true } satisfies Partial<BackendCall>;

/** The request was refused or never taken up. Silence is something else: the money may have moved. */
export function isTurnedDown(outcome: CallOutcome): boolean {
  return outcome.kind === 'refused' || (outcome.kind === 'notReached' && !!outcome.wasTurnedAway);
}

/** Follows the error of a charge that got no answer, which is not the same as a refusal. */
export const MAY_BE_CHARGED =
  'No answer came, so the card may still have been charged. Please check with your payment processor before charging the customer again.';

export function pathWith(path: string, query: Parameters<typeof toQuery>[0]): string {
  return withQuery(path, toQuery(query));
}

export function inCents(amount: number): number {
  return roundTo(amount * 100);
}
