import type { Item } from '@model/catalogue/item';
import type { ItemAttribute } from '@model/catalogue/item-attribute';
import type { KnownItems } from './known-items';
import type { Draft } from './row-items';

export interface AttributeSource {
  /** In the order that the items are to list them. */
  attributeIds: string[];
  createItemAttribute: () => ItemAttribute;
}

const valueOf = (item: Item | undefined, id: string) =>
  item?.ItemAttributes.find(({ AttributeId }) => AttributeId === id)?.Value;

/** Gives all members of a family the same attributes, in the same order. */
export function alignAttributes(drafts: readonly Draft[], known: KnownItems, source: AttributeSource): void {
  const heads = new Map(drafts.filter(({ item }) => !item.ParentItemId).map((head) => [head.item.ItemId, head]));
  const families = Map.groupBy(drafts, (draft) => heads.get(draft.item.ParentItemId || draft.item.ItemId) ?? draft);

  for (const [{ item: first, existing }, members] of families) {
    const stored = first.ParentItemId ? known.find(first.ParentItemId) : existing;
    const carried = stored?.ItemAttributes.map(({ AttributeId }) => AttributeId) ?? [];
    const used = source.attributeIds.filter(
      (id) => carried.includes(id) || members.some((row) => row.attributes.has(id)),
    );
    // A linked item may have attributes that this store does not list yet; its own store still needs them.
    const ids = [...new Set([...used, ...carried])];
    for (const { item, attributes, existing: own } of members) {
      const values = ids.map((id) => ({ AttributeId: id, Value: attributes.get(id) ?? valueOf(own, id) ?? '' }));
      item.Attributes = JSON.stringify(values);
      item.ItemAttributes = values.map((value) => Object.assign(source.createItemAttribute(), value));
    }
  }
}

/** The till could not tell apart two variants with the same values. */
export function checkIdenticalVariants(drafts: readonly Draft[], known: KnownItems, attributeIds: string[]): void {
  const keyOf = (item: Item) => {
    const values = item.ParentItemId ? attributeIds.map((id) => valueOf(item, id)?.trim().toLowerCase() ?? '') : [];
    return values.some(Boolean) ? [item.ParentItemId, ...values].join('|') : undefined;
  };
  const stored = Map.groupBy(known.storeItems, keyOf);
  const earlier = new Map<string, string>();

  for (const { item, errors } of drafts) {
    const key = errors.length ? undefined : keyOf(item);
    if (!key) continue;
    if (stored.get(key)?.some(({ ItemId }) => ItemId !== item.ItemId)) {
      const name = known.find(item.ParentItemId)?.Name;
      errors.push(`An identical variant (same attribute values) already exists${name ? ` on "${name}"` : ''}.`);
    } else if ((earlier.get(key) ?? item.ItemId) !== item.ItemId) {
      errors.push('Identical to another row in this file (same attribute values).');
    } else {
      earlier.set(key, item.ItemId);
    }
  }
}
