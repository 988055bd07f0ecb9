import type { CompanyContext } from '../frame/context';
import type { Fields } from '../storage/fields';
import { Collection, type StoredRecord } from '../storage/records';
import { inTermsOf } from './store-values';

/** The fields of an item that each store sets for itself. */
interface StoreValues {
  RetailPrice: number;
  SupplyPrice: number;
  CalculatecPricePercentage: number;
  Stock: number;
  CategoryId: string | null;
  Taxes: string;
}

interface SharedValues {
  ItemId: string;
  Name: string;
  ParentItemId?: string;
  ProgressTracking?: boolean;
}

export type Item = StoredRecord & SharedValues & StoreValues;
type InStore = CompanyContext & { storeId: string };

export const ITEM_TWINS = [
  'ItemTaxes',
  'ItemVariants',
  'ItemAttributes',
  'Image',
  'addOnQuantity',
  'layoutGroup',
  'selected',
];

const STORE_DEFAULTS: StoreValues = {
  RetailPrice: 0,
  SupplyPrice: 0,
  CalculatecPricePercentage: 0,
  Stock: 0,
  CategoryId: null,
  Taxes: '[]',
};

/** Items belong to the company; `StoreId` names the store that made one. */
export const items = new Collection<SharedValues>({
  controller: 'Items',
  key: 'ItemId',
  owner: 'company',
  parent: 'ParentItemId',
  twins: [...ITEM_TWINS, ...Object.keys(STORE_DEFAULTS)],
});

/** A store sells the items for which it has one of these. */
export const storeItems = new Collection<StoreValues & { ItemId: string; StoreId: string }>({
  controller: 'StoreItems',
  key: 'StoreItemId',
  owner: 'store',
  parent: 'ItemId',
  twins: ['taxIds'],
  defaults: { ...STORE_DEFAULTS },
});

export function itemsOfStore(context: InStore): Item[] {
  const valuesByItem = new Map(storeItems.list(context).map((values) => [values.ItemId, values]));
  return items.list(context).flatMap((item) => {
    const values = valuesByItem.get(item.ItemId);
    return values ? { ...item, ...storeValuesOf(values) } : [];
  });
}

const PAGE_SIZE = 500;
const STORE_VALUES = Object.keys(STORE_DEFAULTS).map((name) => `'${name}', own.body -> '$.${name}'`);
const ITEM_TEXTS = `
  SELECT item.id, substr(item.body, 1, length(item.body) - 1) || ',' || substr(json_object(${STORE_VALUES.join()}), 2) AS json
  FROM records item
  CROSS JOIN records own ON own.company_id = item.company_id AND own.kind = '${storeItems.controller}' AND own.parent_key = item.key
  WHERE item.company_id = ? AND item.kind = '${items.controller}' AND item.id > ? AND own.store_id = ?
  ORDER BY item.id LIMIT ${PAGE_SIZE}`;

/** The same as JSON texts, put together from the stored ones. They are read while they are sent: thousands take a while. */
export function* itemTexts({ db, companyId, storeId }: InStore): Generator<string> {
  let page: { id: number; json: string }[];
  let last = 0;
  do {
    page = db.all(ITEM_TEXTS, companyId, last, storeId);
    for (const { id, json } of page) {
      yield json;
      last = id;
    }
  } while (page.length === PAGE_SIZE);
}

export function findItem(context: InStore, itemId: string): Item | undefined {
  const item = items.find(context, itemId);
  const values = findStoreItem(context, itemId);
  return item && values && { ...item, ...storeValuesOf(values) };
}

export function findStoreItem(context: InStore, itemId: string) {
  return storeItems.childrenOf(context, itemId).find((values) => values.StoreId === context.storeId);
}

/** Creates or changes the item, together with the context's store's own values for it. */
export function saveItem(context: InStore, fields: Fields): Item {
  const stored = items.find(context, fields['ItemId']);
  const item = stored
    ? items.update(context, stored, { ...fields, StoreId: stored['StoreId'] })
    : items.create(context, { ...fields, StoreId: context.storeId });

  return { ...item, ...storeValuesOf(saveStoreItem(context, { ...fields, ItemId: item.ItemId })) };
}

/** Without a tax of its own the store would sell the item untaxed, so it is given what it lacks. */
export function saveStoreItem(context: InStore, { ItemId, ...fields }: Fields & { ItemId: string }) {
  const stored = findStoreItem(context, ItemId);
  const values = { ...inTermsOf(context, { ...storeValuesOf(fields) }, { adopts: true }), ItemId };
  return stored ? storeItems.update(context, stored, values) : storeItems.create(context, values);
}

function storeValuesOf(fields: Fields): StoreValues {
  const given = Object.entries(fields).filter(([name]) => name in STORE_DEFAULTS);
  return Object.fromEntries(given) as Fields & StoreValues;
}
