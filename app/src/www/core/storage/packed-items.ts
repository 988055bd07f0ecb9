import type { Store } from '@model/store/store';
import { inSlices, nextTask } from '../utilities/slices';
import type { Row } from './row';

const ITEMS_PER_TEXT = 2500;

/**
 * The device's copy of a store. It is one row, so that it is replaced whole or not at all. But the browser clones a row
 * in one task, which is quick for a few long texts and slow for thousands of objects: hence the items as JSON texts.
 * Copies made by earlier versions have them in `Items`.
 */
export type PackedStore = Row<Store> & { ItemTexts?: string[] };

export async function packItems(store: Store): Promise<object> {
  const ItemTexts: string[] = [];
  for await (const items of inSlices([...store.Items], ITEMS_PER_TEXT)) ItemTexts.push(JSON.stringify(items));
  return { ...store, Items: [], ItemTexts };
}

export async function unpackItems({ ItemTexts, ...store }: PackedStore): Promise<Row<Store>> {
  for (const text of ItemTexts ?? []) {
    store.Items = store.Items.concat(JSON.parse(text) as Store['Items']);
    await nextTask();
  }
  return store;
}
