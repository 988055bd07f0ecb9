import { latinDigits } from '@core/utilities/typed-numbers';
import type { Item } from '@model/catalogue/item';

const ITEM_SUGGESTIONS = 3;

/** The first sellable items whose name holds the text in any letter case, or whose SKU holds it as typed. */
export function suggestItems(items: readonly Item[], text: string): Item[] {
  const lowered = text.toLowerCase();
  const found: Item[] = [];
  for (const item of items) {
    if (item.ParentItemId || item.IsAddOn || item.Disable) continue;
    if (item.Name?.toLowerCase().includes(lowered) || item.SKU?.includes(text)) found.push(item);
    if (found.length === ITEM_SUGGESTIONS) break;
  }
  return found;
}

/** Also as a scanner types it on a keyboard with other digits. */
export function itemWithSku(items: readonly Item[], sku: string): Item | undefined {
  const wanted = [sku, latinDigits(sku)].map((text) => text.toLowerCase());
  return items.find(({ SKU }) => SKU?.length === sku.length && wanted.includes(SKU.toLowerCase()));
}
