/*
 * Narrows catalogue items by price book, gathers the entries of one layout group and finds a
 * layout by its id, as pipes that are also root services, so code can inject them as well as
 * templates. The two item pipes share one filter, which keeps the order of its input and lets
 * everything through when there is no price book.
 */
import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { Layout } from '@model/catalogue/layout';
import type { PriceBook } from '@model/catalogue/price-book';
import { MAX_THUMBNAILS } from './tiles';

interface PriceBookFilter {
  priceBook?: PriceBook | null;
  /** A parent stays when one of its variants is priced. */
  includeParent?: boolean;
}

function pricedIn(items: readonly Item[], { priceBook, includeParent }: PriceBookFilter): readonly Item[] {
  if (!priceBook) return items;
  const entries = priceBook.PriceBookItems ?? [];
  // With includeParent, an entry for variant v1 of parent p adds both v1 and p, so p passes
  // without an entry of its own. A price book without entries keeps nothing.
  const ids = new Set(entries.flatMap(({ ItemId, ParentItemId }) => (includeParent ? [ItemId, ParentItemId] : ItemId)));
  return items.filter(({ ItemId }) => ids.has(ItemId));
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'pricebook' })
export class PriceBookPipe implements PipeTransform {
  transform(items: readonly Item[] | undefined, filter: PriceBookFilter): readonly Item[] {
    return items?.[0]?.Name ? pricedIn(items, filter) : [];
  }
}

/** The entries of a layout that share the given entry's group, add-ons and disabled items included. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'groupitems' })
export class GroupItemsPipe implements PipeTransform {
  transform(groupItem: Item, layout: Layout, priceBook?: PriceBook | null, limit = MAX_THUMBNAILS): Item[] {
    const members = layout.ItemsCollection.filter(({ layoutGroup }) => layoutGroup === groupItem.layoutGroup);
    return pricedIn(members, { priceBook, includeParent: true }).slice(0, limit);
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'layoutIdtolayout', pure: false })
export class LayoutIdToLayoutPipe implements PipeTransform {
  readonly #state = inject(StateProvider);
  /** The layouts are replaced when another device changes an item. */
  readonly #itemsChanged = toSignal(this.#state.itemsLoaded, { equal: () => false });

  transform(layoutId: string | undefined): Layout | undefined {
    // Reading the signal here makes the calling view depend on it, so a reload refreshes the view
    // although layoutId is unchanged.
    this.#itemsChanged();
    return this.#state.Store?.Layouts.find(({ LayoutId }) => LayoutId === layoutId);
  }
}
