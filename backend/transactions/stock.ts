/*
 * Keeps a store's stock in step with its transactions. unitsTaken totals the tracked units of one
 * version by item, and moveStock applies only the difference between two versions, so saving
 * unchanged lines moves nothing.
 */
import { stockLess, unitsSold } from '@model/transaction/line-amounts';
import { findStoreItem, storeItems } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import type { StoredTransaction } from './transaction-schema';
import { takesStock } from './transaction-state';

/** Moves the store's stock by the difference between two versions of a transaction; either may be missing. */
export function moveStock(context: StoreContext, before?: StoredTransaction, after?: StoredTransaction): void {
  const [takenBefore, takenAfter] = [unitsTaken(before), unitsTaken(after)];
  for (const itemId of new Set([...takenBefore.keys(), ...takenAfter.keys()])) {
    // From 2 units to 5 gives 3 more taken; an item that was removed goes from 2 to 0 and gives
    // -2.
    const taken = (takenAfter.get(itemId) ?? 0) - (takenBefore.get(itemId) ?? 0);
    const storeItem = taken === 0 ? undefined : findStoreItem(context, itemId);
    if (storeItem) storeItems.update(context, storeItem, { Stock: stockLess(storeItem.Stock, taken) });
  }
}

function unitsTaken(transaction?: StoredTransaction): Map<string, number> {
  const units = new Map<string, number>();
  // Such a version counts as having taken nothing, so a sale that leaves parking moves its full
  // quantities at once.
  if (!transaction || !takesStock(transaction)) return units;
  for (const line of transaction.TransactionDetails) {
    if (!line.ItemId || !line.Item?.['StockTracking']) continue;
    units.set(line.ItemId, (units.get(line.ItemId) ?? 0) + unitsSold(line));
  }
  return units;
}
