import { Entity, filled, type Source } from '../entity';
import { omit, parseList } from '../json-twins';
import type { Item } from './item';
import { findItem } from './list-index';

/** An element of a layout's `Items`; a plain id stands for an entry outside any group. */
export interface LayoutEntry {
  ItemId: string;
  GroupName?: string | null;
}

/** Unlike a private field, this is taken along when a saved layout is assigned to the one in the list. */
const COPIES = Symbol('copies');

/** A register's grid of item buttons. */
export class Layout extends Entity {
  override Controller = 'Layouts';
  declare LayoutId: string;
  declare Name: string;
  StoreId?: string;
  ShowDuration = true;
  ShowPrice = true;
  Items = '';
  /** A layout of thousands of items must not hold up the start, so its copies are owed until they are first read. */
  private [COPIES] = { made: [] as Item[], owed: [] as (() => Item[])[] };

  override get listKeys() {
    return { Items: 'ItemId' };
  }

  /** Copies of the store's items in stored order, each with its `layoutGroup`. */
  get ItemsCollection(): Item[] {
    const copies = this[COPIES];
    for (const make of copies.owed.splice(0)) copies.made = copies.made.concat(make());
    return copies.made;
  }

  set ItemsCollection(made: Item[]) {
    this[COPIES] = { made, owed: [] };
  }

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

    const text = this.Items;
    const copyOf = (stored: string | LayoutEntry) => {
      const entry: LayoutEntry = typeof stored === 'string' ? { ItemId: stored } : stored;
      const item = findItem(items ?? storeItems, entry.ItemId);
      return item ? Object.assign(filled(modelFactory.createItem(), item), { layoutGroup: entry.GroupName ?? '' }) : [];
    };
    this[COPIES].owed.push(() => parseList<string | LayoutEntry>(text).flatMap(copyOf));
  }
}
