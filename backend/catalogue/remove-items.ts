import type { CompanyContext } from '../frame/context';
import { items, storeItems } from './items';

export function withVariants(context: CompanyContext, itemId: string): string[] {
  return [itemId, ...items.childrenOf(context, itemId).map(({ ItemId }) => ItemId)];
}

/**
 * Takes the items out of one store, or out of all; an item that no store sells any more is deleted.
 * Answers false, and changes nothing, when one of them was sold there.
 */
export function removeItems(context: CompanyContext, itemIds: string[], storeId?: string): boolean {
  if (itemIds.some((itemId) => wasSold(context, itemId, storeId))) return false;
  for (const itemId of itemIds) {
    const records = storeItems.childrenOf(context, itemId);
    const leaving = records.filter(({ StoreId }) => !storeId || StoreId === storeId);
    for (const record of leaving) storeItems.remove(context, String(record[storeItems.key]));
    if (leaving.length === records.length) items.remove(context, itemId);
  }
  return true;
}

function wasSold({ db, companyId }: CompanyContext, itemId: string, storeId?: string): boolean {
  return db.exists(
    `SELECT 1 FROM transaction_lines line JOIN transactions USING (company_id, transaction_id)
     WHERE company_id = ? AND item_id = ? AND line.store_id = coalesce(?, line.store_id) AND state <> 'deleted'`,
    companyId,
    itemId,
    storeId ?? null,
  );
}
