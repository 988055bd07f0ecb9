import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';

type StoredItem = Pick<Item, 'ItemId' | 'ParentItemId'> & Partial<Item>;

/** The items that this device sells. Changes go through here, so that the lists and the register layouts follow. */
@Injectable({ providedIn: 'root' })
export class HeldItems {
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #changes = signal(0);
  readonly #loaded = toSignal(this.#state.itemsLoaded, { equal: () => false });

  /** A new list after every change, also one made in place. */
  readonly all = computed<readonly Item[]>(() => {
    this.#changes();
    this.#loaded();
    return [...(this.#state.Store?.Items ?? [])];
  });

  /** Takes over rows that the back-end has stored; unknown ones are added. */
  take(rows: readonly StoredItem[]): void {
    const store = this.#state.Store;
    if (!store) return;
    const families = new Set(rows.map((row) => row.ParentItemId || row.ItemId));
    store.updateItems({ Items: rows });
    this.#publish(store, (item) => families.has(item.ParentItemId || item.ItemId));
  }

  /** The tills sell all day, and announce it to nobody. */
  takeStock(rows: readonly StoredItem[]): void {
    for (const { ItemId, Stock } of rows) {
      const held = this.#state.Store?.getItem(ItemId);
      if (held) held.Stock = Stock;
    }
    this.refresh();
  }

  remove(isGone: (item: Item) => boolean): void {
    const store = this.#state.Store;
    if (!store) return;
    store.Items = store.Items.filter((item) => !isGone(item));
    this.#publish(store, isGone);
  }

  removeWithVariants(itemId: string): void {
    this.remove(({ ItemId, ParentItemId }) => ItemId === itemId || ParentItemId === itemId);
  }

  changeEach(change: (item: Item) => void): void {
    const store = this.#state.Store;
    if (!store) return;
    store.Items.forEach(change);
    this.#publish(store, () => true);
  }

  /** Catches up with what other screens and devices have changed. */
  refresh(): void {
    this.#changes.update((count) => count + 1);
  }

  #publish(store: Store, isAffected: (item: Item) => boolean): void {
    // Layouts hold copies of the items.
    const current = new Map(store.Items.map((item) => [item.ItemId, item]));
    const renewed = ({ ItemId, layoutGroup }: Item) => {
      const item = current.get(ItemId);
      return item ? Object.assign(filled(this.#factory.createItem(), item), { layoutGroup }) : [];
    };
    for (const layout of store.Layouts.filter(({ ItemsCollection }) => ItemsCollection.some(isAffected))) {
      layout.ItemsCollection = layout.ItemsCollection.flatMap((copy) => (isAffected(copy) ? renewed(copy) : copy));
    }
    this.refresh();
  }
}
