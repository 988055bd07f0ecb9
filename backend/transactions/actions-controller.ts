/*
 * Handles two POST requests: one deletes a saved transaction, the other hands out items by id
 * together with the payment methods and taxes. A deletion finds the transaction, checks that the
 * caller's store owns it, and gathers the transactions numbered alike. For each one that goes,
 * takeBack returns stock and ledger entries before the transaction itself is removed.
 */
import { LedgerNotes } from '@model/transaction/ledger';
import { isOriginal, isVoid } from '@model/transaction/what-is-left';
import { z } from 'zod';
import { findItem } from '../catalogue/items';
import { missingPartsFor } from '../customer-app/home-controller';
import type { StoreContext } from '../frame/context';
import { route, routeFor } from '../frame/route';
import { inStoreCredits, loyaltyPoints } from '../ledgers/ledger';
import { paymentMethods, taxes } from '../settings/settings-records';
import { moveStock } from './stock';
import type { StoredTransaction } from './transaction-schema';
import { findTransaction, numberedAlike, removeTransaction } from './transactions';

/** What the actions on one saved transaction ask for, besides loading and saving it. */
export const transactionActionRoutes = [
  route(
    'POST Transactions/DeleteTransaction',
    { body: z.looseObject({ TransactionId: z.string() }) },
    (context, { body }) => {
      const stored = findTransaction(context, body.TransactionId);
      // Nothing found counts as done, so a delete request that arrives twice gets the same answer
      // both times.
      if (!stored) return true;
      if (stored.StoreId !== context.storeId) return { error: 'Only the store that owns a transaction can delete it.' };

      const others = numberedAlike(context, stored);
      // A void that was left behind by its sale has nothing to undo.
      const wasLeftBehind = isVoid(stored) && !others.some(isOriginal);
      // An original takes its voids along, while a transaction of another kind goes alone and
      // leaves the rest in place.
      for (const deleted of isOriginal(stored) ? [stored, ...others.filter(isVoid)] : [stored]) {
        if (!wasLeftBehind) takeBack(context, deleted);
        removeTransaction(context, deleted);
      }
      return true;
    },
  ),

  routeFor('staff', 'customer')(
    'POST Transactions/GetMissingParts',
    { body: z.array(z.string()) },
    (context, { body }) => {
      // Customers get their answer from missingPartsFor, so the lists below go to staff only.
      if (context.caller === 'customer') return missingPartsFor(context, body);
      return {
        Items: body.flatMap((itemId) => findItem(context, itemId) ?? []),
        PaymentMethods: paymentMethods.list(context),
        Taxes: taxes.list(context),
      };
    },
  ),
];

/** What it has moved goes back with it. */
function takeBack(context: StoreContext, deleted: StoredTransaction): void {
  // Without a later version, everything that was taken counts as returned: an item with 3 units
  // taken moves by 0 - 3 = -3.
  moveStock(context, deleted);
  const origin = { transactionId: deleted.TransactionId, basedOn: deleted.Revision };
  for (const ledger of [loyaltyPoints, inStoreCredits]) ledger.takeBack(context, origin, LedgerNotes.DELETED_SALE);
}
