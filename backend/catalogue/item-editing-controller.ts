/*
 * Edits items and the records that say how each store sells them. A change is saved through the
 * context of the store that it concerns, then announced under that store's id. What a store needs
 * for an item, such as its taxes and category, is shared into it before its first record, and the
 * answer is put back into the caller's terms. Deletions pass through removeItems, which gets the
 * ids of the items and, where only one store is meant, that store's id.
 */
import { customRound } from '@core/utilities/numbers';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { type Fields, optionalText } from '../storage/fields';
import { announceItems } from './announce-items';
import { duplicateItems } from './duplicate-items';
import { findItem, findStoreItem, items, saveItem, saveStoreItem, storeItems } from './items';
import { removeItems, withVariants } from './remove-items';
import { shareBelongings } from './sharing';
import { inStore, inTermsOf, storeValuesBody } from './store-values';

const GONE = 'The item no longer exists.';

const item = storeValuesBody.extend({ Name: z.string(), ItemId: optionalText, ParentItemId: optionalText });
const storeItem = storeValuesBody.extend({ ItemId: z.string(), StoreId: z.string() });
const duplication = z.object({ storeIds: z.array(z.string()).min(1), itemAndVariants: z.array(item).min(1) });
const priceChange = { percentage: z.coerce.number(), rounding: z.coerce.number(), direction: z.stringbool() };
const key = z.string();

function saveAndAnnounce(context: StoreContext, fields: Fields) {
  const saved = saveItem(context, fields);
  announceItems(context, [saved]);
  return saved;
}

/** A store has one record for an item, so a POST, its repeat and a PUT all write that one. */
function storeItemRoute(address: 'POST StoreItems' | 'PUT StoreItems/:id') {
  // The id in the address is not read; ItemId and StoreId in the body choose the record.
  return route(address, { body: storeItem }, (context, { body }) => {
    const sold = items.find(context, body.ItemId);
    if (!sold) throw new Refusal(GONE);
    const store = inStore(context, body.StoreId);
    // Only a store that has no record of the item yet needs what belongs to it. This must be asked
    // before the save, which writes that record.
    if (!findStoreItem(store, body.ItemId)) shareBelongings(context, sold);
    const saved = saveStoreItem(store, body);
    // Devices get the item as that store now sees it, not just the fields that were sent.
    announceItems(store, [{ ...findItem(store, body.ItemId) }]);
    return inTermsOf(context, saved);
  });
}

export const itemEditingRoutes = [
  route('POST Items', { body: item }, (context, { body }) => saveAndAnnounce(context, body)),

  route('PUT Items/:id', { body: item }, (context, { body }) => {
    // A PUT must name an existing item, while a POST saves without asking.
    if (!items.find(context, body.ItemId)) throw new Refusal(GONE);
    return saveAndAnnounce(context, body);
  }),

  route('DELETE Items/:key', { params: { key } }, (context, { key }) =>
    removeItems(context, withVariants(context, key)),
  ),

  route(
    'DELETE Items/DeleteWithVariants/:key',
    { params: { key, storeId: key.optional() } },
    (context, { key, storeId }) => removeItems(context, withVariants(context, key), storeId),
  ),

  route('DELETE Items/DeleteAll', {}, (context) => {
    // Taken from the caller's store alone, and removed there alone.
    const itemIds = storeItems.list(context).map(({ ItemId }) => ItemId);
    return removeItems(context, itemIds, context.storeId);
  }),

  route('GET Items/GetItemVariants', { params: { itemId: key } }, (context, { itemId }) =>
    items.childrenOf(context, itemId).flatMap(({ ItemId }) => findItem(context, ItemId) ?? []),
  ),

  route('POST Items/DuplicateItems', { body: duplication }, (context, { body }) =>
    duplicateItems(context, body.itemAndVariants, body.storeIds),
  ),

  route('POST Items/IncreasePrices', { params: priceChange }, (context, { percentage, rounding, direction }) => {
    const prices = storeItems.list(context).map((record) => {
      // A price of 6.50 raised by 100 percent comes to 13.00 before it is rounded.
      const RetailPrice = customRound(
        record.RetailPrice + (record.RetailPrice * percentage) / 100,
        rounding,
        direction,
      );
      storeItems.update(context, record, { RetailPrice });
      return { ItemId: record.ItemId, RetailPrice };
    });
    announceItems(context, prices);
    return true;
  }),

  // A missing parent may arrive as the text "null" or "undefined", which names no item either.
  route(
    'GET Items/GetItemAvailability',
    { params: { itemId: key, parentItemId: key.default('') } },
    (context, { itemId, parentItemId }) =>
      [itemId, parentItemId]
        .flatMap((id) => storeItems.childrenOf(context, id))
        .map((record) => inTermsOf(context, record)),
  ),

  storeItemRoute('POST StoreItems'),
  storeItemRoute('PUT StoreItems/:id'),

  route('DELETE StoreItems/:key', { params: { key } }, (context, { key }) => {
    const record = storeItems.find(context, key);
    // A record that is already gone counts as deleted. Otherwise the item's whole family is to
    // leave this one store.
    return !record || removeItems(context, withVariants(context, record.ItemId), record.StoreId);
  }),
];
