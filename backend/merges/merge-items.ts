import { z } from 'zod';
import { items, storeItems } from '../catalogue/items';
import { attributeValuesOf, shareBelongings } from '../catalogue/sharing';
import type { CompanyContext } from '../frame/context';
import { type Fields, parseList } from '../storage/fields';
import { absorb } from './absorb';
import { wasMergedInto } from './merged-ids';

/** Makes one item of two. Each store goes on with its own prices, taxes and stock. */
export function mergeItems(context: CompanyContext, keptId: string, goneId: string): boolean {
  const [kept, gone] = [keptId, goneId].map((id) => items.find(context, id));
  if (!kept || !gone || keptId === goneId) return wasMergedInto(context, goneId, keptId);
  if (!kept.ParentItemId !== !gone.ParentItemId || !knowsAttributesOf(kept, gone)) return false;
  // A price for a kilo must not become the price of a piece.
  if ((kept['SoldBy'] ?? 0) !== (gone['SoldBy'] ?? 0)) return false;
  if (!joinFamilies(context, kept.ParentItemId, gone.ParentItemId)) return false;

  const sellers = storeItems.childrenOf(context, keptId);
  for (const record of storeItems.childrenOf(context, goneId)) {
    const twin = sellers.find(({ StoreId }) => StoreId === record.StoreId);
    if (!twin) continue;
    storeItems.update(context, twin, { Stock: twin.Stock + record.Stock });
    storeItems.remove(context, String(record[storeItems.key]));
  }
  shareBelongings(context, kept);
  absorb(context, items, keptId, goneId);
  listVariants(context, kept.ParentItemId || keptId);
  return true;
}

/** Until the attributes are merged, the variants that change parent would lose their values. */
function knowsAttributesOf(kept: Fields, gone: Fields): boolean {
  const known = new Set(attributeValuesOf(kept).map(({ AttributeId }) => AttributeId));
  return attributeValuesOf(gone).every(({ AttributeId, Value }) => !Value || known.has(AttributeId));
}

/** A variant has one parent, so two variants can become one only when their parents do. */
function joinFamilies(context: CompanyContext, keptId?: string, goneId?: string): boolean {
  if (!keptId || !goneId || keptId === goneId) return true;
  const [kept, gone] = [keptId, goneId].map((id) => {
    const parent = items.find(context, id);
    return parent && JSON.stringify([parent.Name, attributeValuesOf(parent).flatMap(({ Value }) => Value || [])]);
  });
  return kept === gone && mergeItems(context, keptId, goneId);
}

function listVariants(context: CompanyContext, parentId: string): void {
  const parent = items.find(context, parentId);
  if (!parent) return;
  const children = items.childrenOf(context, parentId).map(({ ItemId }) => ItemId);
  const variantIds = new Set([...parseList(parent['Variants'], z.string()), ...children]);
  items.update(context, parent, { Variants: JSON.stringify([...variantIds]) });
}
