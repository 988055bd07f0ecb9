/*
 * Guards two destructive actions, resetting a store and deleting an account, with a mailed code.
 * `confirmedByCode` makes a pair of routes for each: one sends the code, the other runs `work`
 * through `redeemCode`. The success message is given only when `redeemCode` returns nothing of its
 * own.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { type Route, route } from '../frame/route';
import { markForDeletion } from '../stores/delete-company';
import { resetStore } from '../stores/reset-store';
import { companyOf, stores } from '../stores/store-records';
import { type Purpose, redeemCode, sendCode } from './owner-codes';

interface Confirmed {
  purpose: Purpose;
  /** What the mail names, so that the owner knows what the code will destroy. */
  about: (context: StoreContext) => string;
  work: (context: StoreContext) => void;
  message: string;
}

/** The call that mails a code, and the one that acts on it. */
function confirmedByCode(action: string, { purpose, about, work, message }: Confirmed): Route[] {
  // A missing code becomes an empty one, so it is answered as a wrong code and not as a malformed
  // request.
  const entry = { urlId: z.string(), code: z.string().default('') };
  return [
    route(`GET jwt/Send${action}Email`, { params: { storeId: z.string() } }, (context, { storeId }) => {
      // For any store but the caller's current one the test stops here, before a code is made or
      // mailed.
      const urlId = storeId === context.storeId && sendCode(context, purpose, about(context));
      return urlId ? { message: 'Email sent', urlId } : { error: 'The code could not be sent.' };
    }),
    route(
      `GET jwt/${action}`,
      { params: entry },
      (context, { urlId, code }) => redeemCode(context, { purpose, urlId, code }, () => work(context)) ?? { message },
    ),
  ];
}

export const ownerCodeRoutes = [
  ...confirmedByCode('ResetStore', {
    purpose: 'reset the store',
    about: (context) => stores.find(context, context.storeId)?.Name ?? 'your store',
    work: resetStore,
    message: 'The store has been reset.',
  }),
  ...confirmedByCode('DeleteAccount', {
    purpose: 'delete the account',
    about: (context) => companyOf(context).Name,
    work: markForDeletion,
    message: 'The account is marked for removal.',
  }),
];
