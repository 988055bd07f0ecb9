import type { Item } from '@model/catalogue/item';
import { inherit } from './inheritance';
import type { KnownItems } from './known-items';

/**
 * Makes whole families of the ticked items, whichever rows were left out.
 * Gives the new variants of each parent that exists already.
 */
export function settleFamilies(items: readonly Item[], known: KnownItems): Map<string, string[]> {
  const uploaded = new Map(items.map((item) => [item.ItemId, item]));
  const adopters = new Map<string, Item>();
  for (const item of items) {
    if (!item.ParentItemId || uploaded.has(item.ParentItemId)) continue;
    const parent = known.find(item.ParentItemId);
    if (parent) inherit(item, parent);
    if (!known.inStore(item.ParentItemId)) rehomeOrphan(item, adopters);
  }

  const variants = Map.groupBy(items, ({ ParentItemId }) => ParentItemId);
  const idsOf = (members: Item[] = []) => members.map(({ ItemId }) => ItemId);
  for (const item of items) {
    item.ItemVariants = item.Id ? (known.find(item.ItemId)?.ItemVariants ?? []) : idsOf(variants.get(item.ItemId));
    item.Variants = JSON.stringify(item.ItemVariants);
  }

  const additions = new Map<string, string[]>();
  for (const [parentId, members] of variants) {
    if (!parentId || !known.find(parentId)) continue;
    const joining = members.filter(({ ItemId }) => known.find(ItemId)?.ParentItemId !== parentId);
    if (joining.length) additions.set(parentId, idsOf(joining));
  }
  return additions;
}

/** The first orphan of a name heads the family of the later ones. */
function rehomeOrphan(orphan: Item, adopters: Map<string, Item>): void {
  const name = orphan.Name.toLowerCase();
  const adopter = adopters.get(name);
  orphan.ParentItemId = adopter?.ItemId ?? null;
  if (adopter) return;
  orphan.OverrideDefaults = false;
  adopters.set(name, orphan);
}
