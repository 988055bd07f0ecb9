/*
 * Turns the store's items into the rows that the side list shows, and counts items for the
 * template. The items are filtered first, then cut to a page, and only then made into rows with
 * title, picture and address. The address builder is shared with the list page, so rows and
 * navigation lead to the same place.
 */
import { inject, Pipe, type PipeTransform } from '@angular/core';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { PaginatorPipe } from '@shared/pipes/list-pipes';
import type { SidenavItem } from '@shared/sidenav-selector/sidenav-item';
import { type Observable, of } from 'rxjs';
import { type ItemTypeFilter, listedItems } from './item-filters';

export function itemUrl(appRoot: string, { Id }: Item): string {
  return joinRoute(appRoot, `settings/itemsettings/item/${Id}`);
}

/** One page of the items list. Only that page's rows are built. */
@Pipe({ name: 'itemsfilter' })
export class ItemsFilterPipe implements PipeTransform {
  readonly #appRoot = inject(StateProvider).appRoot;
  readonly #pages = inject(PaginatorPipe);

  /**
   * Angular runs a pure pipe again only when an argument changes, and compares lists by identity.
   * An item changed inside the same list does not refresh the rows.
   */
  transform(
    items: readonly Item[],
    search: string,
    activeOnly: boolean,
    type: ItemTypeFilter,
    pageSize: number,
    pageIndex: number,
  ): Observable<SidenavItem<Item>[]> {
    // The page index counts within the filtered items, so it has to go back to 0 when a filter
    // changes.
    const page = this.#pages.transform(listedItems(items, { search, activeOnly, type }), pageSize, pageIndex);
    return of(page.map((item) => this.#rowOf(item)));
  }

  #rowOf(item: Item): SidenavItem<Item> {
    const image = item.Image?.ImageData ?? '';
    const url = itemUrl(this.#appRoot, item);
    // The icon stands in only where there is no picture.
    return { object: item, title: item.Name, lineThrough: item.Disable, image, icon: image ? '' : iconOf(item), url };
  }
}

function iconOf({ IsAddOn, Bundle }: Item): string {
  // An add-on that also has a bundle gets the add-on icon.
  if (IsAddOn) return 'add_box';
  return Bundle ? 'group_work' : 'shopping_basket';
}

@Pipe({ name: 'itemslength' })
export class ItemsLengthPipe implements PipeTransform {
  transform(items: readonly Item[] | undefined, parentsOnly = false): number {
    return items?.filter((item) => !parentsOnly || !item.ParentItemId).length ?? 0;
  }
}
