import { Entity, filled, type Source } from '../entity';
import { omit, parseList } from '../json-twins';
import type { Item } from './item';
import { findItem } from './list-index';

/** An element of a layout's `Items`; a plain id stands for an entry outside any group. */
export interface LayoutEntry {
  ItemId: string;
  GroupName?: string | null;
}

/** A register's grid of item buttons. */
export class Layout extends Entity {
  override Controller = 'Layouts';
  declare LayoutId: string;
  declare Name: string;
  StoreId?: string;
  ShowDuration = true;
  ShowPrice = true;
  Items = '';
  /** Copies of the store's items in stored order, each with its `layoutGroup`. */
  ItemsCollection: Item[] = [];

  override updateFrom(source: Source, items?: readonly Item[] | null): void {
    if (!source) return;
    this.copyFrom(omit(source, ['ItemsCollection']));
    this.ItemsCollection = [];
    this.updateItems(items);
  }

  /** The copies are made anew from `Items`; written out, they would double the device's copy of the store. */
  toJSON(): object {
    return { ...this, ItemsCollection: [] };
  }

  /** Appends to `ItemsCollection`; a caller that rebuilds it empties it first. */
  updateItems(items?: readonly Item[] | null): void {
    const { stateProvider, modelFactory } = this.services;
    const storeItems = stateProvider.Store?.Items;
    if (!storeItems?.length) return;

    for (const stored of parseList<string | LayoutEntry>(this.Items)) {
      const entry = typeof stored === 'string' ? { ItemId: stored } : stored;
      const item = findItem(items ?? storeItems, entry.ItemId);
      if (!item) continue;
      const copy = filled(modelFactory.createItem(), item);
      copy.layoutGroup = entry.GroupName ?? '';
      this.ItemsCollection.push(copy);
    }
  }
}
