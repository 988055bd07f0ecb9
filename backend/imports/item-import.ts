/*
 * Answers two bulk requests about items: one reads items by id as the calling store sees them, the
 * other saves a batch and returns a new revision number. The read falls back on the prices of
 * another store, while the save first compares each item with what is stored, because that decides
 * what is shared and announced.
 */
import { z } from 'zod';
import { announceItems } from '../catalogue/announce-items';
import { findItem, findStoreItem, type Item, items, saveItem, storeItems } from '../catalogue/items';
import { shareBelongings } from '../catalogue/sharing';
import { inTermsOf, storeValuesBody } from '../catalogue/store-values';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { nextNumber } from '../storage/counters';
import { optionalText } from '../storage/fields';

const imported = storeValuesBody.extend({ ItemId: z.guid(), Name: z.string(), ParentItemId: optionalText });

/** An item that only other stores sell comes with the prices of one of them, and without its stock. */
function asSeenHere(context: StoreContext, itemId: string): Item | undefined {
  const own = findItem(context, itemId);
  const seller = own ? undefined : storeItems.childrenOf(context, itemId).at(0);
  const other = seller && findItem({ ...context, storeId: seller.StoreId }, itemId);
  return other ? inTermsOf(context, { ...other, Stock: 0 }) : own;
}

/**
 * Repeated ids are answered once and ids that no store sells are dropped, so the answer can be
 * shorter than the request.
 */
export const itemImportRoutes = [
  route('POST Items/ByItemIds', { body: z.array(z.string()) }, (context, { body }) =>
    [...new Set(body)].flatMap((itemId) => asSeenHere(context, itemId) ?? []),
  ),

  route('POST Items/UpdateMulti', { body: z.array(imported) }, (context, { body }) => {
    const changed: Item[] = [];
    const Collection = body.map((sent) => {
      // Looked up before the save, after which a new item could no longer be told from a known
      // one.
      const stored = items.find(context, sent.ItemId);
      if (stored && !findStoreItem(context, sent.ItemId)) shareBelongings(context, stored);
      const saved = saveItem(context, sent);
      if (stored) changed.push(saved);
      return saved;
    });
    // Devices take over changes to the items that they hold, and no others.
    if (changed.length) announceItems(context, changed);
    return { Collection, Revision: nextNumber(context, 'Items.Revision') };
  }),
];
