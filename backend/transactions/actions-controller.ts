import { LedgerNotes } from '@model/transaction/ledger';
import { isRefund, isVoid } from '@model/transaction/what-is-left';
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
      if (!stored) return true;
      if (stored.StoreId !== context.storeId) return { error: 'Only the store that owns a transaction can delete it.' };

      const others = numberedAlike(context, stored);
      const voids = isOriginal(stored) ? others.filter(isVoid) : [];
      // A void that was left behind by its sale has nothing to undo.
      if (!isVoid(stored) || others.some(isOriginal)) takeBack(context, stored, voids);
      for (const deleted of [stored, ...voids]) removeTransaction(context, deleted);
      return true;
    },
  ),

  routeFor('staff', 'customer')(
    'POST Transactions/GetMissingParts',
    { body: z.array(z.string()) },
    (context, { body }) => {
      if (context.caller === 'customer') return missingPartsFor(context, body);
      return {
        Items: body.flatMap((itemId) => findItem(context, itemId) ?? []),
        PaymentMethods: paymentMethods.list(context),
        Taxes: taxes.list(context),
      };
    },
  ),
];

function isOriginal(transaction: StoredTransaction): boolean {
  return !isVoid(transaction) && !isRefund(transaction);
}

/** What a sale and its voids have moved goes back with them. */
function takeBack(context: StoreContext, deleted: StoredTransaction, voids: StoredTransaction[]): void {
  for (const row of [deleted, ...voids]) moveStock(context, row);
  const origin = { transactionId: deleted.TransactionId, basedOn: deleted.Revision };
  const voidIds = voids.map(({ TransactionId }) => TransactionId);
  for (const ledger of [loyaltyPoints, inStoreCredits])
    ledger.takeBack(context, origin, LedgerNotes.DELETED_SALE, voidIds);
}
