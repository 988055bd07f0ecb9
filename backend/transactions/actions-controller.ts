import { z } from 'zod';
import { findItem } from '../catalogue/items';
import { missingPartsFor } from '../customer-app/home-controller';
import { route, routeFor } from '../frame/route';
import { removeListIndexes } from '../lists/list-indexes';
import { removeReportRows } from '../reports/report-rows';
import { paymentMethods, taxes } from '../settings/settings-records';
import { moveStock } from './stock';
import { findTransaction } from './transactions';

/** What the actions on one saved transaction ask for, besides loading and saving it. */
export const transactionActionRoutes = [
  // Its stock goes back. The customer's credit and points stay as they are: only a void reverses those.
  route(
    'POST Transactions/DeleteTransaction',
    { body: z.looseObject({ TransactionId: z.string() }) },
    (context, { body }) => {
      const stored = findTransaction(context, body.TransactionId);
      if (!stored) return true;
      if (stored.StoreId !== context.storeId) return { error: 'Only the store that owns a transaction can delete it.' };

      moveStock(context, stored);
      removeListIndexes(context, stored);
      removeReportRows(context, stored);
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
