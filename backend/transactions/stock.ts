import { findStoreItem, storeItems } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import type { StoredTransaction } from './transaction-schema';
import { takesStock } from './transaction-state';

/** Moves the store's stock by the difference between two versions of a transaction; either may be missing. */
export function moveStock(context: StoreContext, before?: StoredTransaction, after?: StoredTransaction): void {
  const [takenBefore, takenAfter] = [unitsTaken(before), unitsTaken(after)];
  for (const itemId of new Set([...takenBefore.keys(), ...takenAfter.keys()])) {
    const change = (takenBefore.get(itemId) ?? 0) - (takenAfter.get(itemId) ?? 0);
    const storeItem = change === 0 ? undefined : findStoreItem(context, itemId);
    if (storeItem) storeItems.update(context, storeItem, { Stock: storeItem.Stock + change });
  }
}

function unitsTaken(transaction?: StoredTransaction): Map<string, number> {
  const units = new Map<string, number>();
  if (!transaction || !takesStock(transaction)) return units;
  for (const { Item, ItemId, Quantity, Amount } of transaction.TransactionDetails) {
    if (!ItemId || !Item?.['StockTracking']) continue;
    // The return of a measured line negates its amount, not its quantity.
    const direction = (Amount ?? 0) < 0 ? -1 : 1;
    units.set(ItemId, (units.get(ItemId) ?? 0) + direction * Quantity);
  }
  return units;
}
