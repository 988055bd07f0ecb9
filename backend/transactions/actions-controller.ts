import { LedgerNotes } from '@model/transaction/ledger';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { z } from 'zod';
import { findItem } from '../catalogue/items';
import { noteDeletedPayments } from '../closures/deleted-payments';
import { missingPartsFor } from '../customer-app/home-controller';
import type { StoreContext } from '../frame/context';
import { route, routeFor } from '../frame/route';
import { inStoreCredits, loyaltyPoints } from '../ledgers/ledger';
import { removeListIndexes } from '../lists/list-indexes';
import { removeReportRows } from '../reports/report-rows';
import { paymentMethods, taxes } from '../settings/settings-records';
import { moveStock } from './stock';
import type { StoredTransaction } from './transaction-schema';
import { hasStatus } from './transaction-state';
import { findTransaction } from './transactions';

/** What the actions on one saved transaction ask for, besides loading and saving it. */
export const transactionActionRoutes = [
  route(
    'POST Transactions/DeleteTransaction',
    { body: z.looseObject({ TransactionId: z.string() }) },
    (context, { body }) => {
      const stored = findTransaction(context, body.TransactionId);
      if (!stored) return true;
      if (stored.StoreId !== context.storeId) return { error: 'Only the store that owns a transaction can delete it.' };

      takeBack(context, stored);
      removeListIndexes(context, stored);
      removeReportRows(context, stored);
      noteDeletedPayments(context, stored.TransactionId);
      for (const table of ['transaction_lines', 'payments', 'transactions']) {
        const sql = `DELETE FROM ${table} WHERE company_id = ? AND transaction_id = ?`;
        context.db.run(sql, context.companyId, stored.TransactionId);
      }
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

/** What a sale has moved goes back with it. A voided one has been reversed already. */
function takeBack(context: StoreContext, deleted: StoredTransaction): void {
  if (hasStatus(deleted, TransactionStatusCode.VOIDED)) return;
  moveStock(context, deleted);
  const origin = { transactionId: deleted.TransactionId, basedOn: deleted.Revision };
  for (const ledger of [loyaltyPoints, inStoreCredits]) ledger.takeBack(context, origin, LedgerNotes.DELETED_SALE);
}
