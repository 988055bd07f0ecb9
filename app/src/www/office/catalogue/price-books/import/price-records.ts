/*
 * Turns the rows of an import file into records with either a price book entry or the reason why
 * there is none. A row is first matched to an item by id or name, and then its price and duration
 * are read. Both steps return a string when they fail, and that string becomes the record's error.
 * Good rows are also checked against the target book and the rows before them.
 */
import type { Item } from '@model/catalogue/item';
import type { PriceBook, PriceBookItem } from '@model/catalogue/price-book';
import type { ImportCells, ImportRecord } from '@shared/import-wizard/definition/import-definition';
import { numberIn } from '@shared/import-wizard/definition/import-numbers';
import { entryFor } from '../price-entries';

interface PriceSource {
  items: readonly Item[];
  /** An item's name with its attribute values. */
  displayName: (item: Item) => string;
  /** The price book that the rows are meant for, unless it is a new one. */
  target?: PriceBook;
}

/** Matches each row to an item of the store, and says what is amiss with it. */
export function buildPriceRecords(rows: ImportCells[], source: PriceSource): ImportRecord<PriceBookItem>[] {
  const findItem = itemFinder(source);
  // Without a target this set is empty, so no row is noted as known already.
  const priced = new Set(source.target?.PriceBookItems.map(({ ItemId }) => ItemId));
  const firstRows = new Map<string, number>();

  return rows.map((cells, index) => {
    const item = findItem(cells);
    const model = typeof item === 'string' ? item : readEntry(item, cells);
    // A failed row returns before it is remembered, so a later good row for the same item does not
    // count as a repeat.
    if (typeof model === 'string') return { cells, selected: false, errorReason: model };

    const record: ImportRecord<PriceBookItem> = { model, cells, selected: false };
    if (priced.has(model.ItemId))
      record.infoReason = `Already in "${source.target?.Name}" - importing updates its price.`;
    // Rows count from 1, so a found number is never 0 and the plain truth test is enough. The
    // number is not overwritten: a third row for an item still points to the first.
    const firstRow = firstRows.get(model.ItemId);
    if (firstRow) record.duplicateReason = `Repeated in this import file (same item as row ${firstRow}).`;
    else firstRows.set(model.ItemId, index + 1);
    return record;
  });
}

/** Gives a row's item, or the reason why it has none. */
function itemFinder(source: PriceSource): (cells: ImportCells) => Item | string {
  // Both lookups are built once here and serve every row.
  const byId = new Map(source.items.map((item) => [item.ItemId.toLowerCase(), item]));
  const byName = buildNameLookup(source);
  return ({ ItemId, Name }) => {
    // A given id decides alone. Falling back to the name after an unknown id could put the price
    // on a different item.
    if (ItemId) return byId.get(ItemId.toLowerCase()) ?? 'No item with this ItemId exists in this store.';
    const named = byName.get(normalizeName(Name)) ?? [];
    if (named.length > 1) return 'More than one item has this name - include the ItemId column to identify it.';
    return named.at(0) ?? 'No item with this name exists in this store.';
  };
}

function buildNameLookup({ items, displayName }: PriceSource): Map<string, Item[]> {
  const lookup = new Map<string, Item[]>();
  for (const item of items) {
    // The set keeps an item whose two names normalize alike from being listed twice, which would
    // look ambiguous. Blank names are dropped, so a row without a name matches nothing.
    for (const name of new Set([item.Name, displayName(item)].map(normalizeName).filter(Boolean))) {
      const named = lookup.get(name) ?? [];
      named.push(item);
      lookup.set(name, named);
    }
  }
  return lookup;
}

/**
 * Case and spacing do not count: `dress  -  SILK` and `Dress - silk` both become `dress - silk`.
 */
function normalizeName(name: string | null | undefined): string {
  return name?.toLowerCase().replace(/\s+/g, ' ').trim() ?? '';
}

function readEntry(item: Item, { Price, Duration }: ImportCells): PriceBookItem | string {
  const price = numberIn(Price);
  if (price === undefined) return 'Price is not a valid amount.';
  // An empty duration leaves the field out of the entry and is no error.
  if (!Duration) return entryFor(item, price);

  const minutes = numberIn(Duration);
  if (minutes === undefined) return 'Duration is not a valid number of minutes.';
  return { ...entryFor(item, price), Duration: Math.round(minutes) };
}
