/*
 * Shows the layouts of the current register in one scrolling element and keeps a position in step
 * with it in both directions. The host calls scrollTo to bring a heading into view, while scroll
 * events pass through a debounced subject and come out as layoutInView. A smooth scroll started by
 * scrollTo fires scroll events too, so it can also end in a layoutInView.
 */
import { Component, computed, ElementRef, inject, input, output } from '@angular/core';
import { outputFromObservable } from '@angular/core/rxjs-interop';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { KIT } from '@shared/kit';
import { ItemInfoPipe } from '@shared/pipes/item-pipes';
import { debounceTime, filter, map, Subject } from 'rxjs';
import { LayoutIdToLayoutPipe, PriceBookPipe } from './grid-pipes';
import { pictureOf, sectionAt } from './tiles';

/**
 * Each scroll event restarts this wait, so a position is worked out once scrolling has paused, not
 * for every event.
 */
const SCROLL_DEBOUNCE_MS = 200;
/** What stands above the list on the booking pages. */
const HEADER_HEIGHT = 123;

/** The list display of the item grid: all the register's layouts, one below the other. */
@Component({
  selector: 'item-list',
  imports: [ItemInfoPipe, KIT, LayoutIdToLayoutPipe, PriceBookPipe],
  templateUrl: './item-list.html',
  styleUrl: './item-list.scss',
  host: { '(scroll)': 'onScroll(element.scrollTop)' },
})
export class ItemList {
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #scrolled = new Subject<number>();

  readonly layoutIds = input.required<readonly string[]>();
  readonly priceBook = input<PriceBook | null>();
  readonly showPrice = input(true);
  readonly showDuration = input(true);
  readonly isCustomerApp = input(false);
  readonly itemSelected = output<Item>();
  /** The position of the layout that scrolling has brought to the top. */
  readonly layoutInView = outputFromObservable(
    this.#scrolled.pipe(
      debounceTime(SCROLL_DEBOUNCE_MS),
      map((scrollTop) => this.#layoutAt(scrollTop)),
      filter((index) => index !== undefined),
    ),
  );

  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly sections = computed(() => this.#state.currentRegister?.RegisterLayouts ?? []);
  protected readonly pictureOf = pictureOf;

  scrollTo(layoutId: string, index: number): void {
    // The quoted attribute form compares the id as plain text, so a layout id needs no escaping as
    // it could in a # selector.
    const heading = this.element.querySelector<HTMLElement>(`[id="a${layoutId}_${index}"]`);
    if (!heading) return;
    this.#log.log('Parent element from changeLayout');
    this.element.scrollTo({ top: heading.offsetTop - HEADER_HEIGHT, behavior: 'smooth' });
  }

  protected onScroll(scrollTop: number): void {
    this.#scrolled.next(scrollTop);
  }

  #layoutAt(scrollTop: number): number | undefined {
    this.#log.log(`Scrolling... ${scrollTop}`);
    // The result counts the store's layouts that occur in layoutIds, in the store's order. Without
    // a store the list is empty, sectionAt finds nothing and the filter on layoutInView drops the
    // result.
    const layouts = this.#state.Store?.Layouts.filter(({ LayoutId }) => this.layoutIds().includes(LayoutId)) ?? [];
    return sectionAt(
      scrollTop,
      layouts.map(({ ItemsCollection }) => ItemsCollection.length),
    );
  }
}
