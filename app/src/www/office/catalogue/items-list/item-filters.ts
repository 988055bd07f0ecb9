/*
 * Decides which items the list and the export show. The same labels serve as filter names, as keys
 * of the tests and as the type that callers must use.
 */
import type { Item } from '@model/catalogue/item';

const SHORTEST_SEARCH = 2;

/**
 * The tests may overlap: an add-on that also has a bundle passes both of the last two.
 */
const IS_OF_TYPE = {
  'All types': () => true,
  'Products & Services': (item: Item) => !item.IsAddOn && !item.Bundle,
  'Add-ons': (item: Item) => !!item.IsAddOn,
  Bundles: (item: Item) => !!item.Bundle,
};

export type ItemTypeFilter = keyof typeof IS_OF_TYPE;
export const ITEM_TYPE_FILTERS = Object.keys(IS_OF_TYPE) as ItemTypeFilter[];

export interface ItemFilters {
  activeOnly: boolean;
  type: ItemTypeFilter;
  search?: string;
}

/** The top-level items that pass the filters. A search also finds an item through its variants. */
export function listedItems(items: readonly Item[], { activeOnly, type, search = '' }: ItemFilters): Item[] {
  // Variants drop out here whatever the filters say, so callers that want them must add them.
  const listed = items.filter((item) => !item.ParentItemId && !(activeOnly && item.Disable) && IS_OF_TYPE[type](item));
  if (search.length < SHORTEST_SEARCH) return listed;

  const wanted = search.toLocaleLowerCase();
  const has = (text: string | undefined) => !!text && String(text).toLocaleLowerCase().includes(wanted);
  const matches = (item: Item) =>
    has(item.Name) || has(item.SKU) || item.ItemAttributes.some(({ Value }) => has(Value));
  // The search runs over all the items given, variants included. If only variant v1 matches, its
  // parent is listed because its ItemVariants name v1.
  const found = new Set(items.filter(matches).map(({ ItemId }) => ItemId));
  return listed.filter((item) => found.has(item.ItemId) || item.ItemVariants.some((id) => found.has(id)));
}
