import { inject, Injectable } from '@angular/core';
import type { Store } from '@model/store/store';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { inSlices, nextTask } from '../utilities/slices';
import type { Row } from './row';

const ITEMS_PER_TEXT = 500;

/** Earlier versions kept the items in the row itself, as records or as texts. */
type StoreRow = Row<Store> & { ItemTexts?: string[]; ItemTextCount?: number };

/** A record, because the table's index would take in a bare text. */
interface ItemsRow {
  Key: [storeId: string, place: number];
  Value: { text: string };
}

/**
 * The device's copy of a store. The browser copies a row in one task, which would be a long one for thousands of items:
 * so they are JSON texts in rows of their own. One transaction writes all, so the copy is replaced whole or not at all.
 */
@Injectable({ providedIn: 'root' })
export class StoreCopy {
  readonly #db = inject(IndexedDbProvider);

  /** Writes nothing when the store is no longer wanted by the time that its items are texts. */
  async write(store: Store, isWanted: () => boolean): Promise<void> {
    const texts: string[] = [];
    for await (const items of inSlices([...store.Items], ITEMS_PER_TEXT)) texts.push(JSON.stringify(items));
    if (!isWanted()) return;

    const row = this.#db.toStoredRow('Stores', { ...store, Items: [], ItemTextCount: texts.length });
    const { stores, items } = this.#tables;
    await stores.db.transaction('rw', stores, items, async () => {
      await stores.put(row as unknown as StoreRow);
      await items.where('Key').between([store.StoreId, 0], [store.StoreId, Infinity]).delete();
      for (const [place, text] of texts.entries()) await items.put({ Key: [store.StoreId, place], Value: { text } });
    });
  }

  /** Replaces all of it but the items. */
  async renew(store: Store): Promise<void> {
    const { Items, ...row } = this.#db.toStoredRow('Stores', { ...store, Items: [] });
    await this.#tables.stores.update(store.StoreId, row);
  }

  async has(storeId: string): Promise<boolean> {
    return (await this.#tables.stores.where('StoreId').equals(storeId).count()) > 0;
  }

  async read(storeId: string): Promise<Row<Store> | undefined> {
    const { stores, items } = this.#tables;
    const { row, texts } = await stores.db.transaction('r', stores, items, async () => {
      const row = await stores.get(storeId);
      const texts = row?.ItemTexts ?? [];
      for (let place = 0; place < (row?.ItemTextCount ?? 0); place++) {
        texts.push((await items.get([storeId, place]))?.Value.text ?? '[]');
      }
      return { row, texts };
    });
    if (!row) return undefined;

    const { ItemTexts, ItemTextCount, ...store } = row;
    store.Items = [...store.Items];
    for (const text of texts) {
      for (const item of JSON.parse(text) as Store['Items']) store.Items.push(item);
      await nextTask();
    }
    return store;
  }

  async forget(storeId: string): Promise<void> {
    const { stores, items } = this.#tables;
    await stores.db.transaction('rw', stores, items, async () => {
      await stores.delete(storeId);
      await items.where('Key').between([storeId, 0], [storeId, Infinity]).delete();
    });
  }

  get #tables() {
    const { companyDB } = this.#db;
    return {
      stores: companyDB.table<StoreRow, string>('Stores'),
      items: companyDB.table<ItemsRow, ItemsRow['Key']>('Locals'),
    };
  }
}
