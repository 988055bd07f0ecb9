import type { CallerKind } from './callers';
import { Refusal } from './errors';

// Anyone can be a stranger or a customer, and while one call is read no till is answered. So what they send is small,
// and is measured here before any pattern runs on it.

export const GUEST_BODY_LIMIT = 512 * 1024;
const LONGEST_TEXT = 2000;

export const TOO_MUCH = 'This is too long. Please shorten what you have entered.';

export const isGuest = (caller: CallerKind) => caller === 'anyone' || caller === 'customer';

export function refuseLongTexts(sent: unknown, longest = LONGEST_TEXT): void {
  const unread = [sent];
  while (unread.length) {
    const value = unread.pop();
    if (typeof value === 'string' && value.length > longest) throw new Refusal(TOO_MUCH);
    if (value && typeof value === 'object') for (const part of Object.values(value)) unread.push(part);
  }
}
