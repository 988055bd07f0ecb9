/*
 * Builds the readable number of a transaction from its lines, using the prefixes of the store and
 * of each line's category.
 */
import { displayId } from '@model/transaction/order-numbers';
import type { CompanyContext } from '../frame/context';
import { categories } from '../settings/settings-records';
import { stores } from '../stores/store-records';
import type { StoredTransaction } from './transaction-schema';

/** The order number as people see it. */
export function transactionNumber(context: CompanyContext, transaction: StoredTransaction): string {
  const storePrefix = stores.find(context, transaction.StoreId)?.['TransactionsPrefix'] as string | undefined;
  const numbers = transaction.TransactionDetails.map(({ Id, OfflinePrefix, CategoryId }) => {
    const categoryPrefix = categories.find(context, CategoryId)?.['Prefix'] as string | undefined;
    return displayId({ Id: Id ?? 0, OfflinePrefix }, storePrefix, categoryPrefix);
  });
  // Lines of one sequence share a number, so three lines in two sequences give two numbers. Empty
  // ones are dropped before joining.
  return [...new Set(numbers.filter(Boolean))].join(', ');
}
