import { latinDigits } from '@core/utilities/typed-numbers';
import type { Item } from '@model/catalogue/item';

const ITEM_SUGGESTIONS = 3;

/** As typed, and as it is stored when the keyboard has other digits. */
const inBothDigits = (text: string) => [text, latinDigits(text)];

/** The first sellable items whose name holds the text in any letter case, or whose SKU holds it as typed. */
export function suggestItems(items: readonly Item[], text: string): Item[] {
  const wanted = inBothDigits(text);
  const lowered = wanted.map((one) => one.toLowerCase());
  const found: Item[] = [];
  for (const item of items) {
    if (item.ParentItemId || item.IsAddOn || item.Disable) continue;
    const name = item.Name?.toLowerCase();
    if (lowered.some((one) => name?.includes(one)) || wanted.some((one) => item.SKU?.includes(one))) found.push(item);
    if (found.length === ITEM_SUGGESTIONS) break;
  }
  return found;
}

export function itemWithSku(items: readonly Item[], sku: string): Item | undefined {
  const wanted = inBothDigits(sku).map((text) => text.toLowerCase());
  const item = items.find(({ SKU }) => SKU?.length === sku.length && wanted.includes(SKU.toLowerCase()));
  // A camera reads a product code of twelve digits with the zero that makes it an international one.
  return item ?? (/^0\d{12}$/.test(sku) ? itemWithSku(items, sku.slice(1)) : undefined);
}
