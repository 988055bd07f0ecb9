import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import type { PriceBook, PriceBookItem } from '@model/catalogue/price-book';
import { parseList } from '@model/json-twins';

/** A price book's entries as they are stored, the empty ones included. */
export type PriceEntries = readonly (PriceBookItem | null)[];

export function entriesOf(book: PriceBook | undefined): PriceEntries {
  return parseList<PriceBookItem | null>(book?.Items);
}

/** The fields of a price book that holds these entries. */
export function holding(entries: PriceEntries): Partial<PriceBook> {
  return { Items: Utilities.stringify(entries), PriceBookItems: entries.filter((entry) => !!entry) };
}

export function entryFor({ ItemId, ParentItemId }: Item, Price: number): PriceBookItem {
  return { ItemId, ParentItemId, Price };
}

/** An entry that the item has already keeps its other fields, such as its duration. */
export function withPrice(entries: PriceEntries, item: Item, price: number): PriceEntries {
  const existing = entries.find((entry) => entry?.ItemId === item.ItemId);
  return mergeEntries(entries, [{ ...existing, ...entryFor(item, price) }]);
}

/** A sale takes an item's first entry, so that is the one replaced. Entries for other items are appended. */
export function mergeEntries(entries: PriceEntries, incoming: readonly PriceBookItem[]): PriceEntries {
  const merged = [...entries];
  const positions = new Map(merged.map((entry, position) => [entry?.ItemId, position] as const).reverse());
  for (const entry of incoming) {
    const position = positions.get(entry.ItemId) ?? merged.length;
    positions.set(entry.ItemId, position);
    merged[position] = entry;
  }
  return merged;
}
