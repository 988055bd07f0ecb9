import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { type Fields, parseList } from '../storage/fields';
import { announceItems } from './announce-items';
import { type Item, saveItem } from './items';
import { shareBelongings } from './sharing';
import { inStore } from './store-values';

/** Makes one copy of the family, sold in each of the stores. Gives the copies as the caller's store sees them, if it does. */
export function duplicateItems(context: StoreContext, family: Fields[], storeIds: string[]): Item[] {
  const newIds = new Map<unknown, string>(family.map((item) => [item['ItemId'], randomUUID()]));
  const copies = family.map((item) => ({
    ...item,
    ItemId: newIds.get(item['ItemId']),
    ParentItemId: newIds.get(item['ParentItemId']) ?? null,
    Variants: JSON.stringify(variantIdsOf(item, family).flatMap((id) => newIds.get(id) ?? [])),
  }));

  return [...new Set(storeIds)].flatMap((storeId) => {
    const destination = inStore(context, storeId);
    const isOwn = storeId === context.storeId;
    if (!isOwn) for (const copy of copies) shareBelongings(context, copy);
    const saved = copies.map((copy) => saveItem(destination, copy));
    announceItems(destination, saved);
    return isOwn ? saved : [];
  });
}

/** In the parent's order, followed by any that its list has lost. */
function variantIdsOf(parent: Fields, family: Fields[]): unknown[] {
  if (parent['ParentItemId']) return [];
  const variants = family.filter((item) => item['ParentItemId'] === parent['ItemId']).map((item) => item['ItemId']);
  return [...new Set([...parseList(parent['Variants'], z.string()), ...variants])];
}
