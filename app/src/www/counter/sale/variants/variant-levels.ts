/*
 * Works out what a family of variants offers at each level. The head's attributes give the levels,
 * the choices so far narrow the family to candidates, and these are grouped by their value at the
 * next level into tiles. Tiles and choices both read values through `valueAt`, so a value taken
 * from a tile matches the same items afterwards.
 */
import type { Attribute } from '@model/catalogue/attribute';
import type { Item } from '@model/catalogue/item';
import { type PriceBook, termsIn } from '@model/catalogue/price-book';

export interface AttributeLevel {
  attributeId: string;
  name: string;
}

export interface ChosenValue extends AttributeLevel {
  value: string;
}

/** One value of a level: the variant that stands for it, and the least that its variants cost and take. */
export interface VariantTile {
  item: Item;
  value: string;
  price: number;
  minutes: number;
}

export function attributeLevelsOf(head: Item | undefined, attributes: readonly Attribute[]): AttributeLevel[] {
  return (head?.ItemAttributes ?? []).flatMap(({ AttributeId: attributeId }) => {
    const attribute = attributes.find(({ AttributeId }) => AttributeId === attributeId);
    return attribute ? { attributeId, name: attribute.Name } : [];
  });
}

const entryOf = (item: Item, attributeId: string) =>
  item.ItemAttributes.find(({ AttributeId }) => AttributeId === attributeId);

/**
 * A missing entry and a blank value both give an empty string; `entryOf` tells the two apart.
 */
export function valueAt(item: Item, attributeId: string): string {
  return String(entryOf(item, attributeId)?.Value ?? '').trim();
}

/** The members of the family that the choices so far leave open. */
export function candidatesOf(family: readonly Item[], chosen: readonly ChosenValue[], categoryId?: string): Item[] {
  return family.filter(
    (item) =>
      !item.Disable &&
      (!categoryId || item.CategoryId === categoryId) &&
      chosen.every(({ attributeId, value }) => valueAt(item, attributeId) === value),
  );
}

export function variantTiles(candidates: readonly Item[], attributeId: string, book?: PriceBook | null): VariantTile[] {
  const sold = book ? candidates.filter((item) => termsIn(book, item)) : candidates;
  // An item without an entry for this attribute makes no tile of its own.
  const offered = sold.filter((item) => entryOf(item, attributeId));
  const byValue = Map.groupBy(sold, (item) => valueAt(item, attributeId));
  const priceOf = (item: Item) => termsIn(book, item)?.price ?? item.RetailPrice;
  const minutesOf = (item: Item) => termsIn(book, item)?.minutes ?? item.minutesEach;

  const tiles = new Map<string, VariantTile>();
  for (const item of offered) {
    const value = valueAt(item, attributeId);
    if (tiles.has(value)) continue;
    const peers = byValue.get(value) ?? [];
    // Prices of 0 are left out: 0, 12 and 9 give 9, and only when no peer has a price does the
    // tile show its own item's. A time of 0 counts just for a peer that has a price.
    const priced = peers.filter(priceOf);
    const timed = peers.filter((peer) => minutesOf(peer) > 0 || priceOf(peer));
    tiles.set(value, { item, value, price: lowest(priced, item, priceOf), minutes: lowest(timed, item, minutesOf) });
  }
  return [...tiles.values()];
}

/**
 * `Math.min` of nothing is Infinity, so an empty list takes the fallback's own measure.
 */
function lowest(items: readonly Item[], fallback: Item, measure: (item: Item) => number): number {
  return items.length ? Math.min(...items.map(measure)) : measure(fallback);
}
