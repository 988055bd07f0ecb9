import type { Item } from '@model/catalogue/item';

let families: { items: readonly Item[]; byParent: Map<unknown, Item[]> } | undefined;

/**
 * Spares a grid a pass over the whole catalogue for each tile. Items change in place and nothing
 * says when, so the grouping is only kept until the current drawing has ended.
 */
export function variantsOf(items: readonly Item[], parentId: string): Item[] {
  if (families?.items !== items) {
    families = { items, byParent: Map.groupBy(items, (item) => item.ParentItemId) };
    queueMicrotask(() => (families = undefined));
  }
  return families.byParent.get(parentId) ?? [];
}
