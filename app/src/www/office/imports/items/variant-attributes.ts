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

/** The till could not tell apart two members of a family with the same values. Its head is one of them. */
export function checkIdenticalVariants(drafts: readonly Draft[], known: KnownItems, attributeIds: string[]): void {
  const keyOf = (item: Item) => {
    const values = attributeIds.map((id) => valueOf(item, id)?.trim().toLowerCase() ?? '');
    return values.some(Boolean) ? [item.ParentItemId || item.ItemId, ...values].join('|') : undefined;
  };
  const stored = Map.groupBy(known.storeItems, keyOf);
  const earlier = new Map<string, string>();

  for (const { item, existing, errors } of drafts) {
    const key = errors.length || (existing && !item.ParentItemId) ? undefined : keyOf(item);
    if (!key) continue;
    // A stored variant that is like its head is not the file's doing.
    const isKept = !!existing && keyOf(existing) === key;
    const isTwin = (other: Item) => other.ItemId !== item.ItemId && (!isKept || !!other.ParentItemId);
    if (stored.get(key)?.some(isTwin)) {
      const name = known.find(item.ParentItemId)?.Name;
      errors.push(`An identical variant (same attribute values) already exists${name ? ` on "${name}"` : ''}.`);
    } else if ((earlier.get(key) ?? item.ItemId) !== item.ItemId) {
      errors.push('Identical to another row in this file (same attribute values).');
    } else {
      earlier.set(key, item.ItemId);
    }
  }
}
