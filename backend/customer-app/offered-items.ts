/*
 * Works out which catalogue items a customer can pick in a store, and the form in which they are
 * sent. The path leads from layouts to the items listed on them, then to whole families of a head
 * and its variants, then to add-ons where a picked item allows them. `offeredItems` goes further
 * and adds the contents of bundles and the automatic items. `itemsNamed` is the step they share
 * for turning ids into items.
 */
import { z } from 'zod';
import { findItem, type Item, items } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import { layouts, priceBooks } from '../settings/settings-records';
import { amount, type Fields, parseList, pick } from '../storage/fields';
import type { BookingSettings } from './booking-settings';

/**
 * The fields that `publicItem` copies. A field not named here, such as `SupplyPrice`, stays on the
 * server. `Bundle` is absent because it is written anew there.
 */
const ITEM = [
  'ItemId',
  'ParentItemId',
  'Name',
  'Description',
  'ImageId',
  'CategoryId',
  'Attributes',
  'Variants',
  'Disable',
  'RetailPrice',
  'CalculatecPricePercentage',
  'Taxes',
  'TurnaroundTimeMinutes',
  'Pieces',
  'SoldBy',
  'UnitText',
  'IsAddOn',
  'AllowAddOns',
  'OverrideDefaults',
  'ProgressTracking',
  'CollectionTracking',
  'DueDateTimeTracking',
];
/** What a variant always has from the head of its family. */
const INHERITED = ['Name', 'ProgressTracking', 'CollectionTracking', 'DueDateTimeTracking', 'StockTracking'];

/**
 * A layout lists an item as a bare id or as an object that holds one. Both become the plain id.
 */
const layoutEntry = z.union([z.string(), z.object({ ItemId: z.string() }).transform(({ ItemId }) => ItemId)]);
const priceRow = z.object({
  ItemId: z.string(),
  ParentItemId: z.string().nullish(),
  Price: amount,
  Duration: amount.nullish(),
});
/**
 * Zod drops keys that are not named here, so they do not reach the browser either. An unreadable
 * group or tax list gets a default, but an unreadable id, quantity or price fails the whole
 * bundle.
 */
const bundleLine = z.object({
  ItemId: z.string(),
  Quantity: amount,
  Amount: amount.nullish(),
  Price: amount,
  OriginalPrice: amount.optional(),
  TurnaroundTimeMinutes: amount.nullish(),
  GroupId: amount.catch(0),
  TransactionDetailTaxes: z
    .array(z.object({ TaxId: z.string(), Rate: amount, IsInclusive: z.boolean().optional() }))
    .catch([]),
});
export type BundleLine = z.output<typeof bundleLine>;

export function offeredLayouts(shop: StoreContext, layoutIds: string[]) {
  // Ids without a layout are skipped, and so are layouts of another store.
  return layoutIds.flatMap((id) => layouts.find(shop, id) ?? []).filter((row) => row['StoreId'] === shop.storeId);
}

/** The items with these ids that the store sells. */
export function itemsNamed(shop: StoreContext, itemIds: string[]): Item[] {
  return itemIds.flatMap((itemId) => {
    const item = findItem(shop, itemId);
    const head = item?.ParentItemId ? items.find(shop, item.ParentItemId) : undefined;
    // The head's values are spread last and so replace the variant's own. Unknown ids are dropped,
    // and an id given twice comes back twice.
    return item ? { ...item, ...pick(head ?? {}, INHERITED) } : [];
  });
}

/** What can be picked on the layouts: their items, and those items' variants and add-ons. */
export function itemsOnLayouts(shop: StoreContext, layoutIds: string[]): Item[] {
  const listed = offeredLayouts(shop, layoutIds).flatMap((layout) => parseList(layout['Items'], layoutEntry));
  // A variant on a layout is replaced by its head, so that the next step brings in the whole
  // family.
  const heads = itemsNamed(shop, listed).map(({ ItemId, ParentItemId }) => (ParentItemId ? ParentItemId : ItemId));
  const families = heads.flatMap((head) => [head, ...items.childrenOf(shop, head).map(({ ItemId }) => ItemId)]);
  // The set is needed because two variants of one family, or two layouts, lead to the same ids.
  const picked = itemsNamed(shop, [...new Set(families)]);
  const all = picked.some((item) => item['AllowAddOns']) ? [...picked, ...addOnsOf(shop)] : picked;
  // A family is reached through its head, also when that is no longer sold itself.
  const isHead = (item: Item) => all.some((other) => other.ParentItemId === item.ItemId && !other['Disable']);
  return all.filter((item) => !item['Disable'] || isHead(item));
}

function addOnsOf(shop: StoreContext): Item[] {
  // In SQLite `->>` gives 1 for a JSON true and NULL for a missing field, so unflagged records do
  // not match.
  const sql = `SELECT key FROM records WHERE company_id = ? AND kind = ? AND body ->> 'IsAddOn'`;
  const keys = shop.db.all<{ key: string }>(sql, shop.companyId, items.controller).map(({ key }) => key);
  return itemsNamed(shop, keys);
}

export function bundleLinesOf({ Bundle }: Item): BundleLine[] {
  if (typeof Bundle !== 'string' || !Bundle) return [];
  return (
    z.object({ TransactionDetails: z.array(bundleLine) }).safeParse(JSON.parse(Bundle)).data?.TransactionDetails ?? []
  );
}

/** Every item that can stand on a booking made from these layouts. */
export function offeredItems(shop: StoreContext, layoutIds: string[], automaticIds: string[]): Item[] {
  const picked = itemsOnLayouts(shop, layoutIds);
  // Goes one level deep: a bundle inside a bundle is not opened.
  const bundled = picked.flatMap(bundleLinesOf).map(({ ItemId }) => ItemId);
  const all = [...picked, ...itemsNamed(shop, [...bundled, ...automaticIds])];
  // An item may be reached by several ways, such as a layout and a bundle. The map keeps one for
  // each id.
  return [...new Map(all.map((item) => [item.ItemId, item])).values()];
}

export function priceBookOf(shop: StoreContext, { SelectedPriceBookId }: BookingSettings) {
  const book = priceBooks.find(shop, SelectedPriceBookId);
  // A row that does not fit becomes null and is then filtered out.
  const rows = parseList(book?.['Items'], priceRow.nullable().catch(null)).filter((row) => !!row);
  return book && { PriceBookId: book.PriceBookId, UseDurations: book['UseDurations'] === true, rows };
}

export function publicItem(item: Item): Fields {
  const TransactionDetails = bundleLinesOf(item);
  return {
    ...pick(item, ITEM),
    ...(TransactionDetails.length > 0 && { Bundle: JSON.stringify({ TransactionDetails }) }),
  };
}
