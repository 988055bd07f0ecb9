import type { Item } from '@model/catalogue/item';
import { inherit } from './inheritance';
import type { KnownItems } from './known-items';

/** Makes whole families of the ticked items, whichever rows were left out. */
export function settleFamilies(items: readonly Item[], known: KnownItems): void {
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

/** The till offers only variants that their parent lists, and tells them apart by the attributes that it has. */
export function lackedBy(parent: Item, variants: readonly Item[]): Partial<Item> | undefined {
  const ids = variants.map(({ ItemId }) => ItemId).filter((id) => !parent.ItemVariants.includes(id));
  // A bundle would be sold as a line of its own once the till asks for its variant.
  const used = parent.Bundle ? [] : variants.flatMap((variant) => variant.ItemAttributes).filter(({ Value }) => Value);
  const attributes = new Map(used.map((attribute) => [attribute.AttributeId, attribute]));
  for (const { AttributeId } of parent.ItemAttributes) attributes.delete(AttributeId);
  if (!ids.length && !attributes.size) return undefined;

  const unvalued = [...attributes].map(([AttributeId, attribute]) => attribute.remade({ AttributeId }));
  return {
    ItemVariants: [...parent.ItemVariants, ...ids],
    ItemAttributes: [...parent.ItemAttributes, ...unvalued],
  };
}
