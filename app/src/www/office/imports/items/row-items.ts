import type { Item } from '@model/catalogue/item';
import type { Store } from '@model/store/store';
import { csvCell } from '@shared/file-export/csv-text';
import { isSpreadsheetFormOf } from '@shared/import-wizard/definition/spreadsheet-texts';
import { ATTRIBUTE_PREFIX, switchedOff, type Switches, TAX_KEYS } from './item-fields';
import type { ItemRow } from './item-row';

const OWN_TEXTS = ['Name', 'Description', 'SKU', 'UnitText'] as const;

/** A row together with the item that it would store. */
export interface Draft extends ItemRow {
  item: Item;
}

export interface ItemSource {
  store: Pick<Store, 'Taxes' | 'Categories'>;
  switches: Switches;
  createItem: () => Item;
}

/** Gives the function that makes a row's item: the one that it updates or a new one, with the row's values over it. */
export function draftMaker({ store, switches, createItem }: ItemSource): (row: ItemRow) => Draft {
  const taxIdsByName = idsByName(store.Taxes.map(({ Name, TaxId }) => [Name, TaxId]));
  const categoryIdsByName = idsByName(store.Categories.map(({ Name, CategoryId }) => [Name, CategoryId]));
  const taxIds = new Set(store.Taxes.map(({ TaxId }) => TaxId));
  const categoryIds = new Set(store.Categories.map(({ CategoryId }) => CategoryId));
  const unused = switchedOff(switches);

  return (row) => {
    const { cells, values, existing, notes, cautions } = row;
    restoreExportedTexts(row);
    const item = Object.assign(createItem(), existing, values, unused);
    if (values.Stock !== undefined) item.StockTracking = values.StockTracking ?? true;
    applyPopupRule(item, values);
    item.UnitText ??= '';

    const taxNames = TAX_KEYS.flatMap((key) => cells[key] ?? []);
    const unknownTaxes = [...new Set(taxNames)].filter((name) => !taxIdsByName.has(name));
    notes.push(...unknownTaxes.map((name) => leftOut('tax', name)));
    cautions.push(...unknownTaxes.map(soldWithout));
    const wanted = taxNames.length ? taxNames.flatMap((name) => taxIdsByName.get(name) ?? []) : item.ItemTaxes;
    item.ItemTaxes = [...new Set(wanted)].filter((id) => taxIds.has(id));
    item.Taxes = JSON.stringify(item.ItemTaxes);

    const { Category } = cells;
    const named = categoryIdsByName.get(Category ?? '');
    if (named) item.CategoryId = named;
    else if (!categoryIds.has(item.CategoryId ?? '')) item.CategoryId = null;
    if (Category && !named) notes.push(leftOut('category', Category));
    return { ...row, item };
  };
}

const leftOut = (kind: string, name: string) => `Your store has no ${kind} "${name}", so it is left out.`;

/** A price list often comes in before the taxes are set up. */
const soldWithout = (tax: string) =>
  `Your store has no tax "${tax}", so these items would be sold without it. Add that tax first, then choose your file again.`;

/** A row that switches one pop-up on, and says nothing of the other, switches that one off. */
export function applyPopupRule(item: Item, { AutoEditPopup, AutoPopupAddOns }: Partial<Item>): void {
  if (AutoEditPopup && AutoPopupAddOns === undefined) item.AutoPopupAddOns = false;
  if (AutoPopupAddOns && AutoEditPopup === undefined) item.AutoEditPopup = false;
}

/** The cell that our CSV exports used to make of a text, as it is read back. */
function exported(text: string): string {
  const cell = csvCell(text);
  return (cell.startsWith('"') ? cell.slice(1, -1).replaceAll('""', '"') : cell).trim();
}

/** What got lost on the way is no reason to change the item: blanks at an end and, in older files, commas. */
function restoreExportedTexts({ cells, values, attributes, existing, notes }: ItemRow): void {
  if (!existing) return;
  const ownOf = (key: string, cell: string | undefined, own: string | null | undefined) => {
    if (!cell || !own || cell === own) return cell;
    if (cell === exported(own) || cell === own.replace(/\r\n?/g, '\n').trim()) return own;
    if (!isSpreadsheetFormOf(cell, own)) return cell;
    notes.push(`Keeps "${own}", which a spreadsheet program has written as "${cell}".`);
    return (cells[key] = own);
  };
  for (const field of OWN_TEXTS) if (values[field]) values[field] = ownOf(field, values[field], existing[field]);
  for (const { AttributeId, Value } of existing.ItemAttributes) {
    const cell = attributes.get(AttributeId);
    if (cell) attributes.set(AttributeId, ownOf(ATTRIBUTE_PREFIX + AttributeId, cell, Value) ?? cell);
  }
}

/** The first record of a name wins, and a true name wins over an exported one. */
function idsByName(records: [name: string, id: string][]): Map<string, string> {
  const lastFirst = records.filter(([name]) => name).reverse();
  return new Map([...lastFirst.map(([name, id]) => [exported(name), id] as const), ...lastFirst]);
}
