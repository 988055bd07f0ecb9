/*
 * Builds the table of texts that the catalogue export writes to a file. Each column pairs a
 * heading with a function that reads one cell from an item, so headings and cells cannot get out
 * of step. The rows come from the same filter as the items list, with the variants put back behind
 * their parents. Which columns appear depends on the store's attributes and taxes and on three
 * switches.
 */
import type { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import type { Store } from '@model/store/store';
import { type ItemFilters, listedItems } from './item-filters';

type Switches = Pick<StateProvider, 'enableProgressTracking' | 'enableCollectionTracking' | 'enableAddingSubItems'>;
type Cell = string | number | null | undefined;
type Column = [heading: string, cell: (item: Item) => Cell];
/**
 * The names of those Item fields whose type fits a cell as it is. Naming a list or an object as a
 * plain column therefore fails to compile.
 */
type PlainField = { [Name in keyof Item]-?: Item[Name] extends Cell ? Name : never }[keyof Item];

/** The columns that hold no texts. */
export const ITEM_NUMBERS = [
  'Pieces',
  'SupplyPrice',
  'RetailPrice',
  'Stock',
  'TurnaroundTimeMinutes',
  'StockTracking',
  'Disable',
  'CollectionTracking',
  'ProgressTracking',
  'DueDateTimeTracking',
  'AllowAddSubitems',
  'AllowAddOns',
  'IsAddOn',
  'AutoEditPopup',
  'AutoPopupAddOns',
  'OverrideDefaults',
];

/** The headings, then each listed item followed by its variants. */
export function prepareDataToExport(store: Store, { activeOnly, type }: ItemFilters, switches: Switches): string[][] {
  // Disabled variants must go here, because the filter in listedItems judges top-level items only
  // and the variants are added from this list.
  const shown = store.Items.filter(({ Disable }) => !activeOnly || !Disable);
  // Top-level items share a group of their own under their empty parent key, which the lookup by
  // ItemId below does not ask for.
  const variants = Map.groupBy(shown, ({ ParentItemId }) => ParentItemId);
  // A variant gets its row only through its parent, so it is left out when the parent is not
  // listed.
  const items = listedItems(shown, { activeOnly, type }).flatMap((item) => [
    item,
    ...(variants.get(item.ItemId) ?? []),
  ]);
  const columns = columnsOf(store, switches);
  // Only null and undefined become an empty text; a stock of 0 is written as "0".
  const getRow = (item: Item) => columns.map(([, cell]) => String(cell(item) ?? ''));
  return [columns.map(([heading]) => heading), ...items.map(getRow)];
}

function columnsOf(store: Store, switches: Switches): Column[] {
  const categories = new Map(store.Categories.map(({ CategoryId, Name }) => [CategoryId, Name]));
  const field = (name: PlainField): Column => [name, (item) => item[name]];
  const flag = (name: keyof Item): Column => [name, (item) => (item[name] ? 1 : 0)];
  // Gives a list of one column or none, so that a switched-off column vanishes from the headings
  // and the rows alike.
  const when = (isOn: boolean, column: Column) => (isOn ? [column] : []);

  return [
    ...(['ItemId', 'ParentItemId', 'Name', 'Pieces'] as const).map(field),
    ['Category', (item) => categories.get(item.CategoryId ?? '')],
    ...attributeColumns(store),
    ...(['SupplyPrice', 'RetailPrice', 'Stock'] as const).map(field),
    ...when(switches.enableProgressTracking, field('TurnaroundTimeMinutes')),
    field('SKU'),
    ...taxColumns(store),
    ...when(switches.enableCollectionTracking, flag('CollectionTracking')),
    ...when(switches.enableProgressTracking, flag('ProgressTracking')),
    ...when(switches.enableAddingSubItems, flag('AllowAddSubitems')),
    ...(['DueDateTimeTracking', 'AllowAddOns', 'IsAddOn', 'StockTracking', 'Disable'] as const).map(flag),
    ['SoldBy', (item) => MeasureUnit[item.SoldBy] ?? 'Quantity'],
    field('UnitText'),
    ...(['AutoEditPopup', 'AutoPopupAddOns'] as const).map(flag),
    ['OverrideDefaults', (item) => (item.ParentItemId && item.OverrideDefaults ? 1 : 0)],
  ];
}

/**
 * An item without the attribute gets an empty cell, which keeps its later cells under the right
 * headings.
 */
function attributeColumns({ Attributes }: Store): Column[] {
  return Attributes.map(({ AttributeId, Name }) => [
    Name,
    (item) => item.ItemAttributes.find((entry) => entry.AttributeId === AttributeId)?.Value,
  ]);
}

/** One for each tax that any item has, in the order in which the items name them. */
function taxColumns({ Items, Taxes }: Store): Column[] {
  // If the items name the taxes t2, then t1 and t2, Tax1 stands for t2 and Tax2 for t1. Ids that
  // the store's taxes lack are dropped before the numbering, so they leave no gap. All the store's
  // items count, even those that the filters keep out of the rows.
  return [...new Set(Items.flatMap(({ ItemTaxes }) => ItemTaxes))]
    .flatMap((id) => Taxes.find(({ TaxId }) => TaxId === id) ?? [])
    .map(({ TaxId, Name }, index) => [`Tax${index + 1}`, (item) => (item.ItemTaxes.includes(TaxId) ? Name : '')]);
}
