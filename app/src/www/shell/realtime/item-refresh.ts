import { storeValues } from '@model/catalogue/store-item';
import type { Item } from '@model/catalogue/item';
import { fillAll } from '@model/entity';
import type { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';

/** Takes over items that were changed elsewhere. One that the store does not hold is not added. */
export function refreshItems(store: Store, records: Partial<Item>[], modelFactory: ModelFactory): void {
  for (const record of records) {
    const item = store.getItem(record.ItemId);
    if (item) refreshItem(item, record, store.StoreId);
  }
  store.updateAttributes();
  // Layouts hold copies of the items. The list stays the same one, since a save under way puts its reply there.
  if (store.Items.length && records.length)
    Object.assign(store.Layouts, fillAll(modelFactory.createLayout, store.Layouts));
}

function refreshItem(item: Item, record: Partial<Item>, storeId: string): void {
  const ownValues = storeValues(item);
  const isShared = (record.StoreId ?? item.StoreId) !== storeId;
  // Dropped, so that they are parsed from the record again.
  Object.assign(item, { ItemAttributes: null, ItemTaxes: null, ItemVariants: null });
  item.updateFrom(isShared ? { ...record, ...ownValues } : record);
  item.Revision = Math.abs(item.Revision ?? 0);
}
